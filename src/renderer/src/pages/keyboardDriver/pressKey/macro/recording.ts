import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { HongMacroAction } from '@shared/keyboard';
import { type HeardKey, listenToKeys } from './keyListener';

export const MAX_DELAY = 65535;

/** Between two recordings at least, in milliseconds: a game would overlook less between two presses of one key. */
const PAUSE = 50;

/**
 * Adds a key. Its moment decides how long the action before it lasts, unless all are to last equally long. The first one
 * of a recording leaves the pause that is there.
 */
export function withKey(
  actions: HongMacroAction[],
  { key, option, after }: HeardKey,
  interval?: number,
): HongMacroAction[] {
  const next: HongMacroAction = { key, option, time: interval ?? 1 };
  const last = actions.at(-1);
  if (!last) return [next];
  const time = interval ?? after ?? Math.max(PAUSE, last.time);
  return [...actions.slice(0, -1), { ...last, time: Math.min(MAX_DELAY, Math.round(time)) }, next];
}

/** All of them last equally long. */
export const withInterval = (actions: HongMacroAction[], time: number): HongMacroAction[] =>
  actions.map((action) => ({ ...action, time }));

/** Without its last key, as if that had never been pressed. */
export function withoutLast(actions: HongMacroAction[], time = 1): HongMacroAction[] {
  const rest = actions.slice(0, -1);
  return rest.length ? rest.with(-1, { ...rest.at(-1)!, time }) : rest;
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
