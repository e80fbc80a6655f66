import { useEffect, useState } from 'react';

/** Follows the window, whoever maximises or restores it. */
export function useMaximized(): boolean {
  const [isMaximized, setMaximized] = useState(false);

  useEffect(() => {
    const bridge = window.windowBridge;
    if (!bridge) return;
    let isTold = false;
    const tell = (state: boolean) => {
      isTold = true;
      setMaximized(state);
    };
    const removers = [bridge.onMaximize(() => tell(true)), bridge.onUnmaximize(() => tell(false))];
    bridge.isMaximized().then(
      (state) => isTold || setMaximized(state),
      (error) => console.error('Failed to ask for the state of the window:', error),
    );
    return () => {
      isTold = true;
      removers.forEach((remove) => remove());
    };
  }, []);
  return isMaximized;
}
