/*
 * Pins down where `place` puts a 100 by 20 box beside a 40 by 40 anchor, with gap 6. In the second
 * row the top would be 10 - 20 - 6 = -16, so the box goes below, at 10 + 40 + 6 = 56.
 */
import { expect, test } from 'vitest';
import { place, type Side } from './place';

const view = { width: 400, height: 300 };
const size = { width: 100, height: 20 };
const anchorAt = (left: number, top: number) => ({ left, top, width: 40, height: 40 });

test.each<[string, number, number, Side, { left: number; top: number }]>([
  ['lies on the wished side, in the middle', 180, 100, 'top', { left: 150, top: 74 }],
  ['turns over where there is no room', 180, 10, 'top', { left: 150, top: 56 }],
  ['turns over sideways too', 330, 100, 'right', { left: 224, top: 110 }],
  ['is moved in from the edge of the window', 0, 100, 'bottom', { left: 8, top: 146 }],
])('%s', (_, left, top, side, expected) => {
  expect(place(anchorAt(left, top), size, view, side, 6)).toEqual(expected);
});
