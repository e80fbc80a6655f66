/*
 * Checks isBearable row by row: the expected answer, a name, then the values a shape already has,
 * the property it gets and the new value. Fine dashes and a long line come in both orders, since
 * either may arrive last. A dashed line from 0,0 to 800,500 with [4, 4] counts 752 pieces.
 */
import { expect, test } from 'vitest';
import { isBearable } from './shapePieces';

/**
 * Runs between x 0 and 800 while y grows by 1/8 a point, so 1500 points make about 1.2 million
 * units of line.
 */
const zigzag = (count: number) => Array.from({ length: 2 * count }, (_, i) => (i % 2 ? i / 16 : (i % 4) * 400));
const glow = { x: 0, y: 0, blur: 9, color: '#fff' };

test.each<[boolean, string, Parameters<typeof isBearable>]>([
  [true, 'a dashed line', [{ points: [0, 0, 800, 500] }, 'dashPattern', [4, 4]]],
  [true, 'a dashed box', [{ width: 800, height: 500 }, 'dashPattern', [2, 2]]],
  [true, 'a long line', [{}, 'points', zigzag(1500)]],
  [false, 'a long line in fine dashes', [{ points: zigzag(1500) }, 'dashPattern', [2, 2]]],
  [false, 'fine dashes that get a long line', [{ dashPattern: [2, 2] }, 'points', zigzag(1500)]],
  [false, 'a path with arcs in fine dashes', [{ path: 'M0 0A900 900 0 1 1 9 9' }, 'dashPattern', [0.1]]],
  [false, 'a path beside a line', [{ points: [0, 0], path: 'M0 0L9e4.5.5' }, 'dashPattern', [9]]],
  [false, 'a line with too many points', [{}, 'points', zigzag(3000)]],
  [false, 'a path with too many', [{}, 'path', `M0 0${'L9 9'.repeat(9000)}`]],
  [true, 'a shadow', [{}, 'shadow', glow]],
  [false, 'a thousand shadows', [{}, 'shadow', Array(1000).fill(glow)]],
  [false, 'a picture from an address', [{}, 'fill', { type: 'image', url: 'a' }]],
])('%s: %s', (bearable, _what, change) => {
  expect(isBearable(...change)).toBe(bearable);
});
