import { edit, Refusal, type Turn } from '@/store/edits';
import {
  type AdvancedKey, type AdvancedKeyMaps, advancedModeAt, applyAdvancedMapsToKeyRect, type Area, deleteAdvancedKeySlot,
  mergeKeyMapsToFlat, parseKeyRectToAdvancedDeviceState, putAdvancedKey, slotFromTripletStart,
} from '@shared/keyboard';

/** What an edit needs that changes advanced keys. */
export const ADVANCED_KEY_AREAS: readonly Area[] = ['advancedKeyMatrix', 'currentKeyRect', 'defaultKeyRect'];

export const readAdvancedKeys = (kb: Turn) =>
  parseKeyRectToAdvancedDeviceState(kb.bytes('currentKeyRect'), kb.bytes('advancedKeyMatrix'));

/** Writes the records anew, and the keys of the Windows layer that point at them. */
export async function writeAdvancedKeys(kb: Turn, maps: AdvancedKeyMaps): Promise<void> {
  const records = mergeKeyMapsToFlat(maps);
  const area = kb.bytes('advancedKeyMatrix').fill(0);
  if (records.length > area.length) throw new Refusal('toast.advancedKeySizeExceeded');
  const table = applyAdvancedMapsToKeyRect({
    defaultKeyRect: kb.bytes('defaultKeyRect'), currentKeyRect: kb.bytes('currentKeyRect'), maps,
  });
  await kb.writeTogether(
    ['advancedKeyMatrix', area.toSpliced(0, records.length, ...records)], ['currentKeyRect', table],
  );
  await kb.read('currentKeyRect');
}

/**
 * For keys that are about to get another function: the pairs that they belong to go whole, so that no half of one stays
 * behind. False when there is none.
 */
export async function releasePairs(kb: Turn, starts: readonly number[]): Promise<boolean> {
  const modes = starts.map((start) => advancedModeAt(kb.bytes('currentKeyRect'), start));
  if (!modes.some((mode) => mode === 'rs' || mode === 'socd')) return false;
  await kb.refreshed('advancedKeyMatrix');
  const { maps } = readAdvancedKeys(kb);
  const slots = starts.map((start) => String(slotFromTripletStart(start)))
    .filter((slot) => slot in maps.rs || slot in maps.socd);
  if (slots.length) await writeAdvancedKeys(kb, slots.reduce(deleteAdvancedKeySlot, maps));
  return slots.length > 0;
}

const changeAdvancedKeys = (change: (maps: AdvancedKeyMaps) => AdvancedKeyMaps): Promise<void> =>
  edit(ADVANCED_KEY_AREAS, (kb) => writeAdvancedKeys(kb, change(readAdvancedKeys(kb).maps)));

/** Gives the key in this slot an advanced function; a pair names its own slots. `edited` is the slot that was opened. */
export const saveAdvancedKey = (key: AdvancedKey, slot: number, edited?: number): Promise<void> =>
  changeAdvancedKeys((maps) => putAdvancedKey(maps, key, slot, edited));

/** Takes the advanced function away again, from both keys of a pair. */
export const deleteAdvancedKey = (slot: number): Promise<void> =>
  changeAdvancedKeys((maps) => deleteAdvancedKeySlot(maps, String(slot)));
