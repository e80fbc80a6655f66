import { useMemo } from 'react';
import { useAdvancedKeyStore } from '@/store/device';
import { type Bytes, withTypedPairs } from '@shared/keyboard';

/** What the keys of this table type. Those of a pair can type something else than is printed on them. */
export function useTypedTable(table: Bytes): Bytes {
  const area = useAdvancedKeyStore((state) => state.advancedKeyMatrix);
  return useMemo(() => withTypedPairs(table, area), [table, area]);
}
