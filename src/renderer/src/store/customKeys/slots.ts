import type { CustomKeyItem } from './types';

export const CUSTOM_KEY_TYPE_BYTE = 0x20;
export const CUSTOM_KEY_HIGH_BYTE = 0x20;
export const CUSTOM_KEY_USAGE_BASE = 0x2000;
export const CUSTOM_KEY_USAGE_MAX = 0x2100;
export const CUSTOM_KEY_MAX_SLOT = 255;
export const CONSUMER_REPORT_ID = 3;

/**
 * One that was never given out: a key that kept its slot, in another profile or on another keyboard, shall not open what
 * is made next. When there is none, the lowest free one; nothing when all are taken.
 */
export function nextAvailableSlot(items: readonly Pick<CustomKeyItem, 'slot'>[], highest: number): number | undefined {
  if (highest < CUSTOM_KEY_MAX_SLOT) return highest + 1;
  const taken = new Set(items.map(({ slot }) => slot));
  for (let slot = 0; slot <= CUSTOM_KEY_MAX_SLOT; slot++) if (!taken.has(slot)) return slot;
  return undefined;
}

/** What a key table holds for a key that is bound to this slot. */
export const slotToTriplet = (slot: number): [number, number, number] => [
  CUSTOM_KEY_TYPE_BYTE,
  slot & 0xff,
  CUSTOM_KEY_HIGH_BYTE,
];

/** The slot that a consumer report names; nothing for a release or another consumer key. */
export function parseCustomKeySlot(raw: readonly number[]): number | undefined {
  if (raw.length < 3 || raw[0] !== CONSUMER_REPORT_ID) return undefined;
  const usage = raw[1] | (raw[2] << 8);
  return usage >= CUSTOM_KEY_USAGE_BASE && usage < CUSTOM_KEY_USAGE_MAX ? usage - CUSTOM_KEY_USAGE_BASE : undefined;
}
