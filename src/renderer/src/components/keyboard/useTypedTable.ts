import { useMemo } from 'react';
import { useAdvancedKeyStore, useKeyboardSetting, useKeyboardStore } from '@/store/device';
import {
  type Bytes,
  mergeKeyRectRestoringOnlyAdvancedSlotsToDefault,
  withTurned,
  withTypedPairs,
} from '@shared/keyboard';

/** What keys do of themselves, by the factory. W, A, S, D and the arrows may have changed places. */
export function useOwnTable(): Bytes {
  const factory = useKeyboardStore((state) => state.defaultKeyRect);
  const wasd = useKeyboardSetting('wasdSwap');
  return useMemo(() => withTurned('default', factory, factory, { mac: false, wasd }), [factory, wasd]);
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
