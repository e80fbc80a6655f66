/*
 * Checks the layouts that `keyboardLayoutMap` gives for three product ids. The first block
 * compares the lights in each row, the first and last light and the number of keys, then the
 * spacing. The second checks that the music names match the lights in number and fill every
 * column.
 */
import { describe, expect, it } from 'vitest';
import { allkeys } from '@shared/keyboard';
import { keyboardLayoutMap } from '.';

describe.each([
  [12797, 68, [15, 15, 14, 14, 14], ['Escape', 8, 19], ['ArrowRight', 293, 95]],
  [12819, 61, [30, 30, 28, 28, 28, 28, 29, 30, 26, 26], ['Escape', 5, 5], ['WakeUp', 325, 103]],
  [
    12932,
    61,
    [42, 30, 44, 42, 28, 42, 41, 28, 41, 41, 29, 42, 26, 18, 26],
    ['Escape', 4, 3],
    ['WakeUp', 280, 91],
  ],
])('the lights of %i', (productId, keys, counts, first, last) => {
  const { rows, keyWidth, keyHeight } = keyboardLayoutMap[productId]!;
  const leds = rows.flat().map((led) => led!);

  it('stand in the order of the light matrix', () => {
    expect(rows.map((row) => row.length)).toEqual(counts);
    expect([leds[0], leds.at(-1)!].map(({ key, x, y }) => [key, x, y])).toEqual([first, last]);
    // A key has several lights, so the set counts it once; names unknown to `allkeys` are left
    // out.
    expect(new Set(leds.map((led) => led.key).filter((key) => allkeys[key])).size).toBe(keys);
  });

  it('never overlap', () => {
    // Compares neighbours in matrix order only. Within a row a step back in x is negative and
    // fails too, so this also proves ascending x.
    const tooClose = leds.filter((led, i) => {
      const next = leds[i + 1];
      return next && (next.y === led.y ? next.x - led.x < keyWidth! : next.y - led.y < keyHeight!);
    });
    expect(tooClose).toEqual([]);
  });
});

it.each([[12819, 30], [12932, 44]])('the lights of %i are named in %i columns', (productId, columns) => {
  const { rows, musicLayout } = keyboardLayoutMap[productId]!;
  // Drops the padding nulls and the gap names, which leaves one name per light.
  const lit = musicLayout!.map((row) => row.filter((name) => name && !name.endsWith('-undefined')));
  expect(lit.map((row) => row.length)).toEqual(rows.map((row) => row.length));
  expect(musicLayout!.every((row) => row.length === columns)).toBe(true);
});
