import { app, type BrowserWindow } from 'electron';

const ZOOM_STEP = 0.5;

/** A level that the page takes with Ctrl; 0 is its own size. */
const zooms: Readonly<Record<string, ((level: number) => number) | undefined>> = {
  '+': (level) => level + ZOOM_STEP,
  '=': (level) => level + ZOOM_STEP,
  '-': (level) => level - ZOOM_STEP,
  '0': () => 0,
};

/**
 * In a development run F12 opens and closes the developer tools; a packaged page cannot be reloaded by a key. Where no
 * menu does it, Ctrl with +, - and 0 enlarges the page.
 */
export function applyShortcuts({ webContents }: BrowserWindow): void {
  webContents.on('before-input-event', (event, input) => {
    if (input.type !== 'keyDown') return;
    const zoom = input.control && !input.alt ? zooms[input.key] : undefined;
    if (zoom) webContents.setZoomLevel(zoom(webContents.getZoomLevel()));
    if (app.isPackaged) {
      if ((input.control || input.meta) && input.code === 'KeyR') event.preventDefault();
    } else if (input.code === 'F12') {
      if (webContents.isDevToolsOpened()) webContents.closeDevTools();
      else webContents.openDevTools();
    }
  });
}
