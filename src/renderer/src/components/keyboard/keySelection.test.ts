/*
 * Checks which keys can be selected, which of them count as W, A, S and D, and which selected key
 * leads. The small board below mixes keys with and without an index, so that both kinds pass
 * through the same functions.
 */
import { expect, test } from 'vitest';
import type { LayoutKey } from '@/data/deviceConfig';
import { getSelectableKeyIndices, leadingKey, matchWasdKeyIndices, toggled } from './keySelection';

const key = (code: LayoutKey['code'], legend: string[], index?: number): LayoutKey => ({
  code,
  key: legend,
  index,
  codeValue: [],
  left: 0,
  top: 0,
  width: 1,
  height: 1,
});
/** A French board: the keys under the left hand are labelled Z, Q, S, D, and W is in the lowest row. */
const rows = [
  [key('KeyQ', ['A'], 60), key('KeyW', ['Z'], 63), key('WakeUp', ['Fn'])],
  [key('KeyA', ['Q'], 90), key('KeyS', [' s ', ''], 93), key('KeyD', [], 96)],
  [key('KeyZ', ['W'], 0), key('K45', ['W'])],
];

test('keys are found by their labels, and only those that have a place', () => {
  // The order is that of the rows, not of the numbers, and index 0 counts as a place.
  expect(getSelectableKeyIndices(rows)).toEqual([60, 63, 90, 93, 96, 0]);
  expect(matchWasdKeyIndices(rows)).toEqual([60, 93, 0]);
});

test('a key that has become an arrow is no letter, and the arrow that has become one is', () => {
  // Three bytes replace three, so later slots keep their offsets. Slots left at zero tell no
  // letter, and their labels decide: 60 and 0 stay.
  const table = new Array<number>(99).fill(0).toSpliced(93, 3, 0x10, 0, 0x51).toSpliced(63, 3, 0x10, 0, 0x16);
  expect(matchWasdKeyIndices(rows, table)).toEqual([60, 63, 0]);
});

test('the key reached last leads while it is selected, then the last of the list', () => {
  const both = toggled({ selectedKeyIndices: [0], lastFocusedKeyIndex: 0 }, 60);
  expect(leadingKey(both)).toBe(60);
  expect(leadingKey({ ...both, lastFocusedKeyIndex: 0 })).toBe(0);
  // Key 60 is still the last one reached but no longer selected, so the end of the list leads.
  expect(leadingKey(toggled(both, 60))).toBe(0);
  expect(leadingKey(toggled({ selectedKeyIndices: [0] }, 0))).toBeUndefined();
});
