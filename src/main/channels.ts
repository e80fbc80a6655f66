import { ipcMain } from 'electron';
import type { BrowserWindow, IpcMainEvent, IpcMainInvokeEvent } from 'electron';
import type { EventChannel, Events, NoticeChannel, Notices, RequestChannel, Requests } from '@shared/channels';
import { liveWindow } from './state';

type Payload<C extends EventChannel> = Events[C] extends void ? [] : [payload: Events[C]];
export type Send = <C extends EventChannel>(channel: C, ...payload: Payload<C>) => void;

/** These channels reach keyboards and start programs: no other window, frame or page may use them. */
function fromMainPage(event: IpcMainEvent | IpcMainInvokeEvent): boolean {
  const window = liveWindow();
  return !!window && !!event.senderFrame && event.senderFrame === window.webContents.mainFrame;
}

export function handle<C extends RequestChannel>(
  channel: C,
  answer: (...args: Parameters<Requests[C]>) => ReturnType<Requests[C]> | Promise<ReturnType<Requests[C]>>,
): void {
  ipcMain.handle(channel, async (event, ...args) => {
    if (!fromMainPage(event)) throw new Error(`${channel}: refused, not the main window's own page`);
    return answer(...(args as Parameters<Requests[C]>));
  });
}

export function listen<C extends NoticeChannel>(channel: C, act: Notices[C]): void {
  ipcMain.on(channel, (event, ...args) => {
    if (!fromMainPage(event)) return;
    try {
      (act as (...args: unknown[]) => void)(...args);
    } catch (error) {
      // Nobody waits for an answer, and an uncaught error would end the host.
      console.error(`${channel} failed:`, error);
    }
  });
}

/** Tells the main window; without one the event is dropped. */
export const send: Send = (channel, ...payload) => {
  liveWindow()?.webContents.send(channel, ...payload);
};

/** Tells one window for as long as it lives, whichever is the main one by then. */
export const sendTo = (window: BrowserWindow): Send => (channel, ...payload) => {
  if (!window.isDestroyed()) window.webContents.send(channel, ...payload);
};
