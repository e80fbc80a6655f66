import { EventEmitter } from 'node:events';
import type { WebSocket } from 'ws';
import { preventable } from './events';
import { ipcMain } from './ipcMain';
import { Session } from './session';
import { type Message, type PageEvent, pack, unpack } from './wire';

type Offered = 'id' | 'send' | 'getURL' | 'isDestroyed' | 'setWindowOpenHandler' | 'openDevTools' | 'closeDevTools'
  | 'isDevToolsOpened' | 'mainFrame' | 'reload' | 'getZoomLevel' | 'setZoomLevel';
type OpenHandler = Parameters<Electron.WebContents['setWindowOpenHandler']>[0];

/** The page that took over tells the older one by this code. */
const REPLACED = 4001;
/** A page that hangs can't refuse. */
const ANSWER_WITHIN = 5000;
/** Nor does it read: beyond this many bytes it misses events, as a page does that still loads. */
const MOST_UNREAD = 32 * 2 ** 20;

/**
 * The page of one window, reached through the socket that it opened. Emits "leave" for an address that replaces the
 * page, "reload", "stayed" when it has kept a person from closing it, "bar-pulled" and "bar-double-clicked" for its
 * window.
 */
export class WebContents extends EventEmitter implements Pick<Electron.WebContents, Offered> {
  readonly session = new Session();
  readonly mainFrame = { url: '' } as Electron.WebFrameMain;
  private socket: WebSocket | null = null;
  private openHandler: OpenHandler = () => ({ action: 'deny' });
  private devTools = false;
  private destroyed = false;

  constructor(readonly id: number) {
    super();
  }

  connect(socket: WebSocket, url: string): void {
    this.socket?.close(REPLACED);
    this.socket = socket;
    Object.assign(this.mainFrame, { url });
    this.emit('did-navigate');
    socket.on('error', () => {});
    socket.on('close', () => {
      if (this.socket === socket) this.socket = null;
    });
    socket.on('message', (data: Buffer, isBinary: boolean) => {
      const frame = isBinary ? new Uint8Array(data.buffer, data.byteOffset, data.byteLength) : data.toString();
      try {
        this.receive(socket, unpack(frame));
      } catch (error) {
        console.error('A message of the page makes no sense:', error);
      }
    });
  }

  /** Lost when no page listens, as in a window that still loads. */
  send(channel: string, ...args: unknown[]): void {
    if (this.destroyed) throw new TypeError('Object has been destroyed');
    if (this.socket && this.socket.bufferedAmount < MOST_UNREAD) reply(this.socket, { kind: 'send', channel, args });
  }

  /** Whether the page lets its window close, or the host does not mind its refusal. */
  async mayUnload(): Promise<boolean> {
    const { socket } = this;
    if (!socket) return true;
    let giveUp = () => {};
    const refused = await new Promise<boolean>((resolve) => {
      giveUp = () => resolve(false);
      this.once('unload', resolve);
      socket.once('close', giveUp);
      setTimeout(giveUp, ANSWER_WITHIN);
      this.send('unload');
    });
    socket.off('close', giveUp);
    const event = preventable();
    if (refused) this.emit('will-prevent-unload', event);
    return !refused || event.defaultPrevented;
  }

  reload(): void {
    this.emit('reload');
  }

  getURL(): string {
    return this.mainFrame.url;
  }

  isDestroyed(): boolean {
    return this.destroyed;
  }

  destroy(): void {
    this.destroyed = true;
    this.socket?.close();
  }

  setWindowOpenHandler(handler: OpenHandler): void {
    this.openHandler = handler;
  }

  /** Chromium has its own; this only keeps whether they were asked for. */
  openDevTools(): void {
    this.devTools = true;
  }

  closeDevTools(): void {
    this.devTools = false;
  }

  isDevToolsOpened(): boolean {
    return this.devTools;
  }

  /** Chromium enlarges the page by itself. */
  getZoomLevel(): number {
    return 0;
  }

  setZoomLevel(_level: number): void {}

  private receive(socket: WebSocket, message: Message): void {
    const event = { sender: this, senderFrame: this.mainFrame } as unknown as Electron.IpcMainInvokeEvent;
    switch (message.kind) {
      case 'invoke': {
        const { id, channel, args } = message;
        ipcMain.answer(event, channel, args).then((value) => reply(socket, { kind: 'answer', id, value })).catch(
          (error) => {
            reply(socket, { kind: 'failure', id, text: `Error invoking remote method '${channel}': ${error}` });
          },
        );
        return;
      }
      case 'send':
        ipcMain.emit(message.channel, event, ...message.args);
        return;
      case 'page':
        this.notice(message.event);
    }
  }

  private notice(event: PageEvent): void {
    if (event.name === 'open') this.openHandler({ url: event.url } as Electron.HandlerDetails);
    else if (event.name === 'unload') this.emit('unload', event.refused);
    else if (event.name === 'key') this.emit('before-input-event', preventable(), event.input);
    else if (event.name === 'navigate') {
      const navigation = preventable({ url: event.url });
      this.emit('will-navigate', navigation, event.url);
      if (!navigation.defaultPrevented) this.emit('leave', event.url);
    } else this.emit(event.name === 'shown' ? 'did-finish-load' : event.name);
  }
}

function reply(socket: WebSocket, message: Message): void {
  socket.send(pack(message));
}
