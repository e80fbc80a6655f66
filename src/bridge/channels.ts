/*
 * Turns the name of a channel into a function for the page: `ask` returns a promise of the answer,
 * `tell` sends without one and `hear` subscribes. The channel is given first and alone, so the
 * types of arguments, answer and payload follow from it.
 */
import { ipcRenderer } from 'electron';
import type { EventChannel, Events, NoticeChannel, Notices, RequestChannel, Requests } from '@shared/channels';

type Answer<C extends RequestChannel> = Promise<ReturnType<Requests[C]>>;

export const ask = <C extends RequestChannel>(channel: C) => (...args: Parameters<Requests[C]>): Answer<C> =>
  ipcRenderer.invoke(channel, ...args);

export const tell = <C extends NoticeChannel>(channel: C) =>
  ((...args: unknown[]) => ipcRenderer.send(channel, ...args)) as Notices[C];

/** The callback gets the payload alone. Returns what removes exactly this subscription. */
export const hear = <C extends EventChannel>(channel: C) => (callback: (payload: Events[C]) => void): () => void => {
  // Made anew for each subscription: a callback that subscribed twice has two listeners, and
  // removing one leaves the other.
  const listener = (_event: unknown, payload: Events[C]) => callback(payload);
  ipcRenderer.on(channel, listener);
  return () => {
    ipcRenderer.removeListener(channel, listener);
  };
};
