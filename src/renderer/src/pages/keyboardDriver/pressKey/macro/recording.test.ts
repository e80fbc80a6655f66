import { expect, test } from 'vitest';
import { actionsOf, type HongStep, withKey, withoutLast, withPause } from './recording';

const times = (steps: HongStep[], interval?: number) => actionsOf(steps, interval).map(({ time }) => time);
const press = { key: 'KeyL', option: 'down' } as const;
const release = { key: 'KeyL', option: 'up', after: 80 } as const;
const saved = { key: 'KeyK', option: 'up', time: 500 } as const;

test('a key stays up for a moment where its recording goes on, or is played again', () => {
  const first = [press, release].reduce(withKey, []);
  expect([times(first), times(withKey(first, press))]).toEqual([[80, 50], [80, 50, 50]]);
  expect(times(withoutLast(withKey(first, { ...press, after: 900 })))).toEqual([80, 50]);
  const hasty = [{ ...saved, time: 5 }, saved];
  expect([times(withPause(hasty.slice(0, 1), hasty)), times(withPause([...first, ...hasty], hasty))])
    .toEqual([[50], [80, 50, 5, 500]]);
});

test('an interval rules over what was just recorded, and gives its times back', () => {
  const more = [press, release].reduce(withKey, [saved]);
  expect([times(more, 25), times(more)]).toEqual([[500, 25, 25], [500, 80, 50]]);
  expect(times(withoutLast(withKey([saved], press)))).toEqual([500]);
});
