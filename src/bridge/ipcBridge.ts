/*
 * Lets the page use channels by name, as far as two lists permit it. `allow` comes before anything
 * is passed to `ask` or `hear`. Subscriptions are kept in a set, because `off` is given a channel
 * and a listener, while `hear` can only be undone by the function that it returned.
 */
import type { IpcBridge } from '@shared/bridge';
import { OPEN_EVENTS, OPEN_REQUESTS } from '@shared/channels';
import { ask, hear } from './channels';

interface Subscription {
  channel: string;
  listener: unknown;
  remove(): void;
}

const subscriptions = new Set<Subscription>();

function allow(channel: string, allowed: readonly string[]): void {
  if (!allowed.includes(channel)) throw new Error(`${channel} cannot be reached by name`);
}

/** The page may load outside scripts: by name they reach only the channels that no named object offers. */
export const ipcBridge: IpcBridge = {
  ipcRenderer: {
    // Being `async`, this answers a forbidden name with a rejected promise, whereas `on` throws at
    // once.
    async invoke(channel, ...args) {
      allow(channel, OPEN_REQUESTS);
      return ask(channel)(...args);
    },
    on(channel, listener) {
      allow(channel, OPEN_EVENTS);
      const stop = hear(channel)((payload) => listener(null, payload));
      const subscription = {
        channel,
        listener,
        remove: () => {
          stop();
          subscriptions.delete(subscription);
        },
      };
      subscriptions.add(subscription);
      return subscription.remove;
    },
    off(channel, listener) {
      // Ends the oldest matching subscription only, and does nothing when there is none.
      [...subscriptions].find((entry) => entry.channel === channel && entry.listener === listener)?.remove();
    },
  },
};
