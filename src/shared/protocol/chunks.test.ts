/*
 * Checks the cuts at payload borders: length 63 carries 56 bytes, length 31 carries 24.
 */
import { expect, test } from 'vitest';
import { chunksOf } from './chunks';

test.each([
  [0, 63, []],
  [56, 63, [[0, 56]]],
  [57, 63, [[0, 56], [56, 57]]],
  [50, 31, [[0, 24], [24, 48], [48, 50]]],
])('%i bytes travel in reports of %i as %j', (size, dataLength, chunks) => {
  expect(chunksOf(size, dataLength)).toEqual(chunks);
});
