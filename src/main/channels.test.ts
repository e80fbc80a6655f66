import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { handle, listen, send } from './channels';
import { state } from './state';

type Handler = (event: { senderFrame: unknown }, ...args: unknown[]) => unknown;

const { handlers } = vi.hoisted(() => ({ handlers: new Map<string, Handler>() }));
vi.mock('electron', () => {
  const register = (channel: string, handler: Handler) => handlers.set(channel, handler);
  return { ipcMain: { handle: register, on: register } };
});

const mainFrame = {};
const webContents = { mainFrame, send: vi.fn() };
let destroyed = false;

beforeEach(() => {
  destroyed = false;
  webContents.send.mockReset();
  state.mainWindow = { webContents, isDestroyed: () => destroyed } as never;
});

test('only the top frame of the main window is answered', async () => {
  const heard = vi.fn();
  handle('apps:launch-path', async (path) => ({ success: path === '/game' }));
  listen('window-close', heard);
  const ask = async (senderFrame: unknown) => handlers.get('apps:launch-path')!({ senderFrame }, '/game');
  const tell = (senderFrame: unknown) => handlers.get('window-close')!({ senderFrame });

  expect(await ask(mainFrame)).toEqual({ success: true });
  tell(mainFrame);
  for (const stranger of [{}, null, undefined]) {
    await expect(ask(stranger)).rejects.toThrow('refused');
    tell(stranger);
  }
  destroyed = true;
  await expect(ask(mainFrame)).rejects.toThrow('refused');
  tell(mainFrame);
  expect(heard).toHaveBeenCalledTimes(1);
});

test('an event for a window that is gone is dropped', () => {
  send('power:resume');
  destroyed = true;
  send('power:resume');
  state.mainWindow = null;
  send('power:resume');
  expect(webContents.send.mock.calls).toEqual([['power:resume']]);
});

test('every request and notice of the page has somebody in the host', () => {
  const read = (file: string) => readFileSync(path.join(import.meta.dirname, file), 'utf8');
  const [, contract] = /export interface Requests \{([^]*)export interface Events/.exec(read('../shared/channels.ts'))!;
  const channels = [...contract.matchAll(/^ {2}'?([\w:-]+)'?: \(/gm)].map(([, name]) => name);
  const host = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' })
    .filter((file) => /(?<!\.test)\.ts$/.test(file)).map(read).join('\n');
  expect(channels).toContain('ping');
  expect(channels.filter((name) => !new RegExp(`(handle|listen)\\('${name}'`).test(host))).toEqual([]);
});
