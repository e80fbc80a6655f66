import { useEffect, useEffectEvent, useState } from 'react';
import type { HongMacroAction } from '@shared/keyboard';
import { type HeardKey, listenToKeys } from './keyListener';

export const MAX_DELAY = 65535;

/** Adds a key. Its moment decides how long the action before it lasts, unless all are to last equally long. */
export function withKey(actions: HongMacroAction[], { key, option, after }: HeardKey, interval = after): HongMacroAction[] {
  const next: HongMacroAction = { key, option, time: 1 };
  const last = actions.at(-1);
  if (!last || interval === undefined) return [...actions, next];
  return [...actions.slice(0, -1), { ...last, time: Math.min(MAX_DELAY, Math.round(interval)) }, next];
}

/** On until it is switched off or the page is left. */
export function useKeyRecorder(onKey: (key: HeardKey) => void) {
  const [isRecording, setRecording] = useState(false);
  const hear = useEffectEvent(onKey);

  useEffect(() => {
    if (!isRecording) return undefined;
    const stopListening = listenToKeys((key) => hear(key));
    return () => {
      stopListening();
      setRecording(false);
    };
  }, [isRecording]);

  return { isRecording, setRecording };
}
