/*
 * Keeps one device manager for the whole page. It is made while the module loads, with a filter
 * for each configured keyboard, so options passed by importers come too late to count.
 */
import { deviceConfigList } from '@/data/deviceConfig/device-config';
import { type DeviceManagerOptions, HIDDeviceManager } from './HIDDeviceManager';

let instance: HIDDeviceManager | undefined;

/** The options count on the first call only. */
export const getDeviceManager = (options?: DeviceManagerOptions) => (instance ??= new HIDDeviceManager(options));

export const deviceManager = getDeviceManager({
  defaultDeviceConfig: {
    filters: deviceConfigList.map(({ identity: { vendorId, productId, usagePage, usage } }) => ({
      vendorId,
      productId,
      usagePage,
      usage,
    })),
  },
});
