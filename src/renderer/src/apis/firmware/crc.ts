import { FIRMWARE_CRC_ROWS } from '@/data/firmware';

const ROW = 16;

const standardTable = Array.from({ length: 256 }, (_, index) => {
  let entry = index;
  for (let bit = 0; bit < 8; bit++) entry = entry & 1 ? (entry >>> 1) ^ 0xedb88320 : entry >>> 1;
  return entry >>> 0;
});

/** The standard table with its rows in the given order. */
const crcTable = (rows: readonly number[]) =>
  Uint32Array.from(rows.flatMap((row) => standardTable.slice(row * ROW, (row + 1) * ROW)));

export const CRC32_TABLE = crcTable(FIRMWARE_CRC_ROWS);

/** What the keyboards compare with their own count before they start an image. */
export function crc32Firmware(bytes: Uint8Array, table = CRC32_TABLE): number {
  let register = 0xffffffff;
  for (const byte of bytes) register = table[(register ^ byte) & 0xff] ^ (register >>> 8);
  return (register ^ 0xffffffff) >>> 0;
}

/** The lowest byte first. */
export const uint32ToLittleEndianBytes = (value: number): number[] =>
  [value, value >>> 8, value >>> 16, value >>> 24].map((byte) => byte & 0xff);
