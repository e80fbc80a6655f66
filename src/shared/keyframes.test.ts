/*
 * Checks what a shape looks like between two keyframes: numbers, outlines, other lists and
 * colours, and the path of a turning shape's middle. Most samples lie halfway in time, where the
 * easing gives exactly 0.5, so the expected values are plain means.
 */
import { expect, test } from 'vitest';
import { interpolateColor, resolveKeyframeAt, toMiddle } from './keyframes';

// Rotation is blended as a plain number, with no shorter way round: 180 to -90 passes 45.
test.each([[[0, 120], 60], [[120, 240], 180], [[0, 360], 180], [[-179, 180], 0.5], [[180, -90], 45]])(
  'a shape turns from %j by each degree between them',
  ([from, to], halfway) => {
    const list = [from, to].map((rotation, at) => ({ time: 1000 * at, properties: { rotation } }));
    expect(resolveKeyframeAt(list, 500)).toEqual({ rotation: halfway });
  },
);

test('a shape that turns about its corner turns on the spot, and moves straight', () => {
  const at = (time: number, rotation: number, middle: number) => {
    const size = { rotation, scale: 2, width: 100, height: 60 };
    const way = toMiddle(size);
    return { time, properties: { ...size, x: middle - way.x, y: 200 - way.y } };
  };
  const list = [at(0, 0, 300), at(1000, 90, 300), at(2000, -100, 500)];
  const middles = [0, 250, 500, 1000, 1500, 2000].map((time) => {
    // The empty slant is what selects the turning path. Without it the corner would go straight,
    // and at 500 ms the middle would be near (308, 233) instead of (300, 200).
    const shown = resolveKeyframeAt(list, time, {})!;
    const way = toMiddle(shown);
    return [shown.x + way.x, shown.y + way.y].map(Math.round);
  });
  expect(middles).toEqual([300, 300, 300, 300, 400, 500].map((x) => [x, 200]));
});

test('a line grows, a star has whole corners on its way, and other lists change at half of it', () => {
  const list = [
    { time: 0, properties: { points: [0, 0, 50, 0], corners: 5, cornerRadius: [0, 40, 20, 40] } },
    { time: 1000, properties: { points: [0, 0, 700, 20], corners: 8, cornerRadius: [50, 40, 20, 40] } },
  ];
  expect(resolveKeyframeAt(list, 499)).toMatchObject({ cornerRadius: [0, 40, 20, 40] });
  // Corners from 5 to 8 give 6.5, rounded to 7.
  expect(resolveKeyframeAt(list, 500)).toEqual({ points: [0, 0, 375, 10], corners: 7, cornerRadius: [50, 40, 20, 40] });
});

test.each([['#f40', '#fe8', '#ff9944'], ['#ff003340', '#ff0033b0', '#ff003378'], ['#f008', '#0000ff', '#800080c4']])(
  'halfway from %s to %s is %s',
  (from, to, halfway) => expect(interpolateColor(from, to, 0.5)).toBe(halfway),
);
