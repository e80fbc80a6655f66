import { useLiveQuery } from 'dexie-react-hooks';
import { useEffect, useState } from 'react';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { db } from '@/store/database';
import { askTwice, useKeyboardDriverSyncStore, useOnBoardStore } from '@/store/device';
import { activeConnection, tell } from '@/store/edits';
import { handleGetHongRect, macrosIn } from '@/store/macros';

const readMacros = async () => askTwice(activeConnection(), handleGetHongRect);

/** Reads the keyboard's macros whenever they are shown: another program may have changed them unheard. */
function useMacrosRead() {
  const initialSyncDone = useKeyboardDriverSyncStore((state) => state.initialSyncDone);
  const [read, setRead] = useState({ isOnce: false, isNow: false });
  useEffect(() => {
    if (!initialSyncDone) return undefined;
    let isOver = false;
    void tell(readMacros(), { log: '[Macro] 读取宏失败:', isQuiet: true })
      .then(() => !isOver && setRead({ isOnce: true, isNow: true }));
    return () => {
      isOver = true;
      setRead((before) => ({ ...before, isNow: false }));
    };
  }, [initialSyncDone]);
  return read;
}

/** The macros of the connected keyboard. Until they are read anew, they may be those of another of its profiles. */
export function useMacros() {
  const { isOnce, isNow } = useMacrosRead();
  const productId = useDeviceInfoStore((state) => state.deviceInfoData._productId);
  const snCode = useOnBoardStore((state) => state.snCode);
  const row = useLiveQuery(() => db.hongKeysSettings.get(productId), [productId]);
  return { macros: macrosIn(row, snCode, isOnce), isRead: isNow };
}
