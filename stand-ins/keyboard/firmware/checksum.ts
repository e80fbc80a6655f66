import { FIRMWARE_CRC_ROWS } from '@/data/firmware';

/** One entry of the table that keyboards use, worked out bit by bit. */
function entry(index: number): number {
  let value = FIRMWARE_CRC_ROWS[index >> 4]! << 4 | index & 15;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? value >>> 1 ^ 0xedb88320 : value >>> 1;
  return value;
}

const entries = Uint32Array.from({ length: 256 }, (_, index) => entry(index));

/** What a bootloader finds when it checks what it was given. */
export function checksumOf(image: Uint8Array): number {
  let rest = 0xffffffff;
  for (const byte of image) rest = rest >>> 8 ^ entries[rest & 0xff ^ byte]!;
  return ~rest >>> 0;
}
