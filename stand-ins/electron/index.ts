/** The part of Electron's main-process API that the host uses, on Node.js and a Chromium window. */
export { app } from './app';
export { BrowserWindow } from './browserWindow';
export { dialog } from './dialog';
export { ipcMain } from './ipcMain';
export { nativeImage } from './nativeImage';
export { safeStorage } from './safeStorage';
export { shell } from './shell';
export { desktopCapturer, powerMonitor, powerSaveBlocker, screen } from './system';
export { Menu, Tray } from './tray';
export type { Session } from './session';
export type { WebContents } from './webContents';
export type IpcMainEvent = Electron.IpcMainEvent;
export type IpcMainInvokeEvent = Electron.IpcMainInvokeEvent;
export type SourcesOptions = Electron.SourcesOptions;
