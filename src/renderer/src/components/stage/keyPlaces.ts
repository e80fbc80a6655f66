import type { LedMatrixLayout } from '@/data/ledLayouts';
import { type Bytes, isMultiLight, ledNumbers } from '@shared/keyboard';

export interface KeyPlace {
  /** Of its red value in a light frame. */
  offset: number;
  /** Its centre. */
  x: number;
  y: number;
}

/** Where a keyboard's lights are. Keyboards with many lights number them in their light matrix, others one after the other. */
export function placesOfKeys({ rows }: LedMatrixLayout, deviceType: number, lightMatrix: Bytes): KeyPlace[] {
  const numbers = isMultiLight(deviceType) ? ledNumbers(lightMatrix) : null;
  return rows.flat().filter((cell) => cell?.key).flatMap((cell, at) => {
    const number = numbers ? numbers[at] : at + 1;
    return number === undefined ? [] : [{ offset: 3 * number, x: cell!.x, y: cell!.y }];
  });
}

const COLUMNS = 13;
const GRID = { keySize: 18, gap: 2, columns: COLUMNS, rows: 5 };

/** For keyboards whose lights nobody knows. */
export const gridOfKeys = {
  keySize: GRID.keySize,
  width: GRID.columns * (GRID.keySize + GRID.gap) + GRID.gap,
  height: GRID.rows * (GRID.keySize + GRID.gap) + GRID.gap,
  places: Array.from({ length: GRID.columns * GRID.rows }, (_, key): KeyPlace => {
    const centre = (cell: number) => GRID.gap + cell * (GRID.keySize + GRID.gap) + GRID.keySize / 2;
    return { offset: 3 * key, x: centre(key % COLUMNS), y: centre(Math.floor(key / COLUMNS)) };
  }),
};
