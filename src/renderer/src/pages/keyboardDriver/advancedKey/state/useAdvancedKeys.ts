import { useEffect, useMemo, useState } from 'react';
import { useAdvancedKeyStore, useKeyboardDriverSyncStore, useKeyboardStore } from '@/store/device';
import { type AdvancedKeyMaps, parseKeyRectToAdvancedDeviceState } from '@shared/keyboard';
import { useAdvancedKeyState } from './page';

/** The advanced keys that the keyboard holds. During a change of this page they stay as they were. */
export function useAdvancedKeys(): AdvancedKeyMaps {
  const table = useKeyboardStore((state) => state.currentKeyRect);
  const area = useAdvancedKeyStore((state) => state.advancedKeyMatrix);
  const isChanging = useAdvancedKeyState(({ underWay }) => underWay > 0);
  const { maps } = useMemo(() => parseKeyRectToAdvancedDeviceState(table, area), [table, area]);
  const [shown, show] = useState(maps);
  if (shown !== maps && !isChanging) show(maps);
  return shown;
}

/** The keyboard does not say when their records change. While it is being read, they are read anyway. */
export function useFreshRecords() {
  useEffect(() => {
    if (!useKeyboardDriverSyncStore.getState().initialSyncDone) return;
    useAdvancedKeyStore.getState().getAdvancedKeyMatrix()
      .catch((error) => console.warn('[AdvancedKey] 读取高级键区失败:', error));
  }, []);
}
