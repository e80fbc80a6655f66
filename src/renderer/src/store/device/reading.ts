import type { IHIDDevice } from '@/apis/hid';
import { getActiveDevice, resolveDevice } from '@/store/activeDevice';
import { withActiveDeviceBatch } from '@/store/deviceBatch';
import { activeConnection } from '@/store/edits';
import type { Area } from '@shared/keyboard';

/** Reads an area of the active keyboard; its store takes the bytes as they come. */
export const readArea = (area: Area) => withActiveDeviceBatch(() => activeConnection().read(area));

/** Reads what is no area. An answer that comes after a change of keyboard is not shown. */
export const readActive = <T>(read: (device: IHIDDevice) => Promise<T>, show: (found: T) => void): Promise<T> =>
  withActiveDeviceBatch(async () => {
    const device = resolveDevice();
    const found = await read(device);
    if (device === getActiveDevice()) show(found);
    return found;
  });
