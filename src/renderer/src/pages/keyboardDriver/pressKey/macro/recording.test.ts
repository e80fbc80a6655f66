import { expect, test } from 'vitest';
import { withInterval, withKey, withoutLast } from './recording';

const times = (actions: Parameters<typeof withInterval>[0]) => actions.map(({ time }) => time);

test('a recording that goes on leaves time between its keys, and a fixed interval is that of them all', () => {
  const first = withKey(withKey([], { key: 'KeyL', option: 'down' }), { key: 'KeyL', option: 'up', after: 80 });
  const both = withKey(first, { key: 'KeyL', option: 'down' });
  expect([times(first), times(both), times(withInterval(both, 25))]).toEqual([[80, 1], [80, 50, 1], [25, 25, 25]]);
  const fixed = withKey(withKey([], { key: 'KeyL', option: 'down' }, 25), { key: 'KeyL', option: 'up', after: 80 }, 25);
  expect([times(fixed), times(withoutLast(fixed, 25))]).toEqual([[25, 25], [25]]);
});

test('a pause that was typed stays when the recording goes on', () => {
  const typed = [{ key: 'KeyL', option: 'up', time: 500 } as const];
  expect(times(withKey(typed, { key: 'KeyK', option: 'down' }))).toEqual([500, 1]);
});
