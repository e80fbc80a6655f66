import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { ClickPair } from './clickPair';

/**
 * Two quick clicks on the same key ask for a confirmation. `armedKey` has had the first of them; `disarm` forgets it when
 * something else is done with the key in between.
 */
export function useSequentialClickConfirm<Key>(onConfirm: (key: Key) => void, windowMs = 800) {
  const [armedKey, setArmedKey] = useState<Key | null>(null);
  const [pair] = useState(() => new ClickPair<Key>(windowMs, (key) => setArmedKey(() => key)));
  const confirm = useRef(onConfirm);
  useLayoutEffect(() => {
    confirm.current = onConfirm;
  });
  useEffect(() => () => pair.disarm(), [pair]);

  const onTriggerClick = useCallback((key: Key, clicks: number) => {
    if (pair.click(key, clicks)) confirm.current(key);
  }, [pair]);
  return { armedKey, onTriggerClick, disarm: useCallback(() => pair.disarm(), [pair]) };
}
