import { useEffect } from 'react';
import { useKeyboardDriverSyncStore, useKeyTravelStore } from '@/store/device';

/** Reads the travel of all keys when a page that shows it opens, and after each reading of the whole keyboard. */
export function useFreshTravel(): void {
  const synced = useKeyboardDriverSyncStore((state) => state.initialSyncDone);
  useEffect(() => {
    if (!synced) return;
    useKeyTravelStore.getState().getKeyTravelArea().catch((error) => console.error('[KeyTravel] 读取键程失败:', error));
  }, [synced]);
}
