import { useEffect } from 'react';
import { useActiveDeviceStore, withActiveDeviceBatch } from '@/store/activeDevice';
import { useKeyboardStore } from '@/store/device';
import { useKeyboardDriverSyncStore } from '@/store/device/refresh';

async function readTables(isStale: () => boolean) {
  const { getDefaultFnKeyRect, getMacDefaultKeyRect, getMacFnDefaultKeyRect, getFnLockList } = useKeyboardStore.getState();
  for (const read of [getDefaultFnKeyRect, getMacDefaultKeyRect, getMacFnDefaultKeyRect, getFnLockList]) {
    if (isStale()) return;
    await read();
  }
}

/** Reads what only this page needs, behind each full reading of the keyboard. */
export function useFactoryTables() {
  const connectedDeviceId = useActiveDeviceStore((state) => state.connectedDeviceId);
  const initialSyncDone = useKeyboardDriverSyncStore((state) => state.initialSyncDone);

  useEffect(() => {
    if (!connectedDeviceId || !initialSyncDone) return undefined;
    let stale = false;
    withActiveDeviceBatch(() => readTables(() => stale)).catch((error) =>
      console.error('[PressKey] 读取默认层 / Fn 锁失败:', error));
    return () => { stale = true; };
  }, [connectedDeviceId, initialSyncDone]);
}
