import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { HongMacroAction } from '@shared/keyboard';
import { type HeardKey, listenToKeys } from './keyListener';

export const MAX_DELAY = 65535;

/** Adds a key. Its moment decides how long the action before it lasts, unless all are to last equally long. */
export function withKey(
  actions: HongMacroAction[],
  { key, option, after }: HeardKey,
  interval = after,
): HongMacroAction[] {
  const next: HongMacroAction = { key, option, time: 1 };
  const last = actions.at(-1);
  if (!last || interval === undefined) return [...actions, next];
  return [...actions.slice(0, -1), { ...last, time: Math.min(MAX_DELAY, Math.round(interval)) }, next];
}

/** On until it is stopped or the page is left. */
export function useKeyRecorder(onKey: (key: HeardKey) => void) {
  const [isRecording, setRecording] = useState(false);
  const stopListening = useRef<(() => HeardKey[]) | null>(null);
  const hear = useEffectEvent(onKey);

  /** Gives what the recording still lacks: the releases of the keys that are held. */
  const stop = (): HeardKey[] => {
    setRecording(false);
    return stopListening.current?.() ?? [];
  };
  useEffect(() => {
    if (!isRecording) return undefined;
    stopListening.current = listenToKeys((key) => hear(key));
    return () => {
      stopListening.current?.();
      stopListening.current = null;
      setRecording(false);
    };
  }, [isRecording]);

  return { isRecording, start: () => setRecording(true), stop };
}
