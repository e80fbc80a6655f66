import { app, type BrowserWindow } from 'electron';

/** In a development run F12 opens and closes the developer tools; a packaged page cannot be reloaded by a key. */
export function applyShortcuts({ webContents }: BrowserWindow): void {
  webContents.on('before-input-event', (event, input) => {
    if (input.type !== 'keyDown') return;
    if (app.isPackaged) {
      if ((input.control || input.meta) && input.code === 'KeyR') event.preventDefault();
    } else if (input.code === 'F12') {
      if (webContents.isDevToolsOpened()) webContents.closeDevTools();
      else webContents.openDevTools();
    }
  });
}
