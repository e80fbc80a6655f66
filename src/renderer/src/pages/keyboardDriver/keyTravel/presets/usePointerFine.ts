import { useSyncExternalStore } from 'react';

const finePointer = () => window.matchMedia('(pointer: fine)');

function subscribe(change: () => void) {
  const query = finePointer();
  query.addEventListener('change', change);
  return () => query.removeEventListener('change', change);
}

/** Whether the user points with a mouse, which can rest on something without pressing it. */
export const usePointerFine = () => useSyncExternalStore(subscribe, () => finePointer().matches);
