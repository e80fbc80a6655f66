import { expect, test } from 'vitest';
import { resolveKeyframeAt } from '@shared/keyframes';
import { withChanges } from './withChanges';

const shape = { x: 100, y: 100, rotation: 0, width: 100, height: 100, opacity: 1, fill: '#00ff00' };
/** The corner of the same shape when it was turned about its middle. */
const turned = (rotation: number) => {
  const angle = ((rotation + 45) * Math.PI) / 180;
  const reach = Math.hypot(50, 50);
  return { ...shape, rotation, x: 150 - reach * Math.cos(angle), y: 150 - reach * Math.sin(angle) };
};
const listOf = (...moments: object[]) =>
  moments.map((own, at) => ({ time: 1000 * at, properties: { ...shape, ...own } }));

const sun = listOf({}, { x: 300 }, { x: 500 });
const windmill = listOf(turned(0), turned(120), turned(-120));
const lamp = listOf({}, { opacity: 0 });
const line = { points: [0, 0, 100, 0], strokeWidth: 4 };

/** Each is named by what is done, at which time, and tells what then is in the keyframes. */
test.each([
  [
    'a sun that is given another colour has it all the way',
    sun,
    400,
    { fill: '#ff0000' },
    ['fill'],
    [[0, '#ff0000'], [1000, '#ff0000'], [2000, '#ff0000']],
  ],
  [
    'a sun that is moved on a keyframe goes on from there',
    sun,
    1000,
    { x: 300, y: 40 },
    ['x', 'y'],
    [[0, 100, 100], [1000, 300, 40], [2000, 500, 100]],
  ],
  [
    'a sun that is moved on its way has a keyframe more',
    sun,
    1500,
    { x: 400, y: 40 },
    ['x', 'y'],
    [[0, 100, 100], [1000, 300, 100], [1500, 400, 40], [2000, 500, 100]],
  ],
  [
    'a sun that is turned on its way stays on it',
    sun,
    1500,
    { ...turned(90), x: 500 },
    ['x', 'y', 'rotation'],
    [[0, 200, 100, 90], [1000, 400, 100, 90], [2000, 600, 100, 90]],
  ],
  ['a lamp that glimmers is moved whole', lamp, 500, { x: 7 }, ['x', 'opacity'], [[0, 7, 1], [1000, 7, 0]]],
  [
    'a lamp that is moved, turned and enlarged at a selected keyframe goes there',
    lamp,
    1000,
    { x: 7, width: 200, rotation: 90 },
    ['x', 'width', 'rotation'],
    [[0, 100, 100, 0], [1000, 7, 200, 90]],
  ],
  [
    'a line that is made longer and thinner at a selected keyframe grows',
    listOf(line, { ...line, x: 300 }),
    1000,
    { points: [0, 0, 300, 0], strokeWidth: 1 },
    ['points', 'strokeWidth'],
    [[0, [0, 0, 100, 0], 4], [1000, [0, 0, 300, 0], 1]],
  ],
  [
    'a sun that is faded at a selected keyframe is gone there',
    sun,
    2000,
    { opacity: 0 },
    ['opacity'],
    [[0, 1], [1000, 1], [2000, 0]],
  ],
  [
    'a sun that is to come out of nothing is there later',
    sun,
    0,
    { opacity: 0 },
    ['opacity'],
    [[0, 0], [1000, 1], [2000, 1]],
  ],
  ['what waits in equal keyframes begins to move', listOf({}, {}), 1000, { x: 7 }, ['x'], [[0, 100], [1000, 7]]],
  [
    'what has one keyframe gets its second',
    listOf({}),
    500,
    { x: 7 },
    ['x', 'fill'],
    [[0, 100, '#00ff00'], [500, 7, '#00ff00']],
  ],
  ['what has not changed stays as it is', sun, 1300, {}, ['x'], [[0, 100], [1000, 300], [2000, 500]]],
])('%s', (_name, list, time, changes, names, expected) => {
  const played = resolveKeyframeAt(list, time, {})!;
  const index = list.findIndex((keyframe) => keyframe.time === time);
  const shown = { ...played, ...changes };
  const next = withChanges(list, { time, index, isSelected: index > 0, newTime: time, played, shown, slant: {} });
  expect(next.map((keyframe) => [keyframe.time, ...names.map((name) => rounded(keyframe.properties[name]))])).toEqual(
    expected,
  );
});

const rounded = (value: unknown) => (typeof value === 'number' ? Math.round(value) : value);

test('a windmill that is moved or made larger on its way still turns on the spot', () => {
  const time = 1300;
  const played = resolveKeyframeAt(windmill, time, {})!;
  for (const changes of [{ x: played.x + 30, y: played.y - 20 }, { width: 200 }]) {
    const shown = { ...played, ...changes };
    const next = withChanges(windmill, { time, index: -1, isSelected: false, newTime: time, played, shown, slant: {} });
    expect(next).toHaveLength(3);
    const now = resolveKeyframeAt(next, time, {})!;
    for (const name of ['x', 'y', 'width'] as const) expect(now[name]).toBeCloseTo(shown[name]);
  }
});
