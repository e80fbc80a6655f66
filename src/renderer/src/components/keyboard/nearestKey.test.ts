/*
 * Checks where the arrow keys lead on boards from the device configuration, first by single steps
 * and then by walking a whole board.
 */
import { expect, test } from 'vitest';
import { deviceConfigManager } from '@/data/deviceConfig';
import { nearestKey, type Direction } from './nearestKey';
import { placeKeys } from './placement';

const boardOf = (productId: number) => placeKeys(deviceConfigManager.getConfig(productId)!.layout.keyboard!.layout);

// Undefined is expected where no key lies ahead: each distance is then Infinity, and none is
// shorter than the starting value.
test.each<[number, string, Direction, string | undefined]>([
  [12924, 'KeyF', 'ArrowRight', 'KeyG'],
  [12924, 'KeyF', 'ArrowLeft', 'KeyD'],
  [12924, 'Space', 'ArrowUp', 'KeyB'],
  [12924, 'Escape', 'ArrowRight', 'F1'],
  [12924, 'F5', 'ArrowLeft', 'F4'],
  [12924, 'F12', 'ArrowRight', 'PrintScreen'],
  [12924, 'Enter', 'ArrowRight', 'Delete'],
  [12924, 'Delete', 'ArrowDown', 'ArrowUp'],
  [12924, 'Escape', 'ArrowUp', undefined],
  [12924, 'CapsLock', 'ArrowLeft', undefined],
  [12737, 'AltRight', 'ArrowRight', 'WakeUp'],
  [12737, 'WakeUp', 'ArrowLeft', 'AltRight'],
])('on %i, from %s %s leads to %s', (productId, from, direction, to) => {
  const board = boardOf(productId);
  const start = board.find(({ item }) => item.code === from)!;
  expect(nearestKey(board, start, direction)?.item.code).toBe(to);
});

test('every key can be reached with the arrows', () => {
  const board = boardOf(12924);
  const reached = new Set([board[0]]);
  // A Set also visits what is added during the loop, so the walk goes on from each newly found key
  // and ends when the arrows lead to no new one.
  for (const key of reached) {
    for (const arrow of ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight'] as const) {
      const next = nearestKey(board, key, arrow);
      if (next) reached.add(next);
    }
  }
  expect(reached.size).toBe(87);
});
