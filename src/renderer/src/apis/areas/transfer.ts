import type { IHIDDevice } from '@/apis/hid';
import { outside } from '@/lib/outside';
import type { Priority } from '@shared/channels';
import {
  answerFilter, buildPacket, chunksOf, COMMAND_REPORT_ID, type CommandName, parseResponse, type Range,
  splitHighLowBytes,
} from '@shared/protocol';

/** An area as it came: bytes that the keyboard would not give stand as 0 and are named in `unread`. */
export interface AreaRead {
  bytes: number[];
  unread: Range[];
}

/** The result codes of the parts that the keyboard did not confirm; none when it took everything. */
export interface AreaWrite {
  unconfirmed: (number | undefined)[];
}

export interface ExchangeOptions {
  timeoutMs?: number;
  priority?: Priority;
}

export const exchangeLimit = { ms: 5000 };

/** The result code of a keyboard that did not do what it was told. */
export const REFUSED = 0x0f;

/** One request and its answer; `data` makes it a write. */
export async function exchange(
  device: IHIDDevice, command: CommandName, [from, to]: Range, data: readonly number[] = [],
  { timeoutMs = exchangeLimit.ms, priority }: ExchangeOptions = {},
) {
  const packet = buildPacket(device.getProtocol()[command], data, splitHighLowBytes(from), to - from);
  return parseResponse(await outside(device.sendDataAndWaitResponse(
    packet, COMMAND_REPORT_ID, timeoutMs, answerFilter(packet), priority,
  )));
}

const logFailure = (tag: string, index: number, count: number, message: string) =>
  console.error(`[${tag}请求 ${index + 1}/${count}] 失败:`, message);

/** The bytes, or why there are none: a keyboard that refuses or answers too little is asked once more. */
async function readChunk(device: IHIDDevice, command: CommandName, range: Range): Promise<number[] | string> {
  const length = range[1] - range[0];
  for (let attempt = 1; ; attempt++) {
    const { result, data } = await exchange(device, command, range);
    if (result.success && data.length >= length) return data.slice(0, length);
    if (attempt === 2) return result.success ? 'Incomplete' : result.message;
  }
}

export async function readChunks(device: IHIDDevice, command: CommandName, size: number): Promise<AreaRead> {
  device.getProtocol();
  const chunks = chunksOf(size, device.getDataLength());
  const area: AreaRead = { bytes: [], unread: [] };
  for (const [index, range] of chunks.entries()) {
    const found = await readChunk(device, command, range);
    if (typeof found !== 'string') {
      area.bytes.push(...found);
      continue;
    }
    logFailure('', index, chunks.length, found);
    area.bytes.push(...new Array<number>(range[1] - range[0]).fill(0));
    area.unread.push(range);
  }
  return area;
}

/** Sends every piece, also behind one that the keyboard refused. Silence ends it with the transport's error. */
export async function writeChunks(
  device: IHIDDevice, command: CommandName, data: readonly number[], tag = '', options?: ExchangeOptions,
): Promise<AreaWrite> {
  device.getProtocol();
  const unconfirmed: AreaWrite['unconfirmed'] = [];
  const chunks = chunksOf(data.length, device.getDataLength());
  for (const [index, range] of chunks.entries()) {
    const { result } = await exchange(device, command, range, data.slice(...range), options);
    if (result.success) continue;
    logFailure(tag, index, chunks.length, result.message);
    unconfirmed.push(result.code);
  }
  return { unconfirmed };
}
