/*
 * Changes the stored custom keys of a product and decides which slot a new one gets. Creating,
 * updating and deleting go through one function, which drops damaged entries, hands the sound ones
 * to an updater and stores the result with the highest slot known so far. All of this happens
 * inside one transaction, so changes made at the same moment see each other's result.
 */
import { db } from '@/store/database';
import { changeList } from '@/store/database/changeList';
import { nextAvailableSlot } from './slots';
import type { CustomKeyInput, CustomKeyItem, CustomKeyPatch, CustomKeysRow } from './types';

const isCustomKeyItem = (value: unknown): value is CustomKeyItem => {
  const { key, slot, name, type, target } = (value ?? {}) as Partial<CustomKeyItem>;
  return typeof slot === 'number' && [key, name, type, target].every((text) => typeof text === 'string');
};

/** Without what is damaged: one such entry would take all custom keys along. */
export const soundItems = (row: CustomKeysRow | undefined) => (row?.items ?? []).filter(isCustomKeyItem);

type Updater = (items: CustomKeyItem[], highestSlot: number) => CustomKeyItem[];

/**
 * Gives -1 for an empty list without a stored highest, so that the first slot is 0.
 */
const highestOf = (items: readonly Pick<CustomKeyItem, 'slot'>[], highest: CustomKeysRow['highestSlot'] = -1) =>
  Math.max(highest, ...items.map(({ slot }) => slot));

export async function applyCustomKeysUpdate(productId: number, updater: Updater): Promise<void> {
  if (!Number.isFinite(productId) || productId <= 0) return;
  await changeList(db.customKeysSettings, productId, (row) => {
    const sound = soundItems(row);
    // Taken before the updater runs: when slot 3 is deleted from 0 to 3, the row still says 3 and
    // the next key gets 4.
    const highest = highestOf(sound, row.highestSlot);
    const items = updater(sound, highest);
    return { items, highestSlot: highestOf(items, highest) };
  });
}

/** Nothing when every slot is taken. Slots that keys have stay theirs, also where the list lacks them. */
export async function createCustomKey(
  productId: number,
  input: CustomKeyInput,
  onKeys: readonly number[] = [],
): Promise<CustomKeyItem | undefined> {
  let created: CustomKeyItem | undefined;
  await applyCustomKeysUpdate(productId, (items, highest) => {
    // Slots found on keys count as taken and raise the highest: with slot 0 in the list and 9 on a
    // key, the new one gets 10.
    const taken = [...items, ...onKeys.map((slot) => ({ slot }))];
    const slot = nextAvailableSlot(taken, highestOf(taken, highest));
    if (slot === undefined) return items;
    const now = Date.now();
    const { name, type, target, coverImage, coverMode } = input;
    const key = `custom-${productId}-${slot}-${now}`;
    created = { key, slot, name, type, target, coverImage, coverMode, updatedAt: now };
    return [...items, created];
  });
  return created;
}

/**
 * Null clears and undefined keeps. The name, type and target have no cleared state, so null leaves
 * them as they were.
 */
const cleared = <T>(next: T | null | undefined, old: T) => (next === null ? undefined : next ?? old);

function patched(item: CustomKeyItem, patch: CustomKeyPatch): CustomKeyItem {
  return {
    ...item,
    name: patch.name ?? item.name,
    type: patch.type ?? item.type,
    target: patch.target ?? item.target,
    coverImage: cleared(patch.coverImage, item.coverImage),
    coverMode: cleared(patch.coverMode, item.coverMode),
    updatedAt: Date.now(),
  };
}

export const updateCustomKey = (productId: number, slot: number, patch: CustomKeyPatch) =>
  applyCustomKeysUpdate(productId, (items) => items.map((item) => (item.slot === slot ? patched(item, patch) : item)));

export const deleteCustomKey = (productId: number, slot: number) =>
  applyCustomKeysUpdate(productId, (items) => items.filter((item) => item.slot !== slot));
