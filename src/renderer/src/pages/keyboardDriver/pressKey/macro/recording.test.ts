/*
 * Checks which action `withKey` gives a measured time, the pause or the interval.
 */
import { expect, test } from 'vitest';
import type { HongMacroAction } from '@shared/keyboard';
import { withKey } from './recording';

const saved = { key: 'KeyK', option: 'up', time: 500 } as const;
const press = { key: 'KeyL', option: 'down' } as const;
const release = { key: 'KeyL', option: 'up', after: 80 } as const;

test('an interval is for what is recorded while it is chosen', () => {
  const times = (actions: HongMacroAction[]) => actions.map(({ time }) => time);
  const recorded = [press, release].reduce((all, key) => withKey(all, key), [saved] as HongMacroAction[]);
  // The press has no `after`, so 500 stays; the release's 80 goes to the press before it.
  expect(times(recorded)).toEqual([500, 80, 50]);
  const more = [press, release].reduce((all, key) => withKey(all, key, 25), recorded);
  expect(times(more)).toEqual([500, 80, 50, 25, 25]);
  // The time is capped at MAX_DELAY and replaces the last 25.
  expect(times(withKey(more, { ...press, after: 99_999 }))).toEqual([500, 80, 50, 25, 65535, 50]);
});
