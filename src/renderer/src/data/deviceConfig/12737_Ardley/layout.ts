/*
 * Lays out this board's keys in two variants, built from the same row functions. A placement holds
 * a key's name, its left edge and, where needed, its width and height. Rows in which the variants
 * differ take the differing keys as arguments. The second variant is then passed through
 * `inSpanish`, which replaces legends but leaves positions alone.
 */
import type { CodeName } from '@shared/keyboard';
import { layoutRow, type Placement } from '../layoutKeys';
import type { KeyboardLayoutConfig, LayoutKey } from '../types';

/** This board is measured in 21sts of a rem. Its caps touch, and the right Alt key reaches under the Fn key. */
const UNIT = 1 / 21;
const row = (top: number, keys: readonly Placement[]) => layoutRow(top, keys, UNIT);

/**
 * Plain keys stand 70.06 units apart: 22, 92.06, 162.12 and so on. Positions are absolute, so
 * moving or widening one key does not shift those after it.
 */
const numberRow = () => row(22.05, [
  ['Escape', 22],
  ['Digit1', 92.06],
  ['Digit2', 162.12],
  ['Digit3', 232.18],
  ['Digit4', 302.24],
  ['Digit5', 372.3],
  ['Digit6', 442.36],
  ['Digit7', 512.42],
  ['Digit8', 582.48],
  ['Digit9', 652.54],
  ['Digit0', 722.6],
  ['Minus', 792.66],
  ['Equal', 862.72],
  ['Backspace', 932.78, 134],
  ['Delete', 1069.84],
]);

/**
 * `last` fills the space between `BracketRight` and `End`, which begins at 897.8 + 70.06 = 967.86.
 */
const upperRow = (...last: Placement[]) => row(93.65, [
  ['Tab', 23, 102.08],
  ['KeyQ', 127.14],
  ['KeyW', 197.2],
  ['KeyE', 267.26],
  ['KeyR', 337.32],
  ['KeyT', 407.38],
  ['KeyY', 477.44],
  ['KeyU', 547.5],
  ['KeyI', 617.56],
  ['KeyO', 687.62],
  ['KeyP', 757.68],
  ['BracketLeft', 827.74],
  ['BracketRight', 897.8],
  ...last,
  ['End', 1069.84],
]);

const homeRow = (...last: Placement[]) => row(165.25, [
  ['CapsLock', 22, 122],
  ['KeyA', 147.06],
  ['KeyS', 217.12],
  ['KeyD', 287.18],
  ['KeyF', 357.24],
  ['KeyG', 427.3],
  ['KeyH', 497.36],
  ['KeyJ', 567.42],
  ['KeyK', 637.48],
  ['KeyL', 707.54],
  ['Semicolon', 777.6],
  ['Quote', 847.66],
  ...last,
  ['PageUp', 1068.84],
]);

/**
 * `first` has to end before `KeyZ` at 181.06: one wide Shift reaches 22 + 156 = 178, while a short
 * one, to 106.6, leaves room for `K45` at 109.6.
 */
const lowerRow = (...first: Placement[]) => row(234.75, [
  ...first,
  ['KeyZ', 181.06],
  ['KeyX', 251.12],
  ['KeyC', 321.18],
  ['KeyV', 391.24],
  ['KeyB', 461.3],
  ['KeyN', 531.36],
  ['KeyM', 601.42],
  ['Comma', 671.48],
  ['Period', 741.54],
  ['Slash', 811.6],
  ['ShiftRight', 881.66, 114.06],
  ['ArrowUp', 998.78],
  ['PageDown', 1068.84],
]);

const bottomRow = () => row(308.45, [
  ['ControlLeft', 22, 84],
  ['MetaLeft', 108.06, 84],
  ['AltLeft', 195.12, 84],
  ['Space', 282.18, 436.46],
  ['AltRight', 721.7],
  ['WakeUp', 788.6],
  ['ControlRight', 858.66],
  ['ArrowLeft', 928.72],
  ['ArrowDown', 998.78],
  ['ArrowRight', 1068.84],
]);

/**
 * Codes that are not listed keep the legend they already have.
 */
const spanishLegends: Partial<Record<CodeName, readonly string[]>> = {
  Escape: ['Esc', 'º', 'ª', '\\'],
  Digit1: ['1', '!', '|'],
  Digit2: ['2', '"', '@'],
  Digit3: ['3', '·', '#'],
  Digit4: ['4', '$', '~'],
  Digit5: ['5', '%'],
  Digit6: ['6', '&', '¬'],
  Digit7: ['7', '/'],
  Digit8: ['8', '('],
  Digit9: ['9', ')'],
  Digit0: ['0', '='],
  Minus: ["'", '?'],
  Equal: ['¡', '¿'],
  Delete: ['Supr'],
  BracketLeft: ['`', '^', '['],
  BracketRight: ['+', '*', ']'],
  End: ['Fin'],
  Semicolon: ['Ñ'],
  Quote: ['´', '¨', '{'],
  PageUp: ['RePág'],
  K45: ['<', '>'],
  Comma: [',', ';'],
  Period: ['.', ':'],
  Slash: ['-', '_'],
  PageDown: ['AvPág'],
};

/** The key beside the tall Enter is the only one without a name. */
const inSpanish = (key: LayoutKey): LayoutKey => ({
  ...key,
  key: key.code ? (spanishLegends[key.code] ?? key.key) : ['Ç', '}'],
});

/**
 * Both variants hold four arrays, not five, because the lower and bottom rows share the last one.
 * In the second, Enter starts in the upper row and is 142.3 high, so it reaches from 93.65 to
 * 235.95, past the home row's top at 165.25. That is why `K42` takes the place in the home row
 * where the first variant has its Enter.
 */
export const keyboardLayout_12737_Ardley: KeyboardLayoutConfig = {
  width: '55.28571428571429rem',
  height: '18.77857142857143rem',
  layout: [
    numberRow(),
    upperRow(['Backslash', 967.86, 102.08]),
    homeRow(['Enter', 917.72, 148.06]),
    [...lowerRow(['ShiftLeft', 22, 156]), ...bottomRow()],
  ],
  layout_UK: [
    numberRow(),
    upperRow(['Enter', 988.86, 77.29, 142.3]),
    homeRow(['K42', 917.72]),
    [...lowerRow(['ShiftLeft', 22, 84.6], ['K45', 109.6]), ...bottomRow()],
  ].map((keys) => keys.map(inSpanish)),
};
