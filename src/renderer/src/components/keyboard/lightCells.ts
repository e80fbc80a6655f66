import type { LayoutRow } from '@/data/deviceConfig';

/** One cell of a key in the music grid. */
export interface LedCellPosition {
  row: number;
  col: number;
  /** There is no light under it. */
  isNull: boolean;
  /** The number of its light; -1 without one. */
  index: number;
}

/** The cells of each key by its code. */
export type LedPositions = ReadonlyMap<string, readonly LedCellPosition[]>;
export const NO_POSITIONS: LedPositions = new Map();

const UNLIT = '-undefined';

/** Counts the lights of the grid row by row; those of keys that the board lacks have their numbers too. */
export function computePositions(
  grid: readonly (readonly (string | null | undefined)[])[],
  rows: readonly LayoutRow[],
): LedPositions {
  const drawn = new Set<string | undefined>(rows.flat().map(({ code }) => code));
  const positions = new Map<string, LedCellPosition[]>();
  let lights = 0;
  grid.forEach((cells, row) => cells.forEach((cell, col) => {
    if (!cell || cell === 'undefined') return;
    const isNull = cell.includes(UNLIT);
    const code = cell.replace(UNLIT, '');
    const position = { row, col, isNull, index: isNull ? -1 : lights++ };
    if (drawn.has(code)) positions.set(code, [...positions.get(code) ?? [], position]);
  }));
  return positions;
}
