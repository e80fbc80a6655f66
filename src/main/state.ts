import type { BrowserWindow, Tray } from 'electron';
import type { HIDService } from './hid/HIDService';
import type { LightEngine } from './light/LightEngine';
import type { GameRecognitionService } from './recognition/GameRecognitionService';
import type { MainScreenCapture } from './screen/MainScreenCapture';
import type { TrayLanguage } from './tray/labels';

/** What the one host process holds from its start to its end. */
interface HostState {
  mainWindow: BrowserWindow | null;
  /** Ends a closing that waits for the page, unless the whole program ends. Tells whether there was one. */
  stopClosing: () => boolean;
  /** Whether the program shall start again once its window has closed. */
  restarts: boolean;
  tray: Tray | null;
  /** This and the next are bound to the main window: gone as soon as it has closed. */
  hidService: HIDService | null;
  gameRecognitionService: GameRecognitionService | null;
  lightEngine: LightEngine | null;
  screenCapture: MainScreenCapture | null;
  trayLanguage: TrayLanguage;
}

export const state: HostState = {
  mainWindow: null,
  stopClosing: () => false,
  restarts: false,
  tray: null,
  hidService: null,
  gameRecognitionService: null,
  lightEngine: null,
  screenCapture: null,
  trayLanguage: 'en-US',
};

/** The main window; a destroyed one counts as none. */
export function liveWindow(): BrowserWindow | null {
  return state.mainWindow && !state.mainWindow.isDestroyed() ? state.mainWindow : null;
}
