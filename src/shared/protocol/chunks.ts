import { PACKET_HEADER_LENGTH } from './packet';

/** From the first byte up to, but not including, the second. */
export type Range = readonly [from: number, to: number];

const ADDRESS_SPACE = 0x10000;

/** The pieces in which `size` bytes travel to or from a device with this data length. */
export function chunksOf(size: number, dataLength: number): Range[] {
  if (size > ADDRESS_SPACE) throw new Error(`An area of ${size} bytes is beyond the keyboard's addresses`);
  const payload = dataLength - PACKET_HEADER_LENGTH;
  return Array.from({ length: Math.ceil(size / payload) }, (_, i) => [
    i * payload,
    Math.min((i + 1) * payload, size),
  ]);
}
