import { encodeAction, formatHongActionData, toWord, wordAt } from './records';
import type { HongMacroItem } from './types';

const MAGIC = [0xaa, 0x55];
const COUNT_AT = 4;
const TABLE_AT = 8;
/** Before the records of a macro: how many there are, and two bytes that are 0. */
const BLOCK_HEAD = 4;
const MACROS = 20;

const placesOf = (slot: number) => [TABLE_AT + 2 * slot, TABLE_AT + 2 * slot + 1];

/** The whole macro area. Throws when the keyboard has no room for these macros. */
export function formatHongRect(macros: readonly HongMacroItem[], size: number): number[] {
  const blocks = macros.map(({ option }) =>
    (option.length ? [...toWord(option.length), 0, 0, ...option.flatMap(encodeAction)] : []));
  let end = TABLE_AT + 2 * macros.length;
  const table = blocks.flatMap(({ length }) => {
    const start = end;
    end += length;
    return toWord(length ? start : 0);
  });
  if (end > size) throw new RangeError(`The macros take ${end} bytes, the keyboard has ${size}`);
  const used = [...MAGIC, ...toWord(size), ...toWord(macros.length), 0, 0, ...table, ...blocks.flat()];
  return [...used, ...new Array<number>(size - end).fill(0)];
}

/** A macro whose place makes no sense has no actions. */
function actionsAt(area: readonly number[], slot: number) {
  const count = wordAt(area, COUNT_AT);
  const start = slot < count ? wordAt(area, placesOf(slot)[0]) : 0;
  const end = start + BLOCK_HEAD + 4 * wordAt(area, start);
  const isBlock = start >= TABLE_AT + 2 * count && end <= area.length;
  return isBlock ? formatHongActionData(area.slice(start + BLOCK_HEAD, end)) : [];
}

export const parseHongRect = (area: readonly number[], productId: number): HongMacroItem[] =>
  Array.from({ length: MACROS }, (_, slot) => ({
    key: `${productId}-hong-slot-${slot}`,
    name: `M${slot + 1}`,
    option: actionsAt(area, slot),
    indexArray: placesOf(slot),
    index: slot,
    isDelete: false,
  }));

/** The list as it stands in this area: each macro knows where its actions begin. */
export const placedIn = (area: readonly number[], macros: readonly HongMacroItem[]): HongMacroItem[] =>
  macros.map((macro) => ({ ...macro, index: wordAt(area, macro.indexArray[0]) }));
