import type { PresetFrame, PresetReply, PresetRequest } from './messages';
import { breaksLimit } from './presetError';

interface Listeners {
  /** Every second picture that the preset drew. */
  frame(frame: PresetFrame): void;
  /** For `playOnStage`. */
  stage?(changes: string): void;
  /** Each frame that failed. */
  error?(message: string): void;
  /** A preset that could not be loaded; an `error` for those who don't care. */
  refused?(message: string): void;
  /** The preset hung, or broke this limit with every frame, and was ended: nothing more comes. */
  hung?(limit?: string): void;
}

export interface PresetWorker {
  post(message: PresetRequest): void;
  /** Ends it at once, whatever it does. */
  close(): void;
  /** Lets the preset clean up first. What it says to the stage then still comes, and nothing else. */
  leave(): void;
}

/** Steps, not time: a computer that sleeps stops the count as well. */
const STEP = 500;
const QUIET_STEPS = 6;
/** The worker itself has to load first, which takes its time on a busy computer, and then the preset paints its setup. */
const START_STEPS = 30;

/**
 * Plays one preset away from the page. A stranger's code can hold its worker up for good, so this side listens and ends
 * a worker that owes an answer or pictures and sends none. Frames beyond a limit are no pictures.
 */
export function openPresetWorker({ frame, stage, error, refused = error, hung }: Listeners): PresetWorker {
  const worker = new Worker(new URL('./imperativePreset.worker.ts', import.meta.url), { type: 'module' });
  let answersDue = 0;
  let hasSurface = false;
  let plays = false;
  let quiet = 0;
  let hasStarted = false;
  let brokenLimit: string | undefined;

  const close = () => {
    clearInterval(watch);
    worker.terminate();
  };
  const watch = setInterval(() => {
    const owes = answersDue > 0 || (hasSurface && plays);
    quiet = owes ? quiet + 1 : 0;
    if (quiet <= (hasStarted ? QUIET_STEPS : START_STEPS)) return;
    close();
    hung?.(brokenLimit);
  }, STEP);

  worker.addEventListener('message', ({ data }: MessageEvent<PresetReply>) => {
    if (data.type !== 'error') quiet = 0;
    else if (breaksLimit(data.message)) brokenLimit = data.message;
    hasStarted = true;
    switch (data.type) {
      case 'frame':
        brokenLimit = undefined;
        return frame(data.imageData);
      case 'stage':
        return stage?.(data.changes);
      case 'error':
        return error?.(data.message);
      case 'preset-unloaded':
        return close();
      case 'preset-loaded':
        hasSurface ||= data.success;
        if (!data.success) refused?.(data.message ?? '');
    }
    answersDue--;
  });

  return {
    post(message) {
      if (!message.type.startsWith('update')) answersDue++;
      if (message.type === 'start') plays = true;
      if (message.type === 'stop' || message.type === 'unload-preset') plays = false;
      if (message.type === 'unload-preset') hasSurface = false;
      worker.postMessage(message);
    },
    close,
    leave() {
      frame = () => {};
      error = refused = hung = undefined;
      worker.postMessage({ type: 'unload-preset' });
      setTimeout(close, QUIET_STEPS * STEP);
    },
  };
}
