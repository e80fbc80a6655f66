/*
 * Starts the host with Electron, the log, the window and the tray mocked, and checks two starts
 * that must not end in a window: a second instance, and one in which a step throws. All tests
 * share one app object, refilled before each of them.
 */
import { EventEmitter } from 'node:events';
import os from 'node:os';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startHost } from './host';

/**
 * The mock factories are lifted above the imports, so what they refer to has to be hoisted with
 * them.
 */
const { app, dialog, createWindow, createTray } = vi.hoisted(() => ({
  app: {} as Record<string, ReturnType<typeof vi.fn>> & EventEmitter,
  dialog: { showErrorBox: vi.fn() },
  createWindow: vi.fn(),
  createTray: vi.fn(),
}));
vi.mock('electron', () => ({
  app,
  dialog,
  ipcMain: { handle: vi.fn(), on: vi.fn() },
  Menu: { setApplicationMenu: vi.fn() },
  powerMonitor: { on: vi.fn() },
  powerSaveBlocker: { start: vi.fn() },
}));
vi.mock('./log/routeConsole', () => ({ routeConsole: vi.fn() }));
vi.mock('./window/createWindow', () => ({ createWindow }));
vi.mock('./tray/tray', () => ({ createTray }));

beforeEach(() => {
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The mocked module holds this very object, so it is refilled, not replaced. The fresh emitter's
  // own fields also drop the listeners of the test before.
  Object.assign(app, new EventEmitter(), EventEmitter.prototype, {
    commandLine: { appendSwitch: vi.fn() },
    getPath: () => os.tmpdir(),
    requestSingleInstanceLock: vi.fn(() => true),
    whenReady: async () => {},
    quit: vi.fn(),
    exit: vi.fn(),
  });
});
afterEach(() => {
  vi.restoreAllMocks();
});

/**
 * A timer fires only after the pending promise callbacks, so the ready step and its catch have run
 * by then.
 */
const settle = () =>
  new Promise((resolve) => {
    setTimeout(resolve);
  });

test('a second start quits without a window or a tray', async () => {
  app.requestSingleInstanceLock.mockReturnValue(false);
  startHost({ hid: {} as never });
  await settle();
  expect(app.quit).toHaveBeenCalled();
  expect(createTray).not.toHaveBeenCalled();
  expect(createWindow).not.toHaveBeenCalled();
});

test('a step that fails is shown and ends the process, so that no invisible one keeps the lock', async () => {
  // The tray is made just before the window, so a throw here must leave the window unmade.
  createTray.mockImplementation(() => {
    throw new Error('no icon');
  });
  startHost({ hid: {} as never });
  await settle();
  expect(dialog.showErrorBox).toHaveBeenCalledWith(expect.any(String), 'no icon');
  expect(app.exit).toHaveBeenCalledWith(1);
  expect(createWindow).not.toHaveBeenCalled();
});
