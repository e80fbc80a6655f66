import type { LayoutKey } from '@/data/deviceConfig';
import { useKeyboardStore } from '@/store/device';
import { layerTables } from '@/store/keymap';
import { isAdvancedKeyTriplet } from '@shared/keyboard';
import { useSlotGuards } from './useSlotGuards';

/** What can be done with a key of the shown layer: only a free one takes another function. */
export type SlotState = 'none' | 'reserved' | 'locked' | 'advanced' | 'free';

export function useSlotState(): (item: LayoutKey) => SlotState {
  const { reserved, locked } = useSlotGuards();
  const table = useKeyboardStore((state) => state[layerTables[state.currentLayer].current]);
  return ({ index }) => {
    if (index === undefined) return 'none';
    if (index === reserved) return 'reserved';
    if (locked.has(index)) return 'locked';
    return isAdvancedKeyTriplet(table, index) ? 'advanced' : 'free';
  };
}
