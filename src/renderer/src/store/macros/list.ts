import { db } from '@/store/database';
import { moveOldList } from '@/store/database/oldLists';
import { useOnBoardStore } from '@/store/device';
import { getProfileScopeKey, isInvalidSnCode } from '@/store/profiles/scope';
import { type HongMacroItem, isHongMacroOptionItem } from '@shared/keyboard';
import type { HongMacrosRow } from './types';

const isListOf = (value: unknown, isMember: (member: unknown) => boolean) =>
  Array.isArray(value) && value.every(isMember);

export const isHongMacroItem = (value: unknown): value is HongMacroItem => {
  const { key, name, option, indexArray, index, isDelete } = (value ?? {}) as Partial<HongMacroItem>;
  return typeof key === 'string' && typeof name === 'string' && typeof index === 'number'
    && typeof isDelete === 'boolean' && isListOf(indexArray, (place) => typeof place === 'number')
    && isListOf(option, isHongMacroOptionItem);
};

export const ensureHongKeysMigrated = (productId: number) =>
  moveOldList(db.hongKeysSettings, productId, `${productId}_createdHongKeys`, isHongMacroItem);

/** Keyboards of one model share a row, and only one of them holds what it says. */
export async function storeMacros(productId: number, items: HongMacroItem[]): Promise<void> {
  const serial = useOnBoardStore.getState();
  if (!serial.snCode) await serial.getSNCode().catch(() => {});
  const scopeKey = getProfileScopeKey(productId, useOnBoardStore.getState().snCode);
  await db.hongKeysSettings.put({ productId, items, updatedAt: Date.now(), scopeKey });
}

/**
 * The list, if it is that of the keyboard with this serial number. Until the keyboard is read, nothing else proves whose
 * the list is.
 */
export function macrosIn(row: HongMacrosRow | undefined, snCode: string, isRead = true): HongMacroItem[] {
  if (!row) return [];
  const { productId, scopeKey, items } = row;
  const canBeOwn = !scopeKey || scopeKey === getProfileScopeKey(productId, snCode);
  const isProven = isRead || (scopeKey && !isInvalidSnCode(snCode));
  return canBeOwn && isProven ? items : [];
}
