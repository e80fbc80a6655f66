/*
 * Checks `isHarmless` with pairs of a property and its new value, where ordinary shapes must pass
 * and those with too many points, turns, shadows or dashes, or with a picture from an address,
 * must not.
 */
import { expect, test } from 'vitest';
import { isHarmless } from './harmless';

/**
 * Gives `count` points as a flat list of x and y. x jumps between 0 and 800 while y creeps on by
 * 1/8: 0, 1/16, 800, 3/16, 0, 5/16.
 */
const zigzag = (count: number) => Array.from({ length: 2 * count }, (_, i) => (i % 2 ? i / 16 : (i % 4) * 400));
const glow = { x: 0, y: 0, blur: 9, color: '#fff' };

test.each<[boolean, string, Parameters<typeof isHarmless>]>([
  [true, 'a long line', ['points', zigzag(1500)]],
  [false, 'a line with too many points', ['points', zigzag(3000)]],
  [true, 'a path', ['path', 'M0 0L1e2,.5.5 9-9a5 5 0 0 1 2 2z']],
  [false, 'a path with too many points', ['path', `M0 0${'L9 9'.repeat(9000)}`]],
  [false, 'a path with too many, all at one place', ['path', `M0 0L${'0'.repeat(9000)}`]],
  [false, 'a path that turns for hours', ['path', 'M0 0O0 0 9 0 1e12 0']],
  [false, 'an angle of many turns', ['endAngle', 1e12]],
  [true, 'a shadow', ['shadow', glow]],
  [false, 'a thousand shadows', ['shadow', Array(1000).fill(glow)]],
  [false, 'a picture from an address', ['fill', { type: 'image', url: 'a' }]],
  [false, 'a colour with dashes of its own', ['stroke', [{ type: 'solid', style: { dashPattern: [0.01] } }]]],
])('%s: %s', (harmless, _what, change) => {
  expect(isHarmless(...change)).toBe(harmless);
});
