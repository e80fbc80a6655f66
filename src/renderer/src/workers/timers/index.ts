import type { FrameTimerReply, FrameTimerRequest } from './frameTimer';
import type { TimerName, TimerReply, TimerRequest } from './namedTimers';

/** Whoever is late leaves out calls: else the page would find no time for its user. */
export function unlessBehind(act: () => void): () => void {
  let waiting = 0;
  return () => {
    // A short delay is made up for.
    if (waiting === 2) return;
    waiting++;
    // Comes behind all calls that wait by now, and at full pace while the window is hidden.
    void scheduler.postTask(() => {
      waiting--;
    });
    act();
  };
}

/** Keeps its pace while the window is hidden, as the page's own timers don't. Returns what ends it. */
export function runTimer(timer: TimerName, interval: number, act: () => void): () => void {
  const worker = new Worker(new URL('./lightSyncWorker.ts', import.meta.url), { type: 'module' });
  const post = (request: TimerRequest) => worker.postMessage(request);
  worker.addEventListener('message', ({ data }: MessageEvent<TimerReply>) => {
    if (data.type === `${timer}-tick`) act();
  });
  post({ type: 'set-interval', timer, interval });
  post({ type: 'start', timer });
  return () => {
    post({ type: 'stop', timer });
    worker.terminate();
  };
}

const frameTimers = {
  screen: () => new Worker(new URL('./ScreenTimerWorker.ts', import.meta.url), { type: 'module' }),
  camera: () => new Worker(new URL('./CameraTimerWorker.ts', import.meta.url), { type: 'module' }),
};

/** The same at the pace of a source of pictures, which may change. */
export function runFrameTimer(source: keyof typeof frameTimers, frameRate: number, act: () => void) {
  const worker = frameTimers[source]();
  const tick = unlessBehind(act);
  const post = (type: FrameTimerRequest['type'], rate?: number) =>
    worker.postMessage(
      { type, payload: rate ? { frameInterval: 1000 / rate } : undefined } satisfies FrameTimerRequest,
    );
  worker.addEventListener('message', ({ data }: MessageEvent<FrameTimerReply>) => {
    if (data.type === 'tick') tick();
  });
  post('start', frameRate);
  return {
    setFrameRate: (rate: number) => post('updateInterval', rate),
    stop() {
      post('stop');
      worker.terminate();
    },
  };
}
