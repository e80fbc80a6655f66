/*
 * Loads the bridge with a replaced `window`, `process` and Electron, and checks what reaches the
 * page and what it may do with it. For an isolated page the objects land in `published`, otherwise
 * they are assigned to `page`. Both live as long as the test file, so what one test leaves there
 * is seen by the next. Messages from the host are played by emitting on `ipcRenderer`.
 */
import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { BridgeObjects } from '@shared/bridge';

const { ipcRenderer, published } = vi.hoisted(() => ({
  ipcRenderer: {} as EventEmitter & { invoke: ReturnType<typeof vi.fn> },
  published: new Map<string, unknown>(),
}));
vi.mock('electron', () => ({
  ipcRenderer,
  contextBridge: { exposeInMainWorld: (name: string, object: unknown) => published.set(name, object) },
}));

const page: BridgeObjects = {};

async function load(isolated: boolean, session = 'x11'): Promise<void> {
  vi.stubGlobal('window', page);
  vi.stubGlobal('process', { env: { XDG_SESSION_TYPE: session }, contextIsolated: isolated });
  // The bridge publishes while it is being loaded: without the reset a second import would return
  // the finished module and publish nothing.
  vi.resetModules();
  await import('.');
}

beforeEach(() => {
  // `Object.assign` copies own properties only, so the prototype with the emitter's methods is a
  // source of its own. The object itself stays the same, because the mock holds it; the listeners
  // of the test before are dropped.
  Object.assign(ipcRenderer, new EventEmitter(), EventEmitter.prototype, { invoke: vi.fn(async () => 'answer') });
});
afterEach(() => vi.unstubAllGlobals());

test('only an isolated page gets the light engine', async () => {
  await load(true);
  const names = [...published.keys()];
  expect(names).toEqual([
    'ipcBridge',
    'api',
    'hidBridge',
    'updater',
    'windowBridge',
    'settingsBridge',
    'accessTokenBridge',
    'screenCapture',
    'lightEngine',
    'appsBridge',
  ]);
  await load(false);
  expect(Object.keys(page)).toEqual(names.filter((name) => name !== 'lightEngine'));
});

test('where each picture of the screen would ask the user, the page captures it itself', async () => {
  // The first test has left `screenCapture` in the map.
  published.clear();
  await load(true, 'wayland');
  expect([...published.keys()]).toContain('lightEngine');
  expect([...published.keys()]).not.toContain('screenCapture');
});

test('a subscription hears the payload alone and ends by itself', async () => {
  await load(false);
  const heard: string[] = [];
  const event = { path: 'a', data: [1] };
  const removers = ['x', 'y'].map((name) => page.hidBridge!.onData((data) => heard.push(name + JSON.stringify(data))));
  ipcRenderer.emit('hid:data', {}, event);
  // Only x is removed, so the first event is heard by x and y and the second by y alone.
  removers[0]();
  ipcRenderer.emit('hid:data', {}, event);
  expect(heard).toEqual(['x', 'y', 'y'].map((name) => name + JSON.stringify(event)));
});

test('by name the page reaches only what no object offers', async () => {
  await load(false);
  const { invoke, on } = page.ipcBridge!.ipcRenderer;
  expect(await invoke('rtaudio:stop')).toBe('answer');
  await expect(invoke('apps:launch-path' as 'rtaudio:stop')).rejects.toThrow('cannot be reached');
  expect(() => on('hid:data' as never, () => {})).toThrow('cannot be reached');
  // The refused name was stopped before it got to Electron.
  expect(ipcRenderer.invoke.mock.calls).toEqual([['rtaudio:stop']]);
});
