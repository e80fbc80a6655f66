import { useMemo } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useKeyboardStore } from '@/store/device';
import { getFnLockedStarts, getReservedWakeFnSlotIndex, guardTables, type ReadTable } from '@/store/keymap/guards';

/** The keys of the shown layer that can't be changed, by the places of their triplets. */
export function useSlotGuards(): { reserved: number | null; locked: ReadonlySet<number> } {
  const layer = useKeyboardStore((state) => state.currentLayer);
  const tables = useKeyboardStore(
    useShallow((state) => Object.fromEntries(guardTables(state.currentLayer).map((table) => [table, state[table]]))),
  );
  return useMemo(() => {
    const read: ReadTable = (table) => tables[table];
    return { reserved: getReservedWakeFnSlotIndex(read), locked: getFnLockedStarts(layer, read) };
  }, [layer, tables]);
}
