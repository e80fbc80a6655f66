import { codeValues, type CodeName } from '@shared/keyboard/codes';
import type { Product } from './products';

export interface BoardKey {
  slot: number;
  code?: CodeName;
  legend: readonly string[];
  /** In rem, from the top left corner. */
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface Board {
  width: number;
  height: number;
  keys: BoardKey[];
  /** What each slot does from the factory, 3 bytes a slot. */
  table: number[];
}

/** A slot without a key stands behind so many others, so that slots run on unlike the drawing. */
const BLANK_EVERY = 20;

export const triplet = (texts: readonly string[]): number[] => texts.map((text) => parseInt(text, 16));

/** Slots go column by column, as the matrix of a keyboard is wired. */
export function buildBoard(product: Product, slots: number, iso: boolean): Board {
  const { width, height, layout, layout_UK } = product.layout;
  const drawn = (iso && layout_UK ? layout_UK : layout).flat().sort((a, b) => a.left - b.left || a.top - b.top);
  const actions = [
    ...drawn.map((key) => triplet(key.codeValue)),
    ...(product.undrawn ?? []).map((name) => triplet(codeValues[name])),
  ];
  const blanks = slots - actions.length;
  const slotOf = (position: number) => position + Math.min(blanks, Math.floor(position / BLANK_EVERY));

  const table = new Array<number>(slots * 3).fill(0);
  actions.forEach((action, position) => table.splice(slotOf(position) * 3, 3, ...action));
  const keys = drawn.map((key, position) => ({
    slot: slotOf(position),
    code: key.code,
    legend: key.key,
    left: key.left,
    top: key.top,
    width: key.width,
    height: key.height,
  }));
  return { width: parseFloat(width), height: parseFloat(height), keys, table };
}
