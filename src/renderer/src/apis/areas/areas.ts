/*
 * Reads and writes a keyboard's areas with the commands that the `areas` table holds for them; the
 * light matrix has a reader of its own.
 */
import type { IHIDDevice } from '@/apis/hid';
import { type Area, areas, type DeviceInfoData, type WritableArea } from '@shared/keyboard';
import { readLightMatrix } from './lightMatrix';
import { type AreaRead, type AreaWrite, readChunks, writeChunks, type WriteOptions } from './transfer';

/** Reads an area whole; `info` gives its size. */
export async function readArea(area: Area, device: IHIDDevice, info: DeviceInfoData): Promise<AreaRead> {
  // The size follows from `info`, so the description of another keyboard would give a wrong
  // length.
  const { read, size } = areas[area];
  return area === 'lightRectData' ? readLightMatrix(device, size(info)) : readChunks(device, read, size(info));
}

export const writeArea = async (
  area: WritableArea,
  data: readonly number[],
  device: IHIDDevice,
  options?: WriteOptions,
): Promise<AreaWrite> =>
  writeChunks(device, areas[area].write, data, area === 'currentFnKeyRect' ? 'Fn ' : '', options);
