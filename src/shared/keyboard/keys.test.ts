/*
 * Checks how stored bytes become key names and legends, once from kind and code pairs in records
 * and once from triplets in a table. The last test counts entries of `codeValues` itself, so
 * changing its office shortcuts can change the numbers expected there.
 */
import { describe, expect, test } from 'vitest';
import { codeValues } from './codes';
import { findKeyByCode, findKeyByIndex, findKeyCode, resolveKeyCodeFromTripletStart } from './keys';

describe('names of stored keys', () => {
  test.each([
    [1, 0x04, 'KeyA', 'A'],
    [2, 0x02, 'ShiftLeft', 'SHIFT'],
    [2, 0x05, undefined, '0x05'],
    [3, 0x02, 'MS_RIGHT', 'MS_RIGHT'],
    [1, 0xff, undefined, '0xff'],
    [4, 0x01, undefined, 'CTRL'],
  ])('kind %i, code %i: %s', (kind, code, name, text) => {
    // The leading 9 shifts the pair to places 1 and 2. Kind 4 has no name, but the text lookup
    // treats it as a modifier, hence CTRL.
    expect([findKeyCode([9, kind, code], 1, 2), findKeyByCode(1, [9, kind, code], 2)]).toEqual([name, text]);
  });

  test('by the triplet in a table', () => {
    // Four triplets; the last matches no action, and a start of 11 leaves too few bytes.
    const table = [0x10, 0, 0x0a, 0x10, 0, 0x35, 0x40, 1, 0, 0x10, 0, 0];
    const names = [-3, 0, 3, 6, 9, 11, 12].map((start) => resolveKeyCodeFromTripletStart(start, table));
    expect(names).toEqual([undefined, 'KeyG', 'Backquote', 'MS_LEFT', undefined, undefined, undefined]);
    expect([0, 3, 6, 12].map((start) => findKeyByIndex(start, table))).toEqual(['G', '`~', '', '']);
    expect(findKeyByCode(0, [1], 4)).toBe('');
  });
});

test('office keys type letters and signs of the number block, which a Spanish keyboard has at the same place', () => {
  const typed = Object.entries(codeValues).filter(([name, codes]) => name.startsWith('OFFICE_') && codes.length === 3)
    .map(([, codes]) => Number(codes[2]));
  const [letters, signs] = [typed.filter((code) => code <= 0x1d), typed.filter((code) => code >= 0x54 && code <= 0x57)];
  expect([letters.length, signs.length]).toEqual([9, 2]);
});
