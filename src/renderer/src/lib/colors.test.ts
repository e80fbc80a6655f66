/*
 * Takes colours to hue, saturation and lightness and back, checking each way against fixed values.
 */
import { expect, test } from 'vitest';
import { hexToHsl, hslToRgb } from './colors';

test.each([
  ['#ff0000', 0, 100, 50],
  ['#00ff00', 120, 100, 50],
  ['#ff00ff', 300, 100, 50],
  ['#808080', 0, 0, 50.196],
  ['#7b2cbf', 272.2, 62.6, 46.1],
  ['#a0d8b3', 140.4, 41.8, 73.7],
])('%s is hue %d, saturation %d, lightness %d, and back', (hex, h, s, l) => {
  const hsl = hexToHsl(hex);
  // The table is rounded, hence the tolerance; the way back takes the unrounded values.
  expect([hsl.h, hsl.s, hsl.l].map((value, i) => Math.abs(value - [h, s, l][i]) < 0.1)).toEqual([true, true, true]);
  expect(`#${hslToRgb(hsl.h, hsl.s, hsl.l).map((channel) => channel.toString(16).padStart(2, '0')).join('')}`).toBe(
    hex,
  );
});
