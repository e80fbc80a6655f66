import { app, type BrowserWindow } from 'electron';
import { pageFile } from '../paths';

/** In a development run the page may come from a server that rebuilds it: LUMIVANE_PAGE names its address. */
export function loadPage(window: BrowserWindow): void {
  const server = app.isPackaged ? undefined : process.env.LUMIVANE_PAGE;
  const loaded = server ? window.loadURL(server) : window.loadFile(pageFile());
  loaded.catch((error) => console.error('The page could not be loaded:', error));
}
