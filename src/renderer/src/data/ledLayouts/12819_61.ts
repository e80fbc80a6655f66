/*
 * Works out the light centres of one 61-key layout. `keyRows` gives the x values of each key's
 * upper and lower lights, and `rows` adds the y values. The music names are made from those same
 * `rows`, so moving a light there keeps both in step.
 */
import { type KeyLeds, type LedMatrixLayout, digits, fromA, fromQ, fromZ, ledMusicLayout, ledRow } from './ledMatrix';

/**
 * Keys stand 22 apart with lights 10 apart: from 29 the first key gets 29 and 39, the second 51
 * and 61.
 */
const run = (keys: readonly string[], start: number): KeyLeds[] =>
  keys.map((key, i) => [key, [start + 22 * i, start + 22 * i + 10]]);

const every10 = (start: number, count: number) => Array.from({ length: count }, (_, i) => start + 10 * i);

/**
 * Only the left shift differs: 9, 19, 29 above, and a fourth light at 39 below. The gap in
 * `musicLayout` at row 6, column 3 stands for that missing upper light.
 */
const fourthRow = (shiftLeds: number): KeyLeds[] => [
  ['ShiftLeft', every10(9, shiftLeds)],
  ...run(fromZ, 52),
  ['ShiftRight', every10(275, 6)],
];

/** The upper and the lower lights of each row of keys. */
const twice = (keys: readonly KeyLeds[]) => [keys, keys] as const;

const keyRows: readonly (readonly [readonly KeyLeds[], readonly KeyLeds[]])[] = [
  twice([['Escape', [5, 15]], ...run(digits, 29), ['Backspace', every10(295, 4)]]),
  twice([['Tab', [11, 21]], ...run(fromQ, 40), ['Backslash', [312, 322]]]),
  twice([['CapsLock', [13, 23]], ...run(fromA, 44), ['Enter', every10(292, 4)]]),
  [fourthRow(3), fourthRow(4)],
  twice([
    ['ControlLeft', [8, 18]],
    ['MetaLeft', [37, 47]],
    ['AltLeft', [65, 75]],
    ['Space', every10(101, 12)],
    ['AltRight', [234, 244]],
    ['MetaRight', [261, 271]],
    ['ControlRight', [288, 298]],
    ['WakeUp', [315, 325]],
  ]),
];

const rows = keyRows.flatMap(([upper, lower], row) => [ledRow(5 + 22 * row, upper), ledRow(15 + 22 * row, lower)]);

/**
 * Renames the key for the music names only; `rows` keeps 'MetaRight'.
 */
const withMenuKey = (name: string | null) => (name === 'MetaRight' ? 'App' : name);

/** Two by two lights under an ordinary key. */
export const KeyboardLayout_12819_61: LedMatrixLayout = {
  width: 337,
  height: 95,
  keyWidth: 10,
  keyHeight: 10,
  rows,
  musicLayout: ledMusicLayout(rows, 30, [[6, 3, 'ShiftLeft']]).map((names) => names.map(withMenuKey)),
};
