/*
 * Checks which ids a keyboard gets over a series of device lists. One `idsOf` remembers what it
 * has given out, so the expectations within a test build on each other and must keep their order.
 */
import { expect, test } from 'vitest';
import { uiDeviceIds } from './uiDeviceIds';

const keyboard = (path: string) => ({ vendorId: 1, productId: 2, path });

test('a keyboard keeps its name while others come and go', () => {
  const awaited = new Set<string>();
  const idsOf = uiDeviceIds((id) => awaited.has(id));
  const [a, b, c, d, e] = ['a', 'b', 'c', 'd', 'e'].map(keyboard);
  expect(idsOf([a, b, c])).toEqual(['0', '1', '2']);
  expect(idsOf([b, c])).toEqual(['1', '2']);
  expect(idsOf([d, b, c])).toEqual(['3', '1', '2']);
  expect(idsOf([c, b])).toEqual(['2', '1']);
  expect(idsOf([a, c, b])).toEqual(['0', '2', '1']);
  // Also while it is away, and in another port.
  awaited.add('1');
  expect(idsOf([a])).toEqual(['0']);
  // The awaited '1' goes only to the same model: another product id gets the new '4', while e
  // matches and takes '1'.
  expect(idsOf([a, { ...d, productId: 3 }])).toEqual(['0', '4']);
  expect(idsOf([a, e])).toEqual(['0', '1']);
  // One of the same model that nobody awaits is there first.
  expect(idsOf([])).toEqual([]);
  expect(idsOf([c])).toEqual(['2']);
  expect(idsOf([c, e])).toEqual(['2', '1']);
});

test('in a browser, keyboards of one model are told apart by their order', () => {
  // Without a path, and with the second one a copy, only the position is left to tell them apart.
  const one = { vendorId: 1, productId: 2 };
  const idsOf = uiDeviceIds(() => false);
  expect(idsOf([one, { ...one }])).toEqual(['0', '1']);
  expect(idsOf([{ ...one }])).toEqual(['0']);
});
