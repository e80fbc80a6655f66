import type { DeviceInfo } from '@/apis/hid';
import { translate } from '@/locales';

type Named = Pick<DeviceInfo, 'productName' | 'productId'>;

const nameOf = ({ productName, productId }: Named) => productName || translate('device.unnamed', { id: productId });

/** Of several devices with one name, the second and all later ones carry their number. */
export const getDeviceLabel = (device: Named, ordinal: number) =>
  ordinal > 1 ? `${nameOf(device)} (#${ordinal})` : nameOf(device);

/** For each device, its number among those of the same name. */
export function buildDuplicateOrdinals(devices: readonly Named[]): number[] {
  const counts = new Map<string, number>();
  return devices.map((device) => {
    const ordinal = (counts.get(nameOf(device)) ?? 0) + 1;
    counts.set(nameOf(device), ordinal);
    return ordinal;
  });
}

export const getPreviewDeviceLabel = (info: Named, index: number, all: readonly Named[]) =>
  getDeviceLabel(info, buildDuplicateOrdinals([...all.slice(0, index), info])[index]);
