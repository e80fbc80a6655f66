import { handle, listen } from '../channels';
import { liveWindow } from '../state';

export function setupWindowHandlers(): void {
  listen('window-minimize', () => liveWindow()?.hide());
  listen('window-maximize', () => {
    const window = liveWindow();
    if (window?.isMaximized()) window.unmaximize();
    else window?.maximize();
  });
  listen('window-close', () => liveWindow()?.close());
  handle('window-is-maximized', () => liveWindow()?.isMaximized() ?? false);
}
