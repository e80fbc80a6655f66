export const toHex = (bytes: Iterable<number>): string =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');

/** Reads "0f55", "0F 55" or "0x0f"; throws on anything that is not whole bytes. */
export function fromHex(text: string): number[] {
  const digits = text.replace(/^0x|\s/gi, '');
  if (!/^([0-9a-f]{2})*$/i.test(digits)) throw new Error(`Not a list of bytes in hex: "${text.slice(0, 40)}"`);
  return Array.from({ length: digits.length / 2 }, (_, at) => parseInt(digits.slice(2 * at, 2 * at + 2), 16));
}
