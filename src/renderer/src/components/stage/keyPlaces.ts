import { getResolvedKeyboardLayoutFlat } from '@/data/deviceConfig';
import type { LedMatrixLayout } from '@/data/ledLayouts';
import { type Bytes, isMultiLight, ledNumbers } from '@shared/keyboard';

export interface KeyPlace {
  /** Of its red value in a light frame. */
  offset: number;
  /** Its centre. */
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Where a keyboard's lights are. Keyboards with many lights number them in their light matrix, others one after the other. */
export function placesOfKeys(
  { rows, keyWidth: width = 20, keyHeight: height = 20 }: LedMatrixLayout,
  deviceType: number,
  lightMatrix: Bytes,
): KeyPlace[] {
  const numbers = isMultiLight(deviceType) ? ledNumbers(lightMatrix) : null;
  return rows.flat().filter((cell) => cell?.key).flatMap((cell, at) => {
    const number = numbers ? numbers[at] : at + 1;
    return number === undefined ? [] : [{ offset: 3 * number, x: cell!.x, y: cell!.y, width, height }];
  });
}

/** Pixels of the stage for a rem. */
const REM = 5;
/** The caps of some boards touch. */
const BETWEEN = 0.5;

/** One light under each drawn key: it stands in a frame where its key stands in the factory table. */
export const placesOnBoard = (productId: number, factoryTable: Bytes): KeyPlace[] =>
  getResolvedKeyboardLayoutFlat(productId, factoryTable).flatMap(({ index: offset, left, top, width, height }) =>
    offset === undefined ? [] : [{
      offset,
      x: REM * (left + width / 2),
      y: REM * (top + height / 2),
      width: REM * width - BETWEEN,
      height: REM * height - BETWEEN,
    }]
  );

const COLUMNS = 13;
const ROWS = 5;
const KEY = 18;
const GAP = 2;

/** For keyboards whose lights nobody knows. */
export const gridOfKeys = Array.from({ length: COLUMNS * ROWS }, (_, key): KeyPlace => {
  const centre = (cell: number) => GAP + cell * (KEY + GAP) + KEY / 2;
  return { offset: 3 * key, x: centre(key % COLUMNS), y: centre(Math.floor(key / COLUMNS)), width: KEY, height: KEY };
});
