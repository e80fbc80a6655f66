/*
 * Lets the page hide, maximize, close or keep its window, which is looked up afresh for each
 * message, since it may be gone by then.
 */
import { handle, listen } from '../channels';
import { liveWindow, state } from '../state';
import { bringForward } from './bringForward';

export function setupWindowHandlers(): void {
  listen('window-minimize', () => liveWindow()?.hide());
  listen('window-maximize', () => {
    const window = liveWindow();
    if (window?.isMaximized()) window.unmaximize();
    else window?.maximize();
  });
  listen('window-close', () => liveWindow()?.close());
  handle('window-is-maximized', () => liveWindow()?.isMaximized() ?? false);
  handle('window-stay', () => {
    // Asked once only: the call itself drops the pending close, so a second one would answer
    // false.
    const stays = state.stopClosing();
    if (stays) bringForward();
    return stays;
  });
}
