import { app, Menu, nativeImage, Tray } from 'electron';
import { appIcon } from '../paths';
import { liveWindow, state } from '../state';
import { bringForward } from '../window/bringForward';
import { getTrayLabels, resolveTrayLanguage } from './labels';

export function createTray(): void {
  const tray = new Tray(nativeImage.createFromPath(appIcon()).resize({ width: 16, height: 16 }));
  state.tray = tray;
  applyTrayMenu();
  tray.on('double-click', bringForward);
  if (process.platform === 'win32') tray.on('click', toggleWindow);
}

export function setTrayLanguage(language: unknown): void {
  state.trayLanguage = resolveTrayLanguage(language);
  applyTrayMenu();
}

export function applyTrayMenu(): void {
  const labels = getTrayLabels(state.trayLanguage);
  state.tray?.setToolTip(labels.tooltip);
  state.tray?.setContextMenu(Menu.buildFromTemplate([
    { label: labels.showWindow, click: bringForward },
    { label: labels.hideWindow, click: () => liveWindow()?.hide() },
    { type: 'separator' },
    { label: labels.restartApp, click: restart },
    { type: 'separator' },
    { label: labels.quit, click: quit },
  ]));
}

function toggleWindow(): void {
  const window = liveWindow();
  if (window?.isVisible()) window.hide();
  else bringForward();
}

function restart(): void {
  state.restarts = true;
  end();
}

function quit(): void {
  state.restarts = false;
  end();
}

/** The page may have to ask first. */
function end(): void {
  const window = liveWindow();
  if (!window) return leave();
  window.once('closed', leave);
  window.close();
}

function leave(): void {
  if (state.restarts) app.relaunch();
  state.restarts = false;
  app.quit();
}
