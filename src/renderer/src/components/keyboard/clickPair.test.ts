/*
 * Runs sequences of clicks through a `ClickPair` on fake timers and checks the answer to the last
 * click, then that the pair ends disarmed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ClickPair } from './clickPair';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

// Each click is its key, the platform's click count and the milliseconds waited before it. A third
// click fails because the second, at 100 ms, has already disarmed the pair.
test.each(
  [
    ['within the window', [['W', 1, 0], ['W', 1, 500]], true],
    ['after the window', [['W', 1, 0], ['W', 1, 900]], false],
    ['a double click by the platform', [['W', 1, 0], ['W', 2, 100]], true],
    ['of a double click that began elsewhere', [['A', 1, 0], ['W', 2, 900]], false],
    ['on another key', [['W', 1, 0], ['A', 1, 100]], false],
    ['a third click starts anew', [['W', 1, 0], ['W', 1, 100], ['W', 1, 100]], false],
  ] as const,
)('second click %s', (_, clicks, confirms) => {
  const armed: (string | null)[] = [];
  const pair = new ClickPair<string>(800, (key) => armed.push(key));
  const results = clicks.map(([key, count, wait]) => {
    vi.advanceTimersByTime(wait);
    return pair.click(key, count);
  });
  expect(results.at(-1)).toBe(confirms);
  vi.advanceTimersByTime(800);
  expect(armed.at(-1)).toBeNull();
});
