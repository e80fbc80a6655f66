/*
 * Tries the report id, marker and length; the type byte may be unknown, as 99 shows.
 */
import { expect, it } from 'vitest';
import { isSyncMessage } from '.';

it.each([
  [[7, 1, 0x10], true],
  [[7, 99, 0x10, 0], true],
  [[7, 1, 0x11], false],
  [[6, 1, 0x10], false],
  [[7, 1], false],
])('report %j announces a change: %s', (bytes, expected) => {
  expect(isSyncMessage(new DataView(Uint8Array.from(bytes).buffer))).toBe(expected);
});
