import { app, type BrowserWindow } from 'electron';
import { state } from '../state';

const PATIENCE = 2000;
/** After each answer of a keyboard. A receiver whose keyboard sleeps is asked every two seconds: that holds no window. */
const PATIENCE_ANSWERED = 1000;
/** Whatever the answers are about, they give no more time after this. */
const LONGEST = 60_000;
const ASK_AGAIN = 50;

/**
 * A page that is writing to a keyboard refuses to go. A window that shall close asks it again until the change is
 * whole, and closes all the same when no keyboard answers any more. A reload that is refused is simply dropped.
 */
export function waitForPage(window: BrowserWindow): void {
  // How often the page may still refuse. By the clock, one that answers late would lose what it is saving.
  let left = 0;
  let heard = 0;
  let end = 0;
  let next: NodeJS.Timeout;
  // What the refusal has stopped: the closing of this window alone, or the end of the program.
  let isQuitting = false;
  const quitting = () => {
    isQuitting = true;
  };
  const goOn = () => {
    if (!left || window.isDestroyed()) return;
    if (isQuitting) app.quit();
    else window.close();
  };
  state.stopClosing = () => {
    const stops = left > 0 && !isQuitting;
    if (stops) left = 0;
    // Its user was asked and stays: what ends the program later does not start it again.
    else state.restarts = false;
    return stops;
  };

  app.on('before-quit', quitting);
  window.once('closed', () => app.off('before-quit', quitting));
  window.on('close', () => {
    if (left) return;
    left = PATIENCE / ASK_AGAIN;
    end = performance.now() + LONGEST;
  });
  window.webContents.on('will-prevent-unload', (event) => {
    if (!left) return;
    // Whoever closes it once more asks no faster.
    clearTimeout(next);
    const { answers } = state.hidService ?? { answers: 0 };
    if (answers !== heard && performance.now() < end) left = Math.max(left, PATIENCE_ANSWERED / ASK_AGAIN);
    heard = answers;
    if (--left === 0) event.preventDefault();
    else next = setTimeout(goOn, ASK_AGAIN);
  });
}
