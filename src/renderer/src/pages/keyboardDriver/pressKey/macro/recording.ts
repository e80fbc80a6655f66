import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { HongMacroAction } from '@shared/keyboard';
import { type HeardKey, listenToKeys } from './keyListener';

export const MAX_DELAY = 65535;

/** After a recording at least, in milliseconds: a game would overlook less between two presses of one key. */
const PAUSE = 50;

/** An action of the macro that is being edited. */
export interface HongStep extends HongMacroAction {
  /** Recorded now: its time is that until the next key, unless all of these are to last equally long. */
  isMeasured?: boolean;
}

export const timeOf = ({ isMeasured, time }: HongStep, interval?: number) => (isMeasured && interval) || time;

/** What the keyboard is to play. */
export const actionsOf = (steps: HongStep[], interval?: number): HongMacroAction[] =>
  steps.map((step) => ({ ...step, time: timeOf(step, interval), isMeasured: undefined }));

/** Adds a key. Its moment tells how long the action before it lasts, if that is just recorded too: another pause stays. */
export function withKey(steps: HongStep[], { key, option, after }: HeardKey): HongStep[] {
  const next = { key, option, time: PAUSE, isMeasured: true };
  const last = steps.at(-1);
  if (!last) return [next];
  const time = (last.isMeasured ? after : undefined) ?? Math.max(PAUSE, last.time);
  return [...steps.slice(0, -1), { ...last, time: Math.min(MAX_DELAY, Math.round(time)) }, next];
}

/** What a macro ends with now leaves its key up for long enough: it may be played again at once. */
export function withPause(steps: HongStep[], before: HongStep[]): HongStep[] {
  const last = steps.at(-1);
  return last && last !== before.at(-1) ? steps.with(-1, { ...last, time: Math.max(PAUSE, last.time) }) : steps;
}

/** Without its last key, as if that had never been pressed. */
export function withoutLast(steps: HongStep[]): HongStep[] {
  const rest = steps.slice(0, -1);
  return rest.at(-1)?.isMeasured ? rest.with(-1, { ...rest.at(-1)!, time: PAUSE }) : rest;
}

/** On until it is stopped or the page is left. `onEnd` is told when a key ended it, whose press was its last one. */
export function useKeyRecorder(onKey: (key: HeardKey) => void, onEnd: () => void) {
  const [isRecording, setRecording] = useState(false);
  const stopListening = useRef<(() => HeardKey[]) | null>(null);
  const hear = useEffectEvent(onKey);
  const end = useEffectEvent(onEnd);

  /** Gives what the recording still lacks: the releases of the keys that are held. */
  const stop = (): HeardKey[] => {
    setRecording(false);
    return stopListening.current?.() ?? [];
  };
  // As soon as the page says that it records, the first key counts.
  useLayoutEffect(() => {
    if (!isRecording) return undefined;
    stopListening.current = listenToKeys((key) => hear(key), () => end());
    return () => {
      stopListening.current?.().forEach((key) => hear(key));
      stopListening.current = null;
      setRecording(false);
    };
  }, [isRecording]);

  return { isRecording, start: () => setRecording(true), stop };
}
