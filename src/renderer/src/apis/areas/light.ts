/*
 * Moves the light areas between the program and a keyboard, sized by device type and stored device
 * info. `getLightRect` has a loop of its own: it cuts the area into ranges, repeats an exchange
 * that throws, and leaves zeros where the keyboard refuses. The other functions pass their size or
 * data on to `readChunks` and `writeChunks`, which cut it themselves.
 */
import type { IHIDDevice } from '@/apis/hid';
import { resolveDevice } from '@/store/activeDevice/activeDevice';
import { useDeviceInfoStore } from '@/store/activeDevice/deviceInfo';
import type { Priority } from '@shared/channels';
import { GamingKeyboard2, splitHighLowBytes } from '@shared/protocol';
import type { DeviceInfoData } from './deviceInfo';
import { type AreaRead, chunksOf, exchange, type Range, readChunks, writeChunks } from './transfer';

/** What sizes a keyboard's light areas. */
export type LightSizes = Pick<DeviceInfoData, 'deviceType' | 'key_rect_size' | 'fourLightDataLength'>;

export interface LightRectOptions {
  /** Another keyboard's sizes; what it lacks is taken from the active one. */
  deviceInfoSnapshot?: Partial<LightSizes>;
  /** Replaces the device's data length. */
  reqLen?: number;
}

/**
 * Counts the first try too, so a range is repeated at most twice.
 */
const ATTEMPTS = 3;
const storedInfo = () => useDeviceInfoStore.getState().deviceInfoData;

/**
 * For types 4 and 5 a `fourLightDataLength` of 100 makes 300 bytes, whatever `key_rect_size` says.
 */
const lightRectSize = ({ deviceType, key_rect_size, fourLightDataLength }: LightSizes) =>
  deviceType === 4 || deviceType === 5 ? fourLightDataLength * 3 : key_rect_size;

/**
 * Types 4 and 5 part ways here, unlike in `lightRectSize`. With a `fourLightDataLength` of 100 and
 * a `customLightDataLength` of 4, type 4 gets 400 bytes; type 5 with a `key_rect_size` of 126 gets
 * 378.
 */
function customLightSize(info: DeviceInfoData) {
  if (info.deviceType === 4) return info.fourLightDataLength * info.customLightDataLength;
  return info.deviceType === 5 ? info.key_rect_size * 3 : info.key_rect_size;
}

/** Which light belongs to which key. Only read, so a refused part may stay 0. */
export async function getLightRect(device?: IHIDDevice, options: LightRectOptions = {}): Promise<AreaRead> {
  const keyboard = resolveDevice(device);
  // The snapshot is spread last and wins key by key. A key that is present but undefined wins too,
  // so one that is not known has to be left out.
  const size = lightRectSize({ ...storedInfo(), ...options.deviceInfoSnapshot });
  const chunks = chunksOf(size, options.reqLen ?? keyboard.getDataLength());
  const area: AreaRead = { bytes: new Array<number>(size).fill(0), unread: [] };
  for (const [index, range] of chunks.entries()) {
    const about = describe(keyboard, range, index, chunks.length);
    // Throws once the attempts are used up. The whole read then rejects, and the ranges already
    // read are lost with it.
    const { result, data } = await insist(keyboard, range, about);
    if (result.success) {
      // An answer may carry more than was asked for. Of the range [112, 126] at most 14 bytes are
      // kept, and `splice` replaces as many as it inserts, so the bytes behind them keep their
      // places.
      const bytes = data.slice(0, range[1] - range[0]);
      area.bytes.splice(range[0], bytes.length, ...bytes);
    } else {
      console.error('[getLightRect] chunk parse failed', { chunk: about.chunk, message: result.message });
      area.unread.push(range);
    }
  }
  return area;
}

/**
 * Serves the logs, apart from `chunk`, which also names the range there. The filter that really
 * matches answers is made from the packet in `ask`; changing `expectFilter` changes no matching.
 */
function describe(device: IHIDDevice, [from, to]: Range, chunkIndex: number, count: number) {
  const info = device.getDeviceInfo();
  const [addrLow, addrHigh] = splitHighLowBytes(from).map(Number);
  return {
    chunkIndex,
    chunk: `${chunkIndex + 1}/${count}`,
    expectFilter: { cmdId: GamingKeyboard2.getLightRect, addrLow, addrHigh },
    currentLength: to - from,
    device: info ? { path: info.path, vendorId: info.vendorId, productId: info.productId } : null,
  };
}

/**
 * Repeats only what throws. A refusal is an answer and goes back to the caller as a result. The
 * loop has no condition because it is left by `return` or by `throw`.
 */
async function insist(device: IHIDDevice, range: Range, about: ReturnType<typeof describe>) {
  for (let attempt = 1; ; attempt++) {
    try {
      // `exchange` does not wait for overdue answers first. A late answer to an earlier attempt
      // may be taken for this one, which is bearable because the same range holds the same bytes.
      return await exchange(device, 'getLightRect', range);
    } catch (cause) {
      const error = cause instanceof Error ? cause.message : String(cause);
      console.warn('[getLightRect] sendDataAndWaitResponse retry', { ...about, attempt, maxAttempts: ATTEMPTS, error });
      if (attempt < ATTEMPTS) continue;
      console.error('[getLightRect] sendDataAndWaitResponse failed', { ...about, error });
      throw cause;
    }
  }
}

/**
 * A passed `info` replaces the stored one as a whole, unlike the snapshot of `getLightRect`, so it
 * needs every field that its device type is sized by.
 */
export const getCustomLightData = async (device?: IHIDDevice, info = storedInfo()) =>
  readChunks(resolveDevice(device), 'getCustomLightMessage', customLightSize(info));

export const getDefaultCustomLightEffect = async (device?: IHIDDevice, info = storedInfo()) =>
  readChunks(resolveDevice(device), 'getDefaultCustomLightEffect', customLightSize(info));

export const setCustomLightData = async (data: readonly number[], device?: IHIDDevice) =>
  writeChunks(resolveDevice(device), 'setCustomLightMessage', data);

/** One frame of live light; what the keyboard refuses of it is only logged. */
export async function syncLight(data: readonly number[], device?: IHIDDevice, priority: Priority = 'high') {
  // With 'normal' the pieces skip the device's line and are sent at once; with the default 'high'
  // each waits its turn there.
  await writeChunks(resolveDevice(device), 'syncLightSetting', data, '', { priority });
}

/**
 * Gives back the very array it was passed, also when the keyboard refused pieces of it, so the
 * result confirms nothing.
 */
export async function syncLedColorCalibration<T extends readonly number[]>(data: T, device?: IHIDDevice): Promise<T> {
  await writeChunks(resolveDevice(device), 'syncLedColorCalibration', data);
  return data;
}
