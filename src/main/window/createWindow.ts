import { BrowserWindow, screen } from 'electron';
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
  // A laptop may have less room than the window likes: with its edge outside the screen, its buttons would be too.
  const { width, height } = screen.getPrimaryDisplay().workAreaSize;
  const rooms = screen.getAllDisplays().map(({ workAreaSize }) => workAreaSize);
  const window = new BrowserWindow({
    width: Math.min(1540, width),
    height: Math.min(960, height),
    minWidth: Math.min(1540, ...rooms.map((room) => room.width)),
    minHeight: Math.min(900, ...rooms.map((room) => room.height)),
    show: false,
    frame: false,
    autoHideMenuBar: true,
    icon: appIcon(),
    webPreferences: { ...pagePreferences(), backgroundThrottling: false },
  });
  state.mainWindow = window;
  showWhenReady(window);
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
  /** A page that is gone can end nothing any more, and the next one knows nothing of it. */
  const endItsWork = () => {
    state.lightEngine?.release();
    state.screenCapture?.stop();
  };
  window.webContents.on('did-navigate', () => {
    endItsWork();
    void service.closeAll();
  });
  const stopWatching = watchOcclusion(window, send);
  window.once('closed', () => {
    endItsWork();
    service.dispose().catch((error) => console.error('Error closing HID devices:', error));
    if (state.hidService === service) state.hidService = null;
    recognition.dispose();
    if (state.gameRecognitionService === recognition) state.gameRecognitionService = null;
    stopWatching();
  });
  return window;
}

function showWhenReady(window: BrowserWindow): void {
  window.once('ready-to-show', () => window.show());
  // On Wayland a hidden window may never be painted, and so never be ready.
  if (process.platform === 'linux')
    window.webContents.once('did-finish-load', () => window.isVisible() || window.show());
}

function forwardEvents(window: BrowserWindow): void {
  window.on('maximize', () => send('window-maximized'));
  window.on('unmaximize', () => send('window-unmaximized'));
  window.on('minimize', () => send('window-minimized'));
  window.on('restore', () => send('window-restored'));
  // In the tray it is hidden, not minimised.
  window.on('hide', () => send('window-minimized'));
  window.on('show', () => send('window-restored'));
}
