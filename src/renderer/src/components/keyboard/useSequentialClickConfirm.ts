import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';

/**
 * Two quick clicks on the same key ask for a confirmation. The first one arms the key for `windowMs`.
 * `clicks` is the platform's own count, 2 for the second click of a double click.
 */
export function useSequentialClickConfirm<Key>(onConfirm: (key: Key) => void, windowMs = 800) {
  const [armedKey, setArmedKey] = useState<Key | null>(null);
  const armed = useRef<{ key: Key; timer: number } | null>(null);
  const confirm = useRef(onConfirm);
  useLayoutEffect(() => { confirm.current = onConfirm; });

  const disarm = useCallback(() => {
    if (armed.current) window.clearTimeout(armed.current.timer);
    armed.current = null;
    setArmedKey(null);
  }, []);
  useEffect(() => disarm, [disarm]);

  const onTriggerClick = useCallback((key: Key, clicks: number) => {
    const again = clicks >= 2 || armed.current?.key === key;
    disarm();
    if (again) return confirm.current(key);
    armed.current = { key, timer: window.setTimeout(disarm, windowMs) };
    setArmedKey(key);
  }, [disarm, windowMs]);

  return { armedKey, onTriggerClick };
}
