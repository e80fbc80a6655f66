import { edit, Refusal, type Turn, UnreadableError } from '@/store/edits';
import {
  type AdvancedKey,
  type AdvancedKeyMaps,
  advancedModeAt,
  type Area,
  bindAdvancedKeys,
  type Bytes,
  deleteAdvancedKeySlot,
  isAdvancedKeyTriplet,
  parseKeyRectToAdvancedDeviceState,
  putAdvancedKey,
  slotFromTripletStart,
  type SlotRecords,
  slotsOfRecord,
  tripletStartFromSlot,
  tripletStarts,
} from '@shared/keyboard';
import { SLOT_BLOCKED_TOAST_KEY } from './guards';
import { ownKeys } from './ownKeys';

/** What an edit needs that changes advanced keys. */
export const ADVANCED_KEY_AREAS: readonly Area[] = ['advancedKeyMatrix', 'currentKeyRect', 'defaultKeyRect'];

/** All are written anew with each change: one whose record the keyboard would not tell would be lost. */
function readAdvancedKeys(kb: Turn) {
  const [table, records] = [kb.bytes('currentKeyRect'), kb.bytes('advancedKeyMatrix')];
  const keys = parseKeyRectToAdvancedDeviceState(table, records);
  const isLost = (start: number) =>
    isAdvancedKeyTriplet(table, start) && !(slotFromTripletStart(start) in keys.advancedKeysAddedBySlot);
  if (records.length < kb.known('advancedKeyMatrix').length && tripletStarts(table).some(isLost))
    throw new UnreadableError('The keyboard does not tell what all its advanced keys do');
  return keys;
}

/** Writes the records anew, and the keys of the Windows layer that point at them. */
async function writeAdvancedKeys(kb: Turn, maps: AdvancedKeyMaps): Promise<void> {
  const tables = { defaultKeyRect: await ownKeys(kb), currentKeyRect: kb.bytes('currentKeyRect') };
  const bound = bindAdvancedKeys({ ...tables, maps }, kb.bytes('advancedKeyMatrix').length);
  if (!bound) throw new Refusal('toast.advancedKeySizeExceeded');
  await kb.writeTogether(['advancedKeyMatrix', bound.advancedKeyMatrix], ['currentKeyRect', bound.currentKeyRect]);
  await kb.read('currentKeyRect');
}

/**
 * For keys that are about to get another function: the pairs that they belong to go whole, so that no half of one stays
 * behind. False when there is none.
 */
export async function releasePairs(kb: Turn, starts: readonly number[]): Promise<boolean> {
  const modes = starts.map((start) => advancedModeAt(kb.bytes('currentKeyRect'), start));
  if (!modes.some((mode) => mode === 'rs' || mode === 'socd')) return false;
  await kb.latest('advancedKeyMatrix');
  const { maps } = readAdvancedKeys(kb);
  const slots = starts.map((start) => String(slotFromTripletStart(start)))
    .filter((slot) => slot in maps.rs || slot in maps.socd);
  if (slots.length) await writeAdvancedKeys(kb, slots.reduce(deleteAdvancedKeySlot, maps));
  return slots.length > 0;
}

/** An advanced key as the user saw it: its keyboard may have changed its profile since. */
export interface SeenAdvancedKey {
  slot: number;
  record: Bytes;
}

/** The keys that it has, unless the keyboard holds something else there by now. */
function keysStillHeld(records: SlotRecords, { slot, record }: SeenAdvancedKey): readonly number[] {
  return String(records[slot]) === String(record) ? slotsOfRecord(record, slot) : [];
}

/**
 * Gives the key in this slot an advanced function; a pair names its own slots. It takes the place of the `opened` one.
 * Keys that have another function keep it: then the change is refused.
 */
export const saveAdvancedKey = (key: AdvancedKey, slot: number, opened?: SeenAdvancedKey): Promise<void> =>
  edit(ADVANCED_KEY_AREAS, async (kb) => {
    const { maps, advancedKeysAddedBySlot } = readAdvancedKeys(kb);
    const table = kb.bytes('currentKeyRect');
    const own = opened ? keysStillHeld(advancedKeysAddedBySlot, opened) : [];
    const wanted = 'pair' in key ? key.pair.map((member) => member.slot) : [slot];
    const isTaken = (at: number) => isAdvancedKeyTriplet(table, tripletStartFromSlot(at)) && !own.includes(at);
    if (wanted.some(isTaken)) throw new Refusal(SLOT_BLOCKED_TOAST_KEY);
    await writeAdvancedKeys(kb, putAdvancedKey(maps, key, slot, own[0]));
    kb.choose('currentKeyRect', wanted.map(tripletStartFromSlot));
  });

/** Takes the advanced function away again, from both keys of a pair. */
export const deleteAdvancedKey = (seen: SeenAdvancedKey): Promise<void> => edit(ADVANCED_KEY_AREAS, (kb) => {
  const { maps, advancedKeysAddedBySlot } = readAdvancedKeys(kb);
  if (!keysStillHeld(advancedKeysAddedBySlot, seen).length) throw new Error('Another function is on this key now');
  return writeAdvancedKeys(kb, deleteAdvancedKeySlot(maps, String(seen.slot)));
});
