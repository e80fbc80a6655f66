/*
 * Changes a shape at a moment of its animation and checks what its keyframes hold afterwards. The
 * keyframes are first played at that moment, the changes are laid over the result, and
 * `withChanges` gets both to tell them apart. The table compares chosen properties per keyframe;
 * the last test plays the changed list again instead.
 */
import { expect, test } from 'vitest';
import type { Keyframe } from '@/data/materials';
import { resolveKeyframeAt } from '@shared/keyframes';
import { withChanges } from './withChanges';

const shape = { x: 100, y: 100, rotation: 0, width: 100, height: 100, opacity: 1, fill: '#00ff00' };
/** The corner of the same shape when it was turned about its middle. */
const turned = (rotation: number) => {
  // The corner lies on the square's diagonal, hence the 45. Turned by 0 it is at 100, 100, by 90
  // at 200, 100, while the middle stays at 150, 150.
  const angle = ((rotation + 45) * Math.PI) / 180;
  const reach = Math.hypot(50, 50);
  return { ...shape, rotation, x: 150 - reach * Math.cos(angle), y: 150 - reach * Math.sin(angle) };
};
/**
 * Keyframes at 0, 1000, 2000 ms and so on, each with every property of `shape`, so that what no
 * moment overrides is shared by all.
 */
const listOf = (...moments: object[]) =>
  moments.map((own, at) => ({ time: 1000 * at, properties: { ...shape, ...own } }));

const sun = listOf({}, { x: 300 }, { x: 500 });
const windmill = listOf(turned(0), turned(120), turned(240));
const line = { points: [0, 0, 100, 0], strokeWidth: 4 };
const rounded = (value: unknown) => (typeof value === 'number' ? Math.round(value) : value);

/** Changes at a time, where a keyframe may be selected, and what then is in the keyframes. */
const changed = (list: Keyframe[], time: number, changes: object, isSelected = false) => {
  const played = resolveKeyframeAt(list, time, {})!;
  // Only an exact time counts here: 1500 lies between two keyframes and gives -1, so just what all
  // of them share can change.
  const index = list.findIndex((keyframe) => keyframe.time === time);
  const shown = { ...played, ...changes };
  // An empty slant still has the middle worked out from the corner; without one, `x` and `y` would
  // count as the middle.
  return withChanges(list, { index, isSelected, isCopy: false, played, shown, slant: {} });
};

test.each([
  [
    'a sun that is moved on a keyframe is lower all the way, and further there',
    changed(sun, 1000, { x: 320, y: 140 }),
    ['x', 'y'],
    [[100, 140], [320, 140], [500, 140]],
  ],
  [
    'a sun that is moved between two is lower all the way, and no further',
    changed(sun, 1500, { x: 420, y: 140 }),
    ['x', 'y'],
    [[100, 140], [300, 140], [500, 140]],
  ],
  [
    'a balloon that is made wider between two stays as it was',
    changed(listOf({}, { width: 200 }), 500, { width: 300 }),
    ['x', 'width'],
    [[100, 100], [100, 200]],
  ],
  [
    'a sun that is turned on its way stays on it',
    changed(sun, 1500, { ...turned(90), x: 500 }),
    ['x', 'y', 'rotation'],
    [[200, 100, 90], [400, 100, 90], [600, 100, 90]],
  ],
  [
    'a line that is made longer and thinner at a selected keyframe grows',
    changed(listOf(line, { ...line, x: 300 }), 1000, { points: [0, 0, 300, 0], strokeWidth: 1 }, true),
    ['points', 'strokeWidth'],
    [[[0, 0, 100, 0], 4], [[0, 0, 300, 0], 1]],
  ],
])('%s', (_name, list, names, expected) => {
  expect(list.map(({ properties }) => names.map((name) => rounded(properties[name])))).toEqual(expected);
});

test('a windmill that is moved or made larger on its way still turns on the spot', () => {
  const time = 1300;
  const played = resolveKeyframeAt(windmill, time, {})!;
  // The corner differs in each keyframe but the middle does not, so a move by 30 and -20 has to
  // reach all three.
  for (const changes of [{ x: played.x + 30, y: played.y - 20 }, { width: 200 }]) {
    const now = resolveKeyframeAt(changed(windmill, time, changes), time, {})!;
    for (const [name, value] of Object.entries({ ...played, ...changes }))
      if (name !== 'fill') expect(now[name]).toBeCloseTo(value as number);
  }
});
