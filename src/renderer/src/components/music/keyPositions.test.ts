/*
 * Checks where musicKeysOf puts the lights of a small grid, once numbered by the light matrix and
 * once by the key table, and which device details choose between the two.
 */
import { expect, test } from 'vitest';
import type { MusicGrid } from '@/data/deviceConfig';
import { musicKeysOf } from './keyPositions';

/**
 * Null, 'undefined' and 'KeyB-undefined' are gaps, but they still count as columns: KeyB keeps
 * column 3.
 */
const grid = [['KeyA', null, 'KeyB-undefined', 'KeyB'], ['undefined', 'KeyC']] as unknown as MusicGrid;
const [a, b, c] = [[0x10, 0, 4], [0x10, 0, 5], [0x10, 0, 6]] as const;

/** Row by row: column, place in the frame. */
const placesOf = (
  info: { deviceType?: number; _productId?: number; version?: string },
  lightMatrix = [7, 0, 1, 1, 2, 0],
) => {
  const keys = musicKeysOf({
    grid,
    lightMatrix,
    factoryTable: [...c, 0, 0, 0, ...b, 9, 9, 9, ...a, 1],
    info: { deviceType: 3, _productId: 12924, version: '1.05', ...info },
  });
  expect([keys.totalColumns, keys.totalRows]).toEqual([4, 2]);
  return [keys.keyPositionMaxIndex, ...keys.keyPosition.map((row) => row.map(({ col, index }) => [col, index]))];
};

/**
 * Pairs are read low byte first: 7, 257 and 2, times three 21, 771 and 6. The maximum is 771 + 3.
 */
const byMatrix = [774, [[0, 21], [3, 771]], [[1, 6]]];
/**
 * KeyB comes before KeyA because rows follow the order of the table.
 */
const byTable = [15, [[3, 6], [0, 12]], [[1, 0]]];

test.each([
  ['one light a key', {}, byTable],
  ['many lights', { deviceType: 4 }, byMatrix],
  ['older firmware', { _productId: 12753, version: '1.20' }, byTable],
  ['firmware that numbers anew', { _productId: 12753, version: '1.21' }, byMatrix],
  ['another product with that version', { version: '2.00' }, byTable],
])('lights stand in the frame by matrix or key table: %s', (_name, info, places) => {
  expect(placesOf(info)).toEqual(places);
});

test('cells beyond the end of the matrix have no light', () => {
  expect(placesOf({ deviceType: 5 }, [7, 0, 1])).toEqual([24, [[0, 21]], []]);
});
