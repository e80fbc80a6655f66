/*
 * Works out the light centres of a 61-key layout whose keys have three rows of lights each. Every
 * entry of `keyRows` carries its x values for the top, middle and bottom row; `inRow` picks one of
 * them and `rows` adds the y. The gaps given to `ledMusicLayout` count these flattened rows, so
 * the fourth row of keys owns rows 9 to 11.
 */
import { type KeyLeds, type LedMatrixLayout, digits, fromA, fromQ, fromZ, ledMusicLayout, ledRow } from './ledMatrix';

/** The lights of one key: in the top, the middle and the bottom row under it. */
type Key = readonly [name: string, top: readonly number[], middle: readonly number[], bottom: readonly number[]];

/** Three, two and three lights; `inset` says where the middle two begin. */
function key(name: string, start: number, inset = 2): Key {
  // Top and bottom share one array. For 'Tab' from 9 with inset 1 that is 9, 15, 21, and the
  // middle gets 10 and 16.
  const outer = [start, start + 6, start + 12];
  return [name, outer, [start + inset, start + inset + 6], outer];
}

const wide = (name: string, outer: readonly number[], middle: readonly number[]): Key => [name, outer, middle, outer];

/** Keys 19 apart; the middle lights of some of them sit elsewhere. */
const run = (names: readonly string[], start: number, insets: Readonly<Record<string, number>> = {}) =>
  names.map((name, i) => key(name, start + 19 * i, insets[name]));

/**
 * The runs are split where the even step of 19 breaks: KeyE starts at 70, but KeyR at 90 instead
 * of 89. Digit1 is written out because its three rows begin at different places.
 */
const keyRows: readonly (readonly Key[])[] = [
  [
    ['Escape', [4, 10], [6, 12], [4, 10, 16]],
    ['Digit1', [27, 33], [25, 31], [23, 29, 35]],
    ...run(digits.slice(1), 42),
    wide('Backspace', [254, 261, 267, 273, 279], [254, 263, 269, 277]),
  ],
  [
    key('Tab', 9, 1),
    ...run(fromQ.slice(0, 3), 32),
    ...run(fromQ.slice(3), 90, { KeyR: 1, KeyT: 1, KeyY: 1, KeyU: 1 }),
    key('Backslash', 266),
  ],
  [
    key('CapsLock', 10, 3),
    ...run(fromA.slice(0, 8), 37),
    ...run(fromA.slice(8), 190, { KeyL: 1, Semicolon: 1, Quote: 1 }),
    wide('Enter', [251, 259, 265, 271, 277], [251, 260, 266, 275]),
  ],
  [
    ['ShiftLeft', [8, 16, 22, 28], [8, 18, 24], [8, 16, 22, 28, 34]],
    ...run(fromZ, 47, { KeyZ: 1, KeyN: 5 }),
    wide('ShiftRight', [240, 249, 255, 261, 267, 273, 279], [240, 249, 256, 262, 270, 277]),
  ],
  [
    key('ControlLeft', 6),
    key('MetaLeft', 30),
    key('AltLeft', 54),
    wide('Space', [80, 125, 131, 137, 180], [80, 127, 133, 180]),
    key('AltRight', 197),
    key('App', 220),
    key('ControlRight', 244),
    key('WakeUp', 268),
  ],
];

/**
 * The row number is also the index in the `Key` tuple, where 0 is the name.
 */
const inRow = (keys: readonly Key[], row: 1 | 2 | 3) => keys.map((entry): KeyLeds => [entry[0], entry[row]]);

/**
 * Top, middle and bottom must follow each other here, since the order of `rows` is the order of
 * the light matrix.
 */
const rows = keyRows.flatMap((keys, at) => [
  ledRow(3 + 19 * at, inRow(keys, 1)),
  ledRow(9 + 19 * at, inRow(keys, 2)),
  ledRow(15 + 19 * at, inRow(keys, 3)),
]);

/** Three rows of lights under each row of keys. */
export const KeyboardLayout_12932_61: LedMatrixLayout = {
  width: 337,
  height: 95,
  keyWidth: 6,
  keyHeight: 6,
  rows,
  musicLayout: ledMusicLayout(rows, 44, [
    [0, 2, 'Escape'],
    [0, 3, 'Digit1'],
    [9, 4, 'ShiftLeft'],
    [10, 3, 'ShiftLeft'],
    [10, 4, 'ShiftLeft'],
  ]),
};
