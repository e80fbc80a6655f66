/*
 * Narrows the devices the user has authorized to those that match a configured vendor, product and
 * usage.
 */
import { type DeviceInfo, isHostEnvironment, transport } from '@/apis/hid';
import { deviceConfigList } from '@/data/deviceConfig';

interface Usage {
  usagePage?: number;
  usage?: number;
}

/** The interfaces through which a known keyboard or receiver takes commands. */
export function filterByConfig<Device extends DeviceInfo>(devices: readonly Device[]): Device[] {
  // In the host environment a device carries its own usage; elsewhere its collections do, and one
  // without collections is left out.
  const usages = (device: DeviceInfo): readonly Usage[] => (isHostEnvironment() ? [device] : device.collections ?? []);
  return devices.filter((device) =>
    deviceConfigList.some(({ identity }) =>
      identity.vendorId === device.vendorId && identity.productId === device.productId
      && usages(device).some(({ usagePage, usage }) => usagePage === identity.usagePage && usage === identity.usage)
    )
  );
}

export async function readAuthorizedDevices(): Promise<DeviceInfo[]> {
  return filterByConfig(await transport().getAuthorizedDevices());
}
