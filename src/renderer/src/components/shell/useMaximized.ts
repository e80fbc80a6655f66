/*
 * Starts at false, asks the bridge once for the state and then follows its events; without a
 * bridge it stays false.
 */
import { useEffect, useState } from 'react';

/** Follows the window, whoever maximises or restores it. */
export function useMaximized(): boolean {
  const [isMaximized, setMaximized] = useState(false);

  useEffect(() => {
    const bridge = window.windowBridge;
    if (!bridge) return;
    // Set by the first event, so that a slower answer to the question can't overwrite newer news.
    let isTold = false;
    const show = (state: boolean) => {
      isTold = true;
      setMaximized(state);
    };
    const removers = [bridge.onMaximize(() => show(true)), bridge.onUnmaximize(() => show(false))];
    bridge.isMaximized().then(
      (state) => isTold || setMaximized(state),
      (error) => console.error('Failed to ask for the state of the window:', error),
    );
    return () => {
      // An answer still on its way is dropped too.
      isTold = true;
      removers.forEach((remove) => remove());
    };
  }, []);
  return isMaximized;
}
