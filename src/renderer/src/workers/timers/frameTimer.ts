/**
 * Ticks at a pace that the page sets and can change. Requests come in through the returned
 * function, which keeps a new interval before it starts anything; a start while running is
 * ignored. A running timer can't change its pace, so "updateInterval" ends it and starts another,
 * and the page hears "stopped", then "started".
 */
export interface FrameTimerRequest {
  type: 'start' | 'stop' | 'updateInterval';
  /** In ms. */
  payload?: { frameInterval?: number };
}

export interface FrameTimerReply {
  type: 'tick' | 'started' | 'stopped';
}

/** One timer at the pace of a picture source. Returns what takes the page's messages. */
export function createFrameTimer(post: (reply: FrameTimerReply) => void): (request: FrameTimerRequest) => void {
  let frameInterval = 1000 / 30;
  let running: ReturnType<typeof setInterval> | undefined;

  const start = () => {
    if (running !== undefined) return;
    running = setInterval(() => post({ type: 'tick' }), frameInterval);
    post({ type: 'started' });
  };
  const stop = () => {
    clearInterval(running);
    running = undefined;
    post({ type: 'stopped' });
  };

  return ({ type, payload }) => {
    const next = payload?.frameInterval;
    if (next && type !== 'stop') frameInterval = next;
    if (type === 'start') start();
    else if (type === 'stop') stop();
    else if (type === 'updateInterval' && next && running !== undefined) {
      stop();
      start();
    }
  };
}
