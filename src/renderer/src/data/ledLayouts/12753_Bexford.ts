/*
 * Describes where the lights lie under the keys of a 302 by 109 board. Each row pairs its keys
 * with light positions, and ledRow combines them with a row position that grows by 19, from 19 to
 * 95.
 */
import { type KeyLeds, type LedMatrixLayout, digits, fromA, fromQ, fromZ, ledRow } from './ledMatrix';

/**
 * Spaces one light per key 19 apart: from 198, the six keys after Space get 198, 217, 236, 255,
 * 274 and 293, which puts ArrowDown right below ArrowUp at 274.
 */
const run = (keys: readonly string[], start: number): KeyLeds[] => keys.map((key, i) => [key, [start + 19 * i]]);

const keyRows: readonly (readonly KeyLeds[])[] = [
  [['Escape', [8]], ...run([...digits, 'Backspace'], 27), ['Insert', [293]]],
  [['Tab', [13]], ...run(fromQ, 37), ['Backslash', [270]], ['Delete', [293]]],
  [['CapsLock', [16]], ...run(fromA, 42), ['Enter', [263]], ['PageUp', [293]]],
  [['ShiftLeft', [20]], ...run(fromZ, 51), ['ShiftRight', [248]], ['ArrowUp', [274]], ['PageDown', [293]]],
  [
    ['ControlLeft', [11]],
    ['MetaLeft', [35]],
    ['AltLeft', [58]],
    ['Space', [96, 113, 130, 146, 163]],
    ...run(['AltRight', 'WakeUp', 'ControlRight', 'ArrowLeft', 'ArrowDown', 'ArrowRight'], 198),
  ],
];

/** One light under each key, five under Space. */
export const KeyboardLayout_12753_Bexford: LedMatrixLayout = {
  width: 302,
  height: 109,
  keyWidth: 10,
  keyHeight: 10,
  rows: keyRows.map((keys, row) => ledRow(19 + 19 * row, keys)),
};
