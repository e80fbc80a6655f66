/*
 * Tells callbacks of devices that come and go at the host. Two sets hold the callbacks, and one
 * subscription at the bridge serves both: it starts when a callback is registered and ends when
 * the last one of either set is gone.
 */
import type { HidDeviceChangedEvent } from '@shared/channels';
import type { Remove } from '@shared/bridge';
import { requireHidBridge } from './hostBridge';
import type { DeviceInfo } from './IHIDDevice';

type Callback = (info: DeviceInfo) => void;

const connectCallbacks = new Set<Callback>();
const disconnectCallbacks = new Set<Callback>();
let deviceChangeCleanup: Remove | undefined;

function tellCallbacks({ type, vendorId, productId }: HidDeviceChangedEvent) {
  // Whatever is not an "attach" counts as a departure.
  const callbacks = type === 'attach' ? connectCallbacks : disconnectCallbacks;
  // The copy lets a callback remove itself or add another during the round. A device is told of as
  // not opened, whatever came before.
  for (const callback of [...callbacks]) callback({ vendorId, productId, opened: false });
}

/** All callbacks share one subscription. */
export function initDeviceChangeMonitoring() {
  // A call while the subscription exists changes nothing, so events are not told twice.
  deviceChangeCleanup ??= requireHidBridge().onDeviceChanged(tellCallbacks);
}

export function checkAndStopMonitoring() {
  // One callback in either set is enough to keep the subscription.
  if (connectCallbacks.size || disconnectCallbacks.size) return;
  deviceChangeCleanup?.();
  deviceChangeCleanup = undefined;
}

function register(callbacks: Set<Callback>, callback: Callback): Remove {
  // Comes first: where the bridge is out of reach this throws, and no callback stays behind in the
  // set.
  initDeviceChangeMonitoring();
  callbacks.add(callback);
  return () => unregister(callbacks, callback);
}

function unregister(callbacks: Set<Callback>, callback: Callback) {
  callbacks.delete(callback);
  checkAndStopMonitoring();
}

/** Hears of every USB device, not only of keyboards. */
export const onDeviceConnect = (callback: Callback) => register(connectCallbacks, callback);
export const onDeviceDisconnect = (callback: Callback) => register(disconnectCallbacks, callback);
export const removeDeviceConnectListener = (callback: Callback) => unregister(connectCallbacks, callback);
export const removeDeviceDisconnectListener = (callback: Callback) => unregister(disconnectCallbacks, callback);

export function cleanupAllListeners() {
  connectCallbacks.clear();
  disconnectCallbacks.clear();
  checkAndStopMonitoring();
}
