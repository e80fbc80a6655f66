import type { ExpectedResponse } from '../channels';
import { type ByteLike, checksum, highLowToDecimal, toByte } from './bytes';

/** Command, address and length, checksum, result: what stands before the payload. */
export const PACKET_HEADER_LENGTH = 7;

/**
 * One command as the report after its id: command, address (low, high), length, checksum (low, high), result 0,
 * payload. It is never padded. A read has no payload and gives the wanted count as `length`.
 */
export function buildPacket(
  commandId: ByteLike,
  data: readonly ByteLike[] = [],
  addr16: readonly [ByteLike, ByteLike] = [0, 0],
  length = data.length,
): number[] {
  const packet = [toByte(commandId), toByte(addr16[0]), toByte(addr16[1]), length, 0, 0, 0, ...data.map(toByte)];
  [packet[4], packet[5]] = checksum(packet);
  return packet;
}

export interface Word {
  low: number;
  high: number;
  value: number;
}

export interface ParsedResponse {
  commandId: number;
  addr16: Word;
  length: number;
  crc16: Word;
  result: { code: number | undefined; success: boolean; message: 'Success' | 'Fail' | 'Unknown' };
  data: number[];
}

const SUCCESS = 0x55;
/** The result code of a keyboard that did not do what it was told. */
export const REFUSED = 0x0f;
const LONGEST_REPORT = 64;

const word = (low: number, high: number): Word => ({ low, high, value: highLowToDecimal(high, low) });

function toList(response: ArrayBufferView | readonly number[]): readonly number[] {
  if (!ArrayBuffer.isView(response)) return response;
  return [...new Uint8Array(response.buffer, response.byteOffset, response.byteLength)];
}

/** Reads an answer whose report id stands first. It judges nothing: the keyboard's checksum is not verified. */
export function parseResponse(response: ArrayBufferView | readonly number[]): ParsedResponse {
  const bytes = toList(response);
  const code = bytes.at(7);
  return {
    commandId: bytes[1],
    addr16: word(bytes[2], bytes[3]),
    length: bytes[4],
    crc16: word(bytes[5], bytes[6]),
    result: {
      code,
      success: code === SUCCESS,
      message: code === SUCCESS ? 'Success' : code === REFUSED ? 'Fail' : 'Unknown',
    },
    data: bytes.slice(8, LONGEST_REPORT),
  };
}

/** What the answer to this packet repeats; a byte that is missing counts as 0. */
export const expectedResponse = ([cmdId = 0, addrLow = 0, addrHigh = 0]: readonly number[]): ExpectedResponse => ({
  cmdId,
  addrLow,
  addrHigh,
});

/** Whether the bytes from `offset` on repeat command and address; offset 1 skips the report id. */
export const repeatsRequest = (report: ArrayLike<number>, expected: ExpectedResponse, offset = 1) =>
  report[offset] === expected.cmdId
  && report[offset + 1] === expected.addrLow
  && report[offset + 2] === expected.addrHigh;

/** Picks the answer to this packet out of the reports of a device. */
export function answerFilter(packet: readonly number[]) {
  const expected = expectedResponse(packet);
  return (report: DataView) =>
    repeatsRequest(new Uint8Array(report.buffer, report.byteOffset, report.byteLength), expected);
}
