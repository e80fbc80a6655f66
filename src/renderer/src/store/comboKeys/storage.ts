import { db } from '@/store/database';
import { changeList } from '@/store/database/changeList';
import { moveOldList } from '@/store/database/oldLists';
import { useFunctionalAreaStore, useKeyboardStore } from '@/store/device';
import { Refusal } from '@/store/edits';
import { releaseKeys } from '@/store/keymap';
import { isMacLayoutInUse, TRIPLET_TO_CODE_VALUE_KEY } from '@shared/keyboard';
import { comboTriplet, isSameCombination, sameStoredItem } from './items';
import type { ComboKeyItem } from './types';

export const isComboKeyItem = (value: unknown): value is ComboKeyItem => {
  const { keydownCode, currentKey } = (value ?? {}) as Partial<ComboKeyItem>;
  return typeof keydownCode === 'string' && Array.isArray(currentKey)
    && currentKey.every((name) => typeof name === 'string');
};

export const ensureCompareKeysMigrated = (productId: number) =>
  moveOldList(db.compareKeysSettings, productId, `${productId}_createdCompareKeys`, isComboKeyItem);

export async function applyCompareKeysUpdate(
  productId: number,
  updater: (items: ComboKeyItem[]) => ComboKeyItem[],
): Promise<void> {
  await ensureCompareKeysMigrated(productId);
  await changeList(db.compareKeysSettings, productId, ({ items }) => ({
    items: updater(items.filter(isComboKeyItem)),
  }));
}

/** Adds a combination, or puts it in the place of the edited one. False when the list has it already. */
export async function saveComboKey(productId: number, item: ComboKeyItem, edited?: ComboKeyItem): Promise<boolean> {
  const isEdited = (stored: ComboKeyItem) => edited !== undefined && sameStoredItem(stored, edited);
  let exists = false;
  await applyCompareKeysUpdate(productId, (items) => {
    exists = items.some((stored) => !isEdited(stored) && isSameCombination(stored, item));
    if (exists) return items;
    return edited ? items.map((stored) => (isEdited(stored) ? item : stored)) : [...items, item];
  });
  return !exists;
}

/** Whether keys lose it with its entry: "Copy" and the like stand in another palette too, and stay on their keys. */
export function leavesKeys(item: ComboKeyItem): boolean {
  const { currentFunctionalAreaData: settings } = useFunctionalAreaStore.getState();
  // On a Mac they are Command and a letter.
  const isCommand = String(item.currentKey) === 'OFFICE_LWIN'
    && isMacLayoutInUse(settings, useKeyboardStore.getState());
  const triplet = comboTriplet(isCommand ? { ...item, currentKey: ['OFFICE_LCTRL'] } : item);
  return !TRIPLET_TO_CODE_VALUE_KEY.has(String(triplet));
}

/** The keys that press a combination press another one, or do again what they do of themselves. */
async function replaceOnKeys(item: ComboKeyItem, next?: ComboKeyItem): Promise<void> {
  const [held, wanted] = [comboTriplet(item), next && comboTriplet(next)];
  if (held instanceof Refusal || wanted instanceof Refusal) return;
  if (String(held) !== String(wanted)) await releaseKeys((triplet) => String(triplet) === String(held), wanted);
}

/** Changes a combination in the list and on the keys that press it. False when the list has the new one already. */
export async function changeComboKey(productId: number, item: ComboKeyItem, edited: ComboKeyItem): Promise<boolean> {
  if (!await saveComboKey(productId, item, edited)) return false;
  try {
    await replaceOnKeys(edited, item);
  } catch (error) {
    await saveComboKey(productId, edited, item);
    throw error;
  }
  return true;
}

/** Frees the keys that press it, and then takes it off the list. */
export async function deleteComboKey(productId: number, item: ComboKeyItem): Promise<void> {
  if (leavesKeys(item)) await replaceOnKeys(item);
  await applyCompareKeysUpdate(productId, (items) => items.filter((stored) => !sameStoredItem(stored, item)));
}
