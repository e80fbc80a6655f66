/**
 * Keeps several timers in one worker, each with its own interval and last tick. A request picks
 * one by name, and each reply carries that name. An interval can be set before the start or while
 * the timer runs.
 */
export type TimerName = 'light-sync' | 'animation' | 'audio-response' | 'imperative-preset';

export interface TimerRequest {
  type: 'start' | 'stop' | 'set-interval';
  /** "light-sync" unless given. */
  timer?: TimerName;
  /** In ms; only "set-interval" takes it. */
  interval?: number;
}

export type TimerReply =
  | { type: 'started' | 'stopped'; timer: TimerName }
  | { type: 'light-sync-tick'; timer: TimerName; timestamp: number }
  | { type: `${Exclude<TimerName, 'light-sync'>}-tick`; timer: TimerName; timestamp: number; delta: number };

const INTERVALS: Readonly<Record<TimerName, number>> = {
  'light-sync': 90,
  animation: 16,
  'audio-response': 16,
  'imperative-preset': 16,
};

interface Timer {
  interval: number;
  running?: ReturnType<typeof setInterval>;
  lastTick: number;
}

/** Four timers that are independent of each other. Returns what takes the page's messages. */
export function createNamedTimers(post: (reply: TimerReply) => void): (request: TimerRequest) => void {
  const timers = new Map(
    Object.entries(INTERVALS).map(([name, interval]): [string, Timer] => [name, { interval, lastTick: 0 }]),
  );

  const halt = (timer: Timer) => {
    clearInterval(timer.running);
    timer.running = undefined;
  };
  // Halts first, so a second start begins anew and doesn't tick twice. The first delta counts from
  // here: started at 1000 with a tick at 1018, it is 18.
  const run = (name: TimerName, timer: Timer) => {
    halt(timer);
    timer.lastTick = performance.now();
    timer.running = setInterval(() => {
      const timestamp = performance.now();
      const delta = timestamp - timer.lastTick;
      timer.lastTick = timestamp;
      if (name === 'light-sync') post({ type: 'light-sync-tick', timer: name, timestamp });
      else post({ type: `${name}-tick`, timer: name, timestamp, delta });
    }, timer.interval);
  };

  // An unknown name is passed over, and so is "set-interval" without a positive interval, as the
  // default is 0.
  return ({ type, timer: name = 'light-sync', interval = 0 }) => {
    const timer = timers.get(name);
    if (!timer) return;
    if (type === 'start') {
      run(name, timer);
      post({ type: 'started', timer: name });
    } else if (type === 'stop') {
      halt(timer);
      post({ type: 'stopped', timer: name });
    } else if (type === 'set-interval' && interval > 0) {
      timer.interval = interval;
      // A running timer takes the new pace only by starting again, here without a "started"; an
      // idle one uses it at its next start.
      if (timer.running !== undefined) run(name, timer);
    }
  };
}
