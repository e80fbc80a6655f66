/*
 * Reads themes stored as a name, three colours or seven stops, and checks that broken input still
 * gives seven colours. The expected lists below serve several cases; writing, gradient places and
 * hex texts follow.
 */
import { expect, test } from 'vitest';
import { getThemeGradientColor, hexToRgb, parseStoredCustomColors, serializeThemeColor } from './musicTheme';
import { DEFAULT_CUSTOM } from '@/data/musicThemes';

const fire = [[255, 0, 0], [255, 43, 0], [255, 85, 0], [255, 128, 0], [255, 170, 0], [255, 213, 0], [255, 255, 0]];
/**
 * Also what unreadable themes fall back to.
 */
const cyan = [[0, 255, 255], [0, 255, 213], [0, 255, 170], [0, 255, 128], [0, 213, 170], [0, 170, 213], [0, 128, 255]];
/**
 * Evenly rising greys make repaired gaps predictable: without c2 and c3, mixing 0 and 3 by thirds
 * gives 1 and 2 again.
 */
const whole = {
  c1: [0, 0, 0],
  c2: [1, 1, 1],
  c3: [2, 2, 2],
  c4: [3, 3, 3],
  c5: [4, 4, 4],
  c6: [5, 5, 5],
  c7: [6, 6, 6],
};

// A broken c1 or c7 must still be truthy to count as seven stops; it then copies the nearest good
// one.
test.each<[string, string, number[][]]>([
  ['a name', 'neon-fire', fire],
  ['three colours', '{"left":[255,0,0],"middle":[255,128,0],"right":[255,255,0]}', fire],
  ['seven stops', JSON.stringify(whole), Object.values(whole)],
  ['a name that only every object has', 'constructor', cyan],
  ['no object', 'null', cyan],
  [
    'missing and broken stops',
    JSON.stringify({ ...whole, c2: undefined, c3: 'red', c6: [5, null, 5] }),
    Object.values(whole),
  ],
  ['a broken end, and levels out of range', JSON.stringify({ ...whole, c1: true, c2: [300, -1, 1], c7: {} }), [
    [255, 0, 1],
    [255, 0, 1],
    ...Object.values(whole).slice(2, 6),
    [5, 5, 5],
  ]],
])('reads a stored theme: %s', (_name, text, stops) => {
  expect(parseStoredCustomColors(text)).toEqual(stops);
});

test('writes seven stops as text, and reads the gradient between them', () => {
  expect(serializeThemeColor(DEFAULT_CUSTOM)).toMatch(
    /^\{"c1":\[0,255,255\],"c2":\[0,220,200\],.*"c7":\[80,80,255\]\}$/,
  );
  // 0.25 of six segments is 1.5, halfway between the second and third stop; -1 and 2 are held at
  // the ends.
  expect([-1, 0.25, 0.5, 2].map((place) => getThemeGradientColor(DEFAULT_CUSTOM, place)))
    .toEqual([[0, 255, 255], [0, 238, 164], [0, 200, 220], [80, 80, 255]]);
  expect(['#ff2D55', 'ff2d55', '#f25'].map(hexToRgb)).toEqual([[255, 45, 85], [255, 45, 85], [0, 0, 0]]);
});
