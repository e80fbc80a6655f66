import path from 'node:path';
import { app, Menu, powerMonitor, powerSaveBlocker } from 'electron';
import { setupAccessTokenHandlers } from './accessToken';
import { setupAppsHandlers } from './apps/handlers';
import { setupAudioHandlers } from './audio';
import { listen, send } from './channels';
import { giveUp } from './giveUp';
import type { HidFacility } from './hid/facility';
import { setupHIDHandlers } from './hid/handlers';
import { setupLightEngineHandlers } from './light/handlers';
import { LogFile } from './log/LogFile';
import { routeConsole } from './log/routeConsole';
import { setupScreenCaptureHandlers } from './screen/handlers';
import { setupSettingsHandlers } from './settings';
import { liveWindow } from './state';
import { applySwitches } from './switches';
import { createTray } from './tray/tray';
import { setupUpdaterHandlers } from './updater';
import { bringForward } from './window/bringForward';
import { createWindow } from './window/createWindow';
import { setupWindowHandlers } from './window/handlers';
import { applyShortcuts } from './window/shortcuts';

/** The life of the host process, from its start to its end. */
export function startHost({ hid }: { hid: HidFacility }): void {
  routeConsole(new LogFile(path.join(app.getPath('logs'), 'main.log')));
  applySwitches();
  if (app.requestSingleInstanceLock()) {
    app.on('second-instance', bringForward);
    app.whenReady().then(() => getReady(hid)).catch(giveUp);
  } else {
    app.quit();
  }
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit();
  });
  app.on('activate', () => {
    const window = liveWindow();
    if (window) window.show();
    else if (app.isReady()) createWindow(hid);
  });
}

/** One task without any waiting: every channel has its handler before the page's first message is read. */
function getReady(hid: HidFacility): void {
  if (process.platform === 'win32') app.setAppUserModelId('com.lumivane.desktop');
  stayAwake();
  // Its shortcuts would close or minimise the window of whoever tries his keys there. A Mac copies and pastes by it.
  if (process.platform !== 'darwin') Menu.setApplicationMenu(null);
  app.on('browser-window-created', (_event, window) => applyShortcuts(window));
  listen('ping', () => console.log('pong'));
  setupHIDHandlers();
  setupAudioHandlers();
  setupWindowHandlers();
  setupSettingsHandlers();
  setupAccessTokenHandlers();
  setupUpdaterHandlers();
  setupAppsHandlers();
  createTray();
  createWindow(hid);
  setupLightEngineHandlers();
  setupScreenCaptureHandlers();
  powerMonitor.on('resume', () => send('power:resume'));
}

/** The system stays awake while the program runs; the display may still turn off. */
function stayAwake(): void {
  const id = powerSaveBlocker.start('prevent-app-suspension');
  app.on('will-quit', () => {
    if (powerSaveBlocker.isStarted(id)) powerSaveBlocker.stop(id);
  });
}
