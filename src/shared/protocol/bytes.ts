/** A byte, or its hexadecimal text: "10" means 16, with or without "0x". */
export type ByteLike = number | string;

const hex = (value: number) => value.toString(16).padStart(2, '0');

export const toByte = (value: ByteLike) => (typeof value === 'number' ? value : parseInt(value, 16));

export const formatToHex = (value = 0) => `0x${hex(value)}`;

/** [low, high] of a 16-bit number. */
export const splitHighLowBytes = (value = 0): [string, string] => [
  formatToHex(value & 0xff),
  formatToHex(value >> 8),
];

export const highLowToDecimal = (high: number, low: number) => high * 256 + low;

// For texts and digits of other tools; nothing uses these four and `calcByteLH` yet.

/** Takes the low byte first, unlike `highLowToDecimal`. */
export const combineHighLowBytes = (low: number, high: number) => (high << 8) | low;

export const tenToBin = (value: number) => value.toString(2).padStart(8, '0');

/** [low nibble, high nibble] of eight binary digits. */
export const parseBinaryRows = (digits: string): [number, number] => [
  parseInt(digits.slice(4, 8), 2),
  parseInt(digits.slice(0, 4), 2),
];

/** The 16 binary digits of two bytes, the most significant first. */
export const reverseFromBytes = (low: number, high: number) =>
  highLowToDecimal(high & 0xff, low & 0xff).toString(2).padStart(16, '0');

const sum = (bytes: readonly number[]) => bytes.reduce((total, byte) => total + byte, 0) & 0xffff;

/** [low, high] of the sum of all bytes. */
export function checksum(bytes: readonly number[]): [number, number] {
  const total = sum(bytes);
  return [total & 0xff, total >> 8];
}

/** The same for hexadecimal texts, answered as texts. */
export function calcByteLH(texts: readonly string[] = []): [string, string] {
  if (texts.length === 0) return ['0x00', '0x00'];
  const [low, high] = checksum(texts.map(toByte));
  return [hex(low), hex(high)];
}
