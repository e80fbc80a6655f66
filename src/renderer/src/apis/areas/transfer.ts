import type { IHIDDevice } from '@/apis/hid';
import { outside } from '@/lib/outside';
import type { Priority } from '@shared/channels';
import { DESCRIPTION_SIZE } from '@shared/keyboard';
import { inLine } from '@shared/promises';
import {
  answerFilter,
  buildPacket,
  chunksOf,
  COMMAND_REPORT_ID,
  type CommandName,
  parseResponse,
  type Range,
  splitHighLowBytes,
} from '@shared/protocol';

/** An area as it came: bytes that the keyboard would not give stand as 0 and are named in `unreadable`. */
export interface AreaRead {
  bytes: number[];
  unreadable: Range[];
}

/** The result codes of the parts that the keyboard did not confirm; none when it took everything. */
export interface AreaWrite {
  unconfirmed: (number | undefined)[];
}

export interface WriteOptions {
  priority?: Priority;
  /** Asked before each piece. After a no, what is left stays unsent. */
  goesOn?(): boolean;
}

export const exchangeLimit = { ms: 5000 };

const lines = new WeakMap<IHIDDevice, ReturnType<typeof inLine>>();
/** Devices that still owe an answer. */
const unanswered = new WeakSet<IHIDDevice>();
/** Those that seem to know no question for a single byte. */
const withoutSingleBytes = new WeakSet<IHIDDevice>();

/** One at a time for each device: what waits here can still be given up, unlike what its transport has queued. */
function inTurn<T>(device: IHIDDevice, exchange: () => Promise<T>): Promise<T> {
  const line = lines.get(device) ?? inLine();
  lines.set(device, line);
  return line(() => exchange().catch((error) => {
    unanswered.add(device);
    throw error;
  }));
}

async function ask(
  device: IHIDDevice,
  command: CommandName,
  [from, to]: Range,
  data: readonly number[],
  priority?: Priority,
) {
  const packet = buildPacket(device.getProtocol()[command], data, splitHighLowBytes(from), to - from);
  return parseResponse(
    await outside(device.sendDataAndWaitResponse(
      packet,
      COMMAND_REPORT_ID,
      exchangeLimit.ms,
      answerFilter(packet),
      priority,
    )),
  );
}

const PASSING_PLACES = 23;
let passings = 0;

/**
 * An answer names only its command and place, so a late one would be taken for the next one of the same kind, with
 * bytes that are out of date. Devices answer in order: behind the answer to a question that nobody else asks, none is
 * overdue. Where a device does not know that question, it knows the one with which every program begins. One that leaves
 * both unanswered has nothing else to say.
 */
async function passOverdueAnswer(device: IHIDDevice): Promise<void> {
  if (!unanswered.has(device)) return;
  const pass = (range: Range) => ask(device, 'getDeviceMessage', range, []);
  const place = 1 + (passings++ % PASSING_PLACES);
  if (!withoutSingleBytes.has(device)) await pass([place, place + 1]).catch(() => withoutSingleBytes.add(device));
  if (withoutSingleBytes.has(device)) await pass(chunksOf(DESCRIPTION_SIZE, device.getDataLength())[0]);
  unanswered.delete(device);
}

/** One request and its answer, for what never changes. */
export const exchange = (device: IHIDDevice, command: CommandName, range: Range) =>
  inTurn(device, () => ask(device, command, range, []));

/** Nothing when it was given up before its turn. Live light waits where "high" requests overtake it. */
function exchangeData(
  device: IHIDDevice,
  command: CommandName,
  range: Range,
  data: readonly number[],
  options: WriteOptions,
) {
  const send = async () =>
    options.goesOn?.() === false ? undefined : ask(device, command, range, data.slice(...range), options.priority);
  return options.priority === 'normal' ? send() : inTurn(device, () => passOverdueAnswer(device).then(send));
}

const logFailure = (tag: string, index: number, count: number, message: string) =>
  console.error(`[${tag}请求 ${index + 1}/${count}] 失败:`, message);

/** The bytes, or why there are none: a keyboard that refuses or answers too little is asked once more. */
async function readChunk(device: IHIDDevice, command: CommandName, range: Range): Promise<number[] | string> {
  const length = range[1] - range[0];
  for (let attempt = 1;; attempt++) {
    const { result, data } = await inTurn(device, async () => {
      await passOverdueAnswer(device);
      return ask(device, command, range, []);
    });
    if (result.success && data.length >= length) return data.slice(0, length);
    if (attempt === 2) return result.success ? 'Incomplete' : result.message;
  }
}

export async function readChunks(device: IHIDDevice, command: CommandName, size: number): Promise<AreaRead> {
  device.getProtocol();
  const chunks = chunksOf(size, device.getDataLength());
  const area: AreaRead = { bytes: [], unreadable: [] };
  for (const [index, range] of chunks.entries()) {
    const found = await readChunk(device, command, range);
    if (typeof found !== 'string') {
      area.bytes.push(...found);
      continue;
    }
    logFailure('', index, chunks.length, found);
    area.bytes.push(...new Array<number>(range[1] - range[0]).fill(0));
    area.unreadable.push(range);
  }
  return area;
}

/** Sends every piece, also behind one that the keyboard refused. Silence ends it with the transport's error. */
export async function writeChunks(
  device: IHIDDevice,
  command: CommandName,
  data: readonly number[],
  tag = '',
  options: WriteOptions = {},
): Promise<AreaWrite> {
  device.getProtocol();
  const unconfirmed: AreaWrite['unconfirmed'] = [];
  const chunks = chunksOf(data.length, device.getDataLength());
  for (const [index, range] of chunks.entries()) {
    const answer = await exchangeData(device, command, range, data, options);
    if (!answer) break;
    const { result } = answer;
    if (result.success) continue;
    logFailure(tag, index, chunks.length, result.message);
    unconfirmed.push(result.code);
  }
  return { unconfirmed };
}
