/*
 * Reads four further tables from the keyboard once its first full reading is done. The hook starts
 * readTables for the connected device and marks that run stale when the device changes or the page
 * goes.
 */
import { useEffect } from 'react';
import { useActiveDeviceStore, withHighPriorityBatch } from '@/store/activeDevice';
import { askTwice, useKeyboardDriverSyncStore } from '@/store/device';
import { activeConnection } from '@/store/edits';
import type { Area } from '@shared/keyboard';

const factoryTables: readonly Area[] = ['defaultFnKeyRect', 'macDefaultKeyRect', 'macFnDefaultKeyRect', 'fnLockList'];

/** They never change: a keyboard is asked for each of them once. */
async function readTables(isStale: () => boolean) {
  const keyboard = activeConnection();
  // An area whose `showAgain()` gives a truthy answer needs no reading, so a later visit may find
  // nothing left to ask.
  const unread = factoryTables.filter((area) => !keyboard.area(area).showAgain());
  if (unread.length === 0) return;
  await withHighPriorityBatch(keyboard.id, async () => {
    // One table after the other, with staleness checked before each: a read under way is finished,
    // but no further one starts. A rejection skips the remaining tables and ends in the log.
    for (const area of unread) if (!isStale()) await askTwice(keyboard, () => keyboard.area(area).read());
  });
}

/** Reads what only this page needs, behind the full reading of the keyboard. */
export function useFactoryTables() {
  const connectedDeviceId = useActiveDeviceStore((state) => state.connectedDeviceId);
  const initialSyncDone = useKeyboardDriverSyncStore((state) => state.initialSyncDone);
  useEffect(() => {
    if (!connectedDeviceId || !initialSyncDone) return undefined;
    let stale = false;
    readTables(() => stale).catch((error) => console.error('[PressKey] 读取默认层 / Fn 锁失败:', error));
    return () => {
      stale = true;
    };
  }, [connectedDeviceId, initialSyncDone]);
}
