import { useCallback, useMemo, useSyncExternalStore } from 'react';
import { parseJson } from '@/lib/json';
import { readStored, store } from '@/lib/storage';

const readers = new Set<() => void>();

/** Writes of other windows come as events; the window that writes has to tell its own readers. */
function subscribe(reader: () => void) {
  readers.add(reader);
  window.addEventListener('storage', reader);
  return () => {
    readers.delete(reader);
    window.removeEventListener('storage', reader);
  };
}

/** A value that outlives the program, followed by all who read it. What is stored may be of any shape: check it. */
export function useStoredValue<T>(key: string, fallback: T): [T, (value: T) => void] {
  const text = useSyncExternalStore(subscribe, () => readStored(key));
  const stored = useMemo(() => parseJson(text), [text]);
  const change = useCallback((value: T) => {
    store(key, JSON.stringify(value));
    readers.forEach((reader) => reader());
  }, [key]);
  return [(stored ?? fallback) as T, change];
}
