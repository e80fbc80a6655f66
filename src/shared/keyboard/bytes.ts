/** What a keyboard holds, one number from 0 to 255 a byte. */
export type Bytes = readonly number[];

/** The 16-bit number that stands there, low byte first; 0 behind the end. */
export const wordAt = (bytes: Bytes, at: number) => (bytes[at] ?? 0) | ((bytes[at + 1] ?? 0) << 8);

export const toWord = (value: number): [low: number, high: number] => [value & 0xff, value >> 8];

/** What a user sets as one in an area of equal records: where in each record the bytes of such a value stand. */
export interface Values {
  recordLength: number;
  values: readonly Bytes[];
}

export const places = (at: number, length: number) => Array.from({ length }, (_, offset) => at + offset);

/** Where each record is one value. */
export const wholeRecords = (recordLength: number): Values => ({ recordLength, values: [places(0, recordLength)] });
