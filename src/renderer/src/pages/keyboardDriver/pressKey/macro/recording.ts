import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { HongMacroAction } from '@shared/keyboard';
import { type HeardKey, listenToKeys } from './keyListener';

export const MAX_DELAY = 65535;

/** For how long what was recorded last leaves its key up: a game would overlook less between two presses of one key. */
const PAUSE = 50;

/** Adds a key, which ends the time of the one before it in this recording. With an interval each lasts that long. */
export function withKey(
  actions: HongMacroAction[],
  { key, option, after }: HeardKey,
  interval?: number,
): HongMacroAction[] {
  const next = { key, option, time: interval ?? PAUSE };
  if (!actions.length || after === undefined) return [...actions, next];
  const time = interval ?? Math.min(MAX_DELAY, Math.round(after));
  return [...actions.with(-1, { ...actions.at(-1)!, time }), next];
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
