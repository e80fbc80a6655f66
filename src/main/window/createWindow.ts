import { BrowserWindow } from 'electron';
import { send } from '../channels';
import type { HidFacility } from '../hid/facility';
import { HIDService } from '../hid/HIDService';
import { appIcon } from '../paths';
import { GameRecognitionService } from '../recognition/GameRecognitionService';
import { state } from '../state';
import { loadPage, pagePreferences } from './loadPage';
import { keepToPage } from './navigation';
import { watchOcclusion } from './occlusion';
import { waitForPage } from './patience';
import { limitRequests, permitCapture, permitHid } from './permissions';
import { reviveDeadPage } from './revival';

export function createWindow(hid: HidFacility): BrowserWindow {
  const window = new BrowserWindow({
    width: 1540,
    height: 960,
    minWidth: 1540,
    minHeight: 900,
    show: false,
    frame: false,
    autoHideMenuBar: true,
    icon: appIcon(),
    webPreferences: { ...pagePreferences(), backgroundThrottling: false },
  });
  state.mainWindow = window;
  window.once('ready-to-show', () => window.show());
  forwardEvents(window);
  keepToPage(window.webContents);
  waitForPage(window);
  reviveDeadPage(window.webContents);
  limitRequests(window.webContents.session);
  permitHid(window);
  permitCapture(window.webContents.session);
  loadPage(window);

  const service = new HIDService(hid, send);
  state.hidService = service;
  const recognition = new GameRecognitionService(window);
  state.gameRecognitionService = recognition;
  // A page that was loaded again knows nothing of what the one before it had opened.
  window.webContents.on('did-navigate', () => {
    state.lightEngine?.release();
    void service.closeAll();
  });
  const stopWatching = watchOcclusion(window, send);
  window.once('closed', () => {
    state.lightEngine?.release();
    service.dispose().catch((error) => console.error('Error closing HID devices:', error));
    if (state.hidService === service) state.hidService = null;
    recognition.dispose();
    if (state.gameRecognitionService === recognition) state.gameRecognitionService = null;
    stopWatching();
  });
  return window;
}

function forwardEvents(window: BrowserWindow): void {
  window.on('maximize', () => send('window-maximized'));
  window.on('unmaximize', () => send('window-unmaximized'));
  window.on('minimize', () => send('window-minimized'));
  window.on('restore', () => send('window-restored'));
}
