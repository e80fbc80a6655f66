import { SYNC_REPORT_ID, SYNC_TYPE_MARKER } from './syncReport';

/*
 * While its switches are calibrated or tested, a keyboard streams what its sensors feel. Its reports consist of units
 * of three bytes: 7, the slot of a key, and half of a value, the lower half first. The first 7 is the report's id.
 */

/** Deeper is no key. */
export const TRAVEL_TEST_MAX_MM = 4;

const UNIT_START = 7;
const UNIT_LENGTH = 3;
/** A report of this length is something else. */
const FOREIGN_LENGTH = 63;
const CALIBRATED = 0x24;

const NO_SLOT = 255;
const NO_NUMBER = 4095;

/** The lower half that waits for its other one. */
interface HalfPacketState {
  preIndex: number;
  preNum: number;
}

export const createHalfPacketState = (): HalfPacketState => ({ preIndex: NO_SLOT, preNum: NO_NUMBER });

/** Slot and value byte; what follows them is filler. */
type Chunk = readonly number[];

export function dataViewToReport7Payload(report: DataView): number[] {
  if (report.byteLength < 2) return [];
  const bytes = [...new Uint8Array(report.buffer, report.byteOffset, report.byteLength)];
  return bytes[0] === SYNC_REPORT_ID ? bytes.slice(1) : bytes;
}

/** Only where a unit can begin does a 7 begin one: elsewhere it is a slot or a value. */
function chunksOf(payload: readonly number[]): Chunk[] {
  const chunks: number[][] = [[]];
  payload.forEach((byte, at) => {
    if (byte === UNIT_START && (at + 1) % UNIT_LENGTH === 0) chunks.push([]);
    else chunks.at(-1)!.push(byte);
  });
  return chunks.filter((chunk) => chunk.length > 0);
}

/** The units of a report, or none when it is no part of the stream. */
export function readAxisStream(report: DataView): Chunk[] {
  const isOurs = report.byteLength >= UNIT_LENGTH && report.byteLength !== FOREIGN_LENGTH
    && report.getUint8(0) === SYNC_REPORT_ID && report.getUint8(2) !== SYNC_TYPE_MARKER;
  return isOurs ? chunksOf(dataViewToReport7Payload(report)) : [];
}

/** The whole value when this half completes one. A half of another key takes the place of the one that waits. */
function join(state: HalfPacketState, slot: number, half: number, bits: number): number | undefined {
  if (slot !== state.preIndex) {
    Object.assign(state, { preIndex: slot, preNum: half });
    return undefined;
  }
  const value = (half << bits) | state.preNum;
  Object.assign(state, createHalfPacketState());
  return value;
}

/** A raw reading. Some keyboards send it in halves of 7 bits, others of 6. */
export function feedCalibrationAdc(state: HalfPacketState, [keyIndex, byte]: Chunk) {
  const bits = byte & 0x80 ? 7 : byte & 0x40 ? 6 : 0;
  const adc = bits ? join(state, keyIndex, byte & ((1 << bits) - 1), bits) : undefined;
  return adc === undefined ? undefined : { keyIndex, adc };
}

/** The slot of a key that is calibrated now. */
export const isCalibrationSuccessReport = ([slot, byte]: Chunk) => (byte === CALIBRATED ? slot : undefined);

/** How deep a key is, in millimetres; `step` is what the keyboard counts in. */
export function feedTravelTestSample(state: HalfPacketState, [keyIndex, byte]: Chunk, step: number) {
  const count = byte & 0x40 ? join(state, keyIndex, byte & 0x3f, 6) : undefined;
  const travelMm = count === undefined ? Infinity : count * step;
  return travelMm <= TRAVEL_TEST_MAX_MM ? { keyIndex, travelMm } : undefined;
}
