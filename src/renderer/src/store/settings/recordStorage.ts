import type { PersistStorage } from 'zustand/middleware';
import { isObject, parseJson } from '@/lib/json';
import { forget, readStored, store } from '@/lib/storage';

/** A record that cannot be understood counts as none. */
function parseRecord(text: string | null): { state: Record<string, unknown>; version: number } | null {
  const record = parseJson(text);
  if (!isObject(record) || !isObject(record.state)) return null;
  // A missing version would skip the migration.
  return { state: record.state, version: typeof record.version === 'number' ? record.version : 0 };
}

/** Keeps a store's record in the page's key-value store; where that fails, settings last until the page closes. */
export const recordStorage = <State>(): PersistStorage<State> => ({
  getItem: (name) => parseRecord(readStored(name)) as { state: State; version: number } | null,
  setItem: (name, record) => store(name, JSON.stringify(record)),
  removeItem: forget,
});
