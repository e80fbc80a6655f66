import type { StoredPresetRecord } from './types';

export const USER_PRESETS_ENTRY = 'user-imperative-presets-v1';

const isRecord = (value: unknown): value is StoredPresetRecord => typeof value === 'object' && value !== null;

/** Nothing readable counts as no presets. */
export function readStoredRecords(): StoredPresetRecord[] {
  try {
    const records: unknown = JSON.parse(localStorage.getItem(USER_PRESETS_ENTRY) ?? '[]');
    return Array.isArray(records) ? records.filter(isRecord) : [];
  } catch {
    return [];
  }
}

/** Where it fails, the presets last until the page closes: the service has them all. */
export function writeStoredRecords(records: readonly StoredPresetRecord[]): void {
  try {
    localStorage.setItem(USER_PRESETS_ENTRY, JSON.stringify(records));
  } catch {
    // Told nobody: the next start fetches the list anyway.
  }
}
