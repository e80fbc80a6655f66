import { useMemo } from 'react';
import { useAdvancedKeyStore, useKeyboardSetting, useKeyboardStore } from '@/store/device';
import { type Layer, layerTables } from '@/store/keymap';
import {
  type Bytes,
  isDriverMacLayoutApplied,
  mergeKeyRectRestoringOnlyAdvancedSlotsToDefault,
  resolveKeyCodeFromTripletStart,
  withTurned,
  withTypedPairs,
} from '@shared/keyboard';

/** What the keys of a layer do of themselves: the factory's functions, where the layout switches have put them. */
export function useOwnTable(layer: Layer = 'default'): Bytes {
  const own = useKeyboardStore((state) => state[layerTables[layer].factory]);
  const factory = useKeyboardStore((state) => state.defaultKeyRect);
  const mac = useKeyboardStore(isDriverMacLayoutApplied);
  const wasd = useKeyboardSetting('wasdSwap');
  return useMemo(() => withTurned(layer, own, factory, { mac, wasd }), [layer, own, factory, mac, wasd]);
}

/** By what a key is called, whatever was set for it: the code of what it does of itself. */
export function useOwnCode() {
  const own = useOwnTable();
  return (index: number) => resolveKeyCodeFromTripletStart(index, own);
}

/**
 * What the caps of this table show: keys of a pair what they type, which can be something else than is printed on them,
 * and those with another advanced function what they do without it.
 */
export function useTypedTable(table: Bytes): Bytes {
  const area = useAdvancedKeyStore((state) => state.advancedKeyMatrix);
  const own = useOwnTable();
  return useMemo(
    () => mergeKeyRectRestoringOnlyAdvancedSlotsToDefault(own, withTypedPairs(table, area)),
    [table, area, own],
  );
}
