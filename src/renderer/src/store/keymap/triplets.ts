import { codeValues, KeyType } from '@/data/keys';
import { toByte } from '@shared/protocol';

export { findValidKeyRectIndex as findTripleStartIndex } from '@/data/deviceConfig';

/** What one key does: its type and two bytes whose meaning the type decides. */
export type Triplet = readonly [type: number, first: number, second: number];
export type Bytes = readonly number[];

const SLOT_LENGTH = 3;

/** The Fn key. */
export const WAKEUP_TRIPLE = codeValues.WakeUp.map(toByte);

/** The types of keys whose function is kept in a record of its own. */
export const ADVANCED_KEY_TYPES: ReadonlySet<number> = new Set([
  KeyType.ADV_DKS, KeyType.ADV_MT, KeyType.ADV_TGL, KeyType.ADV_SOCD, KeyType.ADV_RS, KeyType.ADV_END,
]);

/** Pages name a key by the place of its triplet in the tables; the keyboard's own lists count slots. */
export const tripletStartFromSlot = (slot: number) => slot * SLOT_LENGTH;
export const slotFromTripletStart = (start: number) => Math.floor(start / SLOT_LENGTH);

export const tripletAt = (table: Bytes, start: number) => table.slice(start, start + SLOT_LENGTH) as unknown as Triplet;

/** Where each whole triplet of a table begins. */
export const tripletStarts = (table: Bytes): number[] =>
  Array.from({ length: Math.floor(table.length / SLOT_LENGTH) }, (_, slot) => tripletStartFromSlot(slot));

export const holdsTriplet = (table: Bytes, start: number) => start >= 0 && start + SLOT_LENGTH <= table.length;

export const isAdvancedKeyTriplet = (table: Bytes, start: number) => ADVANCED_KEY_TYPES.has(table[start]);
