import { devicePages, loadDeviceFrame } from './pages';

/**
 * Loads the device pages one after the other while the program has nothing else to do, so that the first click on a
 * keyboard need not wait for them. One that fails is asked for again when it is opened.
 */
export function loadDevicePagesAhead(): () => void {
  const pages = [loadDeviceFrame, ...devicePages.map(({ load }) => load)];
  let waiting = 0;
  const loadNext = () => {
    const load = pages.shift();
    if (load) waiting = requestIdleCallback(() => void load().catch(() => undefined).then(loadNext));
  };
  loadNext();
  return () => {
    pages.length = 0;
    cancelIdleCallback(waiting);
  };
}
