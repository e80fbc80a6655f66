/*
 * Reads the light matrix of a given keyboard, without looking into any store: the caller decides
 * on the size. Each range is asked for until an exchange comes through or the attempts run out,
 * and its bytes are laid at their own offset into an array filled with zeros. A refused range is
 * listed and the read goes on, while an exchange that keeps throwing rejects the whole read.
 */
import type { IHIDDevice } from '@/apis/hid';
import { messageOf } from '@shared/messageOf';
import { chunksOf, GamingKeyboard2, type Range, splitHighLowBytes } from '@shared/protocol';
import { type AreaRead, exchange } from './transfer';

const ATTEMPTS = 3;

/** Which light belongs to which key. Only read, so a refused part may stay 0. */
export async function readLightMatrix(
  device: IHIDDevice,
  size: number,
  dataLength = device.getDataLength(),
): Promise<AreaRead> {
  const chunks = chunksOf(size, dataLength);
  const area: AreaRead = { bytes: new Array<number>(size).fill(0), unreadable: [] };
  for (const [index, range] of chunks.entries()) {
    const about = describe(device, range, index, chunks.length);
    const { result, data } = await insist(device, range, about);
    if (result.success) {
      const bytes = data.slice(0, range[1] - range[0]);
      // A size of 126 at a data length of 56 takes three ranges, the last being [112, 126].
      // Writing at `range[0]` instead of appending keeps later ranges in place when an earlier one
      // was refused.
      area.bytes.splice(range[0], bytes.length, ...bytes);
    } else {
      console.error('[getLightRect] chunk parse failed', { chunk: about.chunk, message: result.message });
      area.unreadable.push(range);
    }
  }
  return area;
}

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

async function insist(device: IHIDDevice, range: Range, about: ReturnType<typeof describe>) {
  for (let attempt = 1;; attempt++) {
    try {
      return await exchange(device, 'getLightRect', range);
    } catch (cause) {
      const error = messageOf(cause);
      console.warn('[getLightRect] sendDataAndWaitResponse retry', { ...about, attempt, maxAttempts: ATTEMPTS, error });
      // The last failure is logged twice, as a retry and as final, before the original error goes
      // on to the caller.
      if (attempt < ATTEMPTS) continue;
      console.error('[getLightRect] sendDataAndWaitResponse failed', { ...about, error });
      throw cause;
    }
  }
}
