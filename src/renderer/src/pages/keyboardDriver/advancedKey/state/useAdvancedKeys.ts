import { useEffect, useMemo, useState } from 'react';
import { useAdvancedKeyStore, useKeyboardDriverSyncStore, useKeyboardStore } from '@/store/device';
import { type AdvancedKeyMaps, parseKeyRectToAdvancedDeviceState } from '@shared/keyboard';
import { useAdvancedKeyPage, useAdvancedKeyState } from './page';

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

/** Another profile of the keyboard has other keys: the editor of a stored one that is gone closes. */
export function useEndOfOpenedKey() {
  const page = useAdvancedKeyPage();
  const editor = useAdvancedKeyState((state) => state.editor);
  const maps = useAdvancedKeys();
  const isRead = useKeyboardDriverSyncStore((state) => state.initialSyncDone && !state.isIncomplete);
  const { mode, opened } = editor ?? {};
  const isGone = isRead && mode && opened && String(maps[mode][opened.slot]) !== String(opened.record);
  useEffect(() => {
    if (isGone) page.close();
  }, [isGone, page]);
}

/** The keyboard does not say when their records change. While it is being read, they are read anyway. */
export function useFreshRecords() {
  useEffect(() => {
    if (!useKeyboardDriverSyncStore.getState().initialSyncDone) return;
    useAdvancedKeyStore.getState().getAdvancedKeyMatrix()
      .catch((error) => console.warn('[AdvancedKey] 读取高级键区失败:', error));
  }, []);
}
