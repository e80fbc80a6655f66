/*
 * Tells callbacks of HID devices that come and go in the browser, with a plain description in
 * place of the platform's event. Two maps, one for arrivals and one for departures, link each
 * callback to the listener registered for it, and both adding and removing go through them.
 */
import type { Remove } from '@shared/bridge';
import { type BrowserHidDevice, browserHid, type HidConnectionEvent } from './browserHid';
import type { DeviceInfo } from './IHIDDevice';

type Callback = (info: DeviceInfo) => void;
/**
 * The browser knows the wrapping listener, not the callback, and can remove only what it knows.
 */
type Listeners = Map<Callback, (event: HidConnectionEvent) => void>;

const connectCallbackMap: Listeners = new Map();
const disconnectCallbackMap: Listeners = new Map();

/**
 * Copied by name, because the platform's attributes are getters on the prototype, which a spread
 * would miss. `opened` shows the state at this moment.
 */
export const describe = ({ vendorId, productId, productName, opened, collections }: BrowserHidDevice): DeviceInfo => ({
  vendorId,
  productId,
  productName,
  opened,
  collections,
});

function unregister(type: 'connect' | 'disconnect', listeners: Listeners, callback: Callback) {
  const listener = listeners.get(callback);
  if (listener) browserHid()?.removeEventListener(type, listener);
  listeners.delete(callback);
}

function register(type: 'connect' | 'disconnect', listeners: Listeners, callback: Callback): Remove {
  const hid = browserHid();
  // A callback added twice is called once per event, and either of the returned functions ends it.
  if (hid && !listeners.has(callback)) {
    const listener = ({ device }: HidConnectionEvent) => callback(describe(device));
    listeners.set(callback, listener);
    hid.addEventListener(type, listener);
  }
  return () => unregister(type, listeners, callback);
}

export const onDeviceConnect = (callback: Callback) => register('connect', connectCallbackMap, callback);
export const onDeviceDisconnect = (callback: Callback) => register('disconnect', disconnectCallbackMap, callback);
export const removeDeviceConnectListener = (callback: Callback) => unregister('connect', connectCallbackMap, callback);
export const removeDeviceDisconnectListener = (callback: Callback) =>
  unregister('disconnect', disconnectCallbackMap, callback);

export function cleanupAllListeners() {
  // A map allows the current entry to be deleted during the walk over its keys; none is skipped.
  for (const callback of connectCallbackMap.keys()) removeDeviceConnectListener(callback);
  for (const callback of disconnectCallbackMap.keys()) removeDeviceDisconnectListener(callback);
}
