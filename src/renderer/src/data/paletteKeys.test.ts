/*
 * Guards the palettes against an action in the wrong group or offered twice.
 */
import { expect, test } from 'vitest';
import { codeValues, KeyType } from '@shared/keyboard';
import { pressKeyAllkeys } from './paletteKeys';

test('each palette offers its own kind of action, and no action twice', () => {
  // `compare` is checked apart, by its modifier bits.
  const { compare, ...palettes } = pressKeyAllkeys;
  const types = Object.values(palettes).map((items) => new Set(items.map(({ code }) => Number(codeValues[code][0]))));
  const { KB_BASIC, MS_BASIC, KB_MULTIMEDIA, KB_SYSTEM, FN_COMBO } = KeyType;
  // Relies on the order of groups in `pressKeyAllkeys`.
  expect(types).toEqual([KB_BASIC, MS_BASIC, KB_MULTIMEDIA, KB_SYSTEM, FN_COMBO].map((type) => new Set([type])));
  // As text, two arrays with equal content compare as equal.
  const actions = Object.values(palettes).flat().map(({ code }) => String(codeValues[code]));
  expect(actions.filter((action, at) => actions.indexOf(action) !== at)).toEqual([]);
  // One bit for each modifier, in list order.
  expect(compare.map(({ code }) => Number(codeValues[code][1]))).toEqual([1, 2, 4, 8, 16, 32, 64, 128]);
});
