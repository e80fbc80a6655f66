import { app, type BrowserWindow } from 'electron';
import { giveUp } from '../giveUp';
import { pageFile } from '../paths';

/** In a development run the page may come from a server that rebuilds it: LUMIVANE_PAGE names its address. */
export function loadPage(window: BrowserWindow): void {
  const server = app.isPackaged ? undefined : process.env.LUMIVANE_PAGE;
  const loaded = server ? window.loadURL(server) : window.loadFile(pageFile());
  loaded.catch((error) => {
    // A page that is reloaded, or closed while it loads, fails here too.
    if (!window.isDestroyed() && !window.isVisible()) giveUp(error);
  });
}
