/*
 * Checks how quickFunctionsIn filters, merges and numbers triplets.
 */
import { expect, test } from 'vitest';
import { quickFunctionsIn } from './quickFunctions';

test("each of the keyboard's functions is offered once, and like bytes in another order are another function", () => {
  // The fifth triplet repeats the second, 0x10 and 0x20 are other types, and the last 0x60 is no
  // whole triplet. Bytes 1, 1 give 256 + 1 = 257.
  const factory = [0x10, 0, 4, 0x60, 0x62, 0, 0x62, 0x60, 0, 0x20, 0xe2, 0, 0x60, 0x62, 0, 0x60, 1, 1, 0x60];
  expect(quickFunctionsIn(factory)).toEqual([
    { triplet: [0x60, 0x62, 0], number: 98, isLongPress: false },
    { triplet: [0x62, 0x60, 0], number: 96, isLongPress: true },
    { triplet: [0x60, 1, 1], number: 257, isLongPress: false },
  ]);
});
