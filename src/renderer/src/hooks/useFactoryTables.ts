import { useEffect } from 'react';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { askTwice, useKeyboardDriverSyncStore } from '@/store/device';
import { activeConnection, edit, Refusal } from '@/store/edits';
import type { Area } from '@shared/keyboard';

/** How often one is asked, in ms, that sleeps behind its receiver. Until it tells, no key counts as locked. */
const ASK_EVERY = 2000;

/** Once behind each reading of the whole keyboard, whatever pages are visited. */
async function readTables(tables: readonly Area[], isStale: () => boolean) {
  const keyboard = activeConnection();
  const unread = tables.filter((area) => !keyboard.area(area).isKnown());
  if (unread.length === 0) return;
  // As a turn of the queue, which refuses at once while the keyboard sleeps: no choice of the user waits for that.
  await edit([], async (kb) => {
    for (const area of unread) if (!isStale()) await askTwice(keyboard, () => kb.read(area));
  });
}

/** Reads what only a page needs, behind the full reading of the keyboard. */
export function useFactoryTables(tables: readonly Area[]) {
  const connectedDeviceId = useActiveDeviceStore((state) => state.connectedDeviceId);
  const initialSyncDone = useKeyboardDriverSyncStore((state) => state.initialSyncDone);
  useEffect(() => {
    if (!connectedDeviceId || !initialSyncDone) return undefined;
    let stale = false;
    let next: ReturnType<typeof setTimeout>;
    const begin = () =>
      void readTables(tables, () => stale).catch((error) => {
        if (!(error instanceof Refusal)) console.error('[PressKey] 读取默认层 / Fn 锁失败:', error);
        else if (!stale) next = setTimeout(begin, ASK_EVERY);
      });
    begin();
    return () => {
      stale = true;
      clearTimeout(next);
    };
  }, [connectedDeviceId, initialSyncDone, tables]);
}
