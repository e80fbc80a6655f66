import { expect, test } from 'vitest';
import { resolveKeyframeAt, toMiddle } from './keyframes';

test.each([
  ['forward', [0, 120], 60],
  ['half round', [0, 180], 90],
  ['and back', [180, 0], 90],
  ['on, though the panel has kept 240 as -120', [120, -120], 180],
  ['the shorter way back', [-170, 170], -180],
  ['the shorter way to half a turn', [-90, 180], -135],
  ['a whole turn', [0, 360], 180],
  ['a whole turn back', [360, 0], 180],
  ['on to a whole turn', [-120, 360], -60],
  ['from what was noted on a whole turn', [100, 360], 230],
  ['to what was noted on a whole turn', [0, 200], 100],
])('a shape turns %s', (_way, [from, to], halfway) => {
  const list = [from, to].map((rotation, at) => ({ time: 1000 * at, properties: { rotation } }));
  expect(resolveKeyframeAt(list, 500)).toEqual({ rotation: halfway });
});

test('a shape that turns about its corner turns on the spot, and moves straight', () => {
  const at = (time: number, rotation: number, middle: number) => {
    const size = { rotation, scale: 2, width: 100, height: 60 };
    const way = toMiddle(size);
    return { time, properties: { ...size, x: middle - way.x, y: 200 - way.y } };
  };
  const list = [at(0, 0, 300), at(1000, 90, 300), at(2000, -100, 500)];
  const middles = [0, 250, 500, 1000, 1500, 2000].map((time) => {
    const shown = resolveKeyframeAt(list, time, {})!;
    const way = toMiddle(shown);
    return [shown.x + way.x, shown.y + way.y].map(Math.round);
  });
  expect(middles).toEqual([300, 300, 300, 300, 400, 500].map((x) => [x, 200]));
});

test('a line grows and bends, and a star has whole corners on its way', () => {
  const list = [
    { time: 0, properties: { points: [0, 0, 50, 0], curve: false, corners: 5, sides: 3 } },
    { time: 1000, properties: { points: [0, 0, 700, 20], curve: 0.8, corners: 8, sides: 4 } },
  ];
  expect(resolveKeyframeAt<object>(list, 500)).toEqual({ points: [0, 0, 375, 10], curve: 0.4, corners: 7, sides: 4 });
});

test.each([[[0, 40, 20, 40], [50, 40, 20, 40], [25, 40, 20, 40]], [8, [40, 8, 8, 8], [24, 8, 8, 8]]])(
  'corners of %j are rounded smoothly to %j',
  (from, to, halfway) => {
    const list = [from, to].map((cornerRadius, at) => ({ time: 1000 * at, properties: { cornerRadius } }));
    expect(resolveKeyframeAt<{ cornerRadius: unknown }>(list, 500)).toEqual({ cornerRadius: halfway });
  },
);
