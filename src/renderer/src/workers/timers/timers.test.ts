/*
 * Runs the two timer factories on a faked clock and compares their replies, written as short
 * texts, with an expected list. Each script pairs a request with the milliseconds that pass after
 * it, so answers and ticks stand in the order they came.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFrameTimer, type FrameTimerRequest } from './frameTimer';
import { createNamedTimers, type TimerRequest } from './namedTimers';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** What comes back from messages, each with the time that passes after it. */
function play<Request>(
  create: (post: (reply: object) => void) => (request: Request) => void,
  script: [Request, number][],
) {
  const replies: string[] = [];
  const receive = create((reply) => {
    const { type, delta } = reply as { type: string; delta?: number };
    // A tick with a `delta` of 40 reads `animation-tick 40`; a reply without one is its bare type.
    replies.push(delta === undefined ? type : `${type} ${delta}`);
  });
  for (const [request, passing] of script) {
    receive(request);
    vi.advanceTimersByTime(passing);
  }
  return replies;
}

// In the second case the 40 set beforehand outlasts the 5 that comes with the start, so 40 ms
// bring one tick. The last case expects silence for the unknown name, yet `stopped` for a timer
// that never ran.
test.each<[string, [TimerRequest, number][], string[]]>([
  [
    'light sync without a name, and started twice',
    [[{ type: 'start' }, 80], [{ type: 'start' }, 180]],
    ['started', 'started', 'light-sync-tick', 'light-sync-tick'],
  ],
  [
    'an interval for a timer that stands, then for one that runs',
    [
      [{ type: 'set-interval', timer: 'animation', interval: 40 }, 100],
      [{ type: 'start', timer: 'animation', interval: 5 }, 40],
      [{ type: 'set-interval', timer: 'animation', interval: 10 }, 10],
      [{ type: 'stop', timer: 'animation' }, 100],
    ],
    ['started', 'animation-tick 40', 'animation-tick 10', 'stopped'],
  ],
  [
    'no interval at all, and a name that nobody knows',
    [
      [{ type: 'set-interval', interval: 0 }, 0],
      [{
        type: 'set-interval',
      }, 0],
      [{ type: 'start', timer: 'x' as never }, 100],
      [{ type: 'stop', timer: 'audio-response' }, 0],
    ],
    ['stopped'],
  ],
])('named timers: %s', (_name, script, replies) => {
  expect(play(createNamedTimers, script)).toEqual(replies);
});

// In the first case the 5 sent to a running timer waits: 33 ms still bring one tick, and only
// after a stop and a start are 5 ms enough. In the second, a new pace for a running timer shows as
// `stopped` and `started`.
test.each<[string, [FrameTimerRequest, number][], string[]]>([
  [
    '30 frames a second; a second start keeps the pace until the next one',
    [
      [{ type: 'start' }, 34],
      [{ type: 'start', payload: { frameInterval: 5 } }, 33],
      [{ type: 'stop' }, 50],
      [{ type: 'start' }, 5],
    ],
    ['started', 'tick', 'tick', 'stopped', 'started', 'tick'],
  ],
  [
    'another pace',
    [
      [{ type: 'updateInterval', payload: { frameInterval: 50 } }, 60],
      [{ type: 'start' }, 50],
      [{
        type: 'updateInterval',
        payload: { frameInterval: 20 },
      }, 20],
      [{ type: 'updateInterval' }, 0],
    ],
    ['started', 'tick', 'stopped', 'started', 'tick'],
  ],
])('frame timer: %s', (_name, script, replies) => {
  expect(play(createFrameTimer, script)).toEqual(replies);
});
