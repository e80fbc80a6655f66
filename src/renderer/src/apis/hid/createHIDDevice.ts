/*
 * Constructs a device object for the transport in use and logs which one that is; connecting is
 * left to the caller.
 */
import { HostHIDAdapter } from './HostHIDAdapter';
import type { HIDDeviceOptions, IHIDDevice } from './IHIDDevice';
import { transport } from './transport';

export function createHIDDevice(options: HIDDeviceOptions = {}): IHIDDevice {
  const Transport = transport();
  console.info(`[createHIDDevice] ${Transport === HostHIDAdapter ? 'host' : 'browser'} transport`);
  return new Transport(options);
}
