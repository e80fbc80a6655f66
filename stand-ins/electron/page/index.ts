/*
 * Gives the bridge script its Electron objects on top of the shared connection. Calls and
 * listeners pass straight through to it, while an exposed API becomes a property of the window.
 * Loading the module also sets up desktop capture and the watch on the window.
 */
import { connection } from './connection';
import { offerDesktopMedia } from './desktopMedia';
import { watchWindow } from './window';

/** The part of Electron's page-side API that the bridge script uses. */

type Listener = Parameters<Electron.IpcRenderer['on']>[1];
type Inner = Parameters<typeof connection.on>[1];

type Invoke = Electron.IpcRenderer['invoke'];

export const ipcRenderer = {
  invoke: ((channel, ...args) => connection.invoke(channel, args)) as Invoke,
  send: (channel: string, ...args: unknown[]) => connection.send(channel, args),
  on(channel: string, listener: Listener) {
    // The same function is handed on without a wrapper, so that off can find it again.
    connection.on(channel, listener as unknown as Inner);
    return this;
  },
  off(channel: string, listener: Listener) {
    connection.off(channel, listener as unknown as Inner);
    return this;
  },
  removeListener(channel: string, listener: Listener) {
    return this.off(channel, listener);
  },
};

export const contextBridge: Pick<Electron.ContextBridge, 'exposeInMainWorld'> = {
  exposeInMainWorld(name, api) {
    if (name in window)
      throw new Error(`Cannot bind an API on top of an existing property on the window object: ${name}`);
    // Without writable or configurable, the property can be neither replaced nor deleted.
    Object.defineProperty(window, name, { value: freeze(api), enumerable: true });
  },
};

function freeze(value: unknown): unknown {
  // Nested objects and arrays are frozen too; functions stay as they are.
  if (typeof value === 'object' && value) Object.values(Object.freeze(value)).forEach(freeze);
  return value;
}

offerDesktopMedia();
watchWindow();
