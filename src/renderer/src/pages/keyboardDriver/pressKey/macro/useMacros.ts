import { useLiveQuery } from 'dexie-react-hooks';
import { useEffect, useState } from 'react';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { db } from '@/store/database';
import { useOnBoardStore } from '@/store/device';
import { useKeyboardDriverSyncStore } from '@/store/device/refresh';
import { activeConnection } from '@/store/edits';
import { handleGetHongRect, macrosIn } from '@/store/macros';

/** Nothing happens where they are known: the effect below runs again whenever the page is shown. */
async function readMacros() {
  if (activeConnection().known('macroArea').length === 0) await handleGetHongRect();
}

/** Reads the keyboard's macros behind each full reading. */
function useMacrosRead() {
  const initialSyncDone = useKeyboardDriverSyncStore((state) => state.initialSyncDone);
  const [isRead, setRead] = useState(false);
  useEffect(() => {
    if (!initialSyncDone) return;
    readMacros()
      .catch((error) => console.error('[Macro] 读取宏失败:', error))
      .finally(() => setRead(true));
  }, [initialSyncDone]);
  return isRead;
}

/** The macros of the connected keyboard. */
export function useMacros() {
  const isRead = useMacrosRead();
  const productId = useDeviceInfoStore((state) => state.deviceInfoData._productId);
  const snCode = useOnBoardStore((state) => state.snCode);
  const row = useLiveQuery(() => db.hongKeysSettings.get(productId), [productId]);
  return macrosIn(row, snCode, isRead);
}
