import { app, type BrowserWindow } from 'electron';
import { state } from '../state';

const PATIENCE = 2000;
const ASK_AGAIN = 50;

/**
 * A page that is writing to a keyboard refuses to go. A window that shall close asks it again until the change is
 * whole, and closes all the same when that takes too long. A reload that is refused is simply dropped.
 */
export function waitForPage(window: BrowserWindow): void {
  let end = 0;
  // What the refusal has stopped: the closing of this window alone, or the end of the program.
  let isQuitting = false;
  const quitting = () => {
    isQuitting = true;
  };
  const goOn = () => {
    if (!end || window.isDestroyed()) return;
    if (isQuitting) app.quit();
    else window.close();
  };
  state.stopClosing = () => {
    const stops = end > 0 && !isQuitting;
    if (stops) end = 0;
    return stops;
  };

  app.on('before-quit', quitting);
  window.once('closed', () => app.off('before-quit', quitting));
  window.on('close', () => {
    end ||= Infinity;
  });
  window.webContents.on('will-prevent-unload', (event) => {
    if (!end) return;
    // Counted from its first answer: a page that has much to do hears late that it shall go.
    end = Math.min(end, performance.now() + PATIENCE);
    if (performance.now() >= end) event.preventDefault();
    else setTimeout(goOn, ASK_AGAIN);
  });
}
