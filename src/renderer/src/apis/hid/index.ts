export { isHostEnvironment } from '@/lib/environment';
export type { BrowserHidDevice } from './browserHid';
export { createHIDDevice } from './createHIDDevice';
export { deviceManager, getDeviceManager } from './deviceManager';
export { type DeviceItem, type DeviceManagerOptions, HIDDeviceManager } from './HIDDeviceManager';
export { HostHIDAdapter } from './HostHIDAdapter';
export type * from './IHIDDevice';
export { otherInterface } from './sameKeyboard';
export { WebHIDDevice } from './WebHIDDevice';
