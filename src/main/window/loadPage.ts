import { app, type BrowserWindow } from 'electron';
import { giveUp } from '../giveUp';
import { bridgeScript, pageFile } from '../paths';

/** What every window of ours gives its page: the bridge, and nothing else of the host. */
export const pagePreferences = () => ({
  preload: bridgeScript(),
  sandbox: false,
  contextIsolation: true,
  nodeIntegration: false,
});

/** In a development run the page may come from a server that rebuilds it: LUMIVANE_PAGE names its address. */
export function openPage(window: BrowserWindow, route?: string): Promise<void> {
  const server = app.isPackaged ? undefined : process.env.LUMIVANE_PAGE;
  if (server) return window.loadURL(route ? `${server}#${route}` : server);
  return route ? window.loadFile(pageFile(), { hash: route }) : window.loadFile(pageFile());
}

export function loadPage(window: BrowserWindow): void {
  openPage(window).catch((error) => {
    // A page that is reloaded, or closed while it loads, fails here too.
    if (!window.isDestroyed() && !window.isVisible()) giveUp(error);
  });
}
