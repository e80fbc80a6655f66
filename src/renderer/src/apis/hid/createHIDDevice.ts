import { isHostEnvironment } from '@/lib/environment';
import { HostHIDAdapter } from './HostHIDAdapter';
import type { HIDDeviceOptions, IHIDDevice } from './IHIDDevice';
import { WebHIDDevice } from './WebHIDDevice';

export function createHIDDevice(options: HIDDeviceOptions = {}): IHIDDevice {
  const Transport = isHostEnvironment() ? HostHIDAdapter : WebHIDDevice;
  console.info(`[createHIDDevice] ${Transport === HostHIDAdapter ? 'host' : 'browser'} transport`);
  return new Transport(options);
}
