/*
 * Keeps the user's preset records in the page's storage as one JSON list, which each write
 * replaces whole.
 */
import { isObject, parseJson } from '@/lib/json';
import { readStored, store } from '@/lib/storage';
import type { StoredPresetRecord } from './types';

export const USER_PRESETS_ENTRY = 'user-imperative-presets-v1';

/** Nothing readable counts as no presets. */
export function readStoredRecords(): StoredPresetRecord[] {
  const records = parseJson(readStored(USER_PRESETS_ENTRY));
  // Only the entries' being objects is checked, not their fields: a record may lack its code.
  return Array.isArray(records) ? records.filter(isObject) as unknown as StoredPresetRecord[] : [];
}

export const writeStoredRecords = (records: readonly StoredPresetRecord[]) =>
  store(USER_PRESETS_ENTRY, JSON.stringify(records));
