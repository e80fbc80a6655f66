import { db } from '@/store/database';
import { changeList } from '@/store/database/changeList';
import { moveOldList } from '@/store/database/oldLists';
import { Refusal } from '@/store/edits';
import { releaseKeys } from '@/store/keymap';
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

/** Frees the keys that press it, on all layers, and then takes it off the list. */
export async function deleteComboKey(productId: number, item: ComboKeyItem): Promise<void> {
  const triplet = comboTriplet(item);
  if (!(triplet instanceof Refusal)) {
    await releaseKeys((held) => String(held) === String(triplet), { evenLocked: true });
  }
  await applyCompareKeysUpdate(productId, (items) => items.filter((stored) => !sameStoredItem(stored, item)));
}
