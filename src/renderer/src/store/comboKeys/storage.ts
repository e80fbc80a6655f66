import { db } from '@/store/database';
import { changeList } from '@/store/database/changeList';
import { moveOldList } from '@/store/database/oldLists';
import { useFunctionalAreaStore, useKeyboardStore } from '@/store/device';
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

/** Adds a combination, or replaces the edited one; keys keep what they press. False when the list has it already. */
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

/** Frees the keys that press it, and then takes it off the list. */
export async function deleteComboKey(productId: number, item: ComboKeyItem): Promise<void> {
  const triplet = String(comboTriplet(item));
  if (leavesKeys(item)) await releaseKeys((held) => String(held) === triplet);
  await applyCompareKeysUpdate(productId, (items) => items.filter((stored) => !sameStoredItem(stored, item)));
}
