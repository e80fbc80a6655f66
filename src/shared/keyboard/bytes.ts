/** What a keyboard holds, one number from 0 to 255 a byte. */
export type Bytes = readonly number[];

/** The 16-bit number that stands there, low byte first; 0 behind the end. */
export const wordAt = (bytes: Bytes, at: number) => (bytes[at] ?? 0) | ((bytes[at + 1] ?? 0) << 8);

export const toWord = (value: number): [low: number, high: number] => [value & 0xff, value >> 8];

/** One value in each record of an area, by where it begins and which bits are its own. */
export interface Value {
  at: number;
  bits: Bytes;
}

/** What a user sets by itself in an area of equal records. */
export interface Values {
  recordLength: number;
  values: readonly Value[];
}

export const wholeBytes = (at: number, length: number): Value => ({ at, bits: new Array<number>(length).fill(0xff) });
