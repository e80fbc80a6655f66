import type { LayoutKey } from '@/data/deviceConfig';
import { useKeyboardStore } from '@/store/device';
import { layerTables } from '@/store/keymap';
import { isAdvancedKeyTriplet } from '@shared/keyboard';
import { useSlotGuards } from './useSlotGuards';

/** What can be done with a key of the shown layer: only a free one takes another function. */
export type SlotState = 'none' | 'reserved' | 'locked' | 'advanced' | 'free';

/** Where the advanced keys of the shown layer stand: the Mac layer has those of the Windows layer. */
export const useAdvancedTable = () =>
  useKeyboardStore((state) =>
    state[layerTables[state.currentLayer === 'mac' ? 'default' : state.currentLayer].current]
  );

export function useSlotState(): (item: LayoutKey) => SlotState {
  const { reserved, locked } = useSlotGuards();
  const advancedTable = useAdvancedTable();
  return ({ index }) => {
    if (index === undefined) return 'none';
    if (index === reserved) return 'reserved';
    if (locked.has(index)) return 'locked';
    return isAdvancedKeyTriplet(advancedTable, index) ? 'advanced' : 'free';
  };
}
