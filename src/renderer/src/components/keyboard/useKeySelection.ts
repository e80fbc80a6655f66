import { useMemo, useState } from 'react';
import type { LayoutRow } from '@/data/deviceConfig';
import type { Bytes } from '@shared/keyboard';
import { getSelectableKeyIndices, matchWasdKeyIndices, type SelectedKeys, toggled } from './keySelection';

export interface KeySelection extends SelectedKeys {
  hasSelection: boolean;
  /** There is nothing to select from. */
  selectionDisabled: boolean;
  toggleKey(index: number): void;
  setSelection(indices: readonly number[], lastFocused?: number): void;
  selectAll(): void;
  selectWasd(): void;
  invertSelection(): void;
  clearSelection(): void;
}

/**
 * The keys that a page works on, out of the rows of its board, and what they do where the caps show that. The actions
 * stay the same while both do.
 */
export function useKeySelection(rows: readonly LayoutRow[], table?: Bytes): KeySelection {
  const [selected, select] = useState<SelectedKeys>({ selectedKeyIndices: [] });
  const actions = useMemo(() => {
    const setSelection = (selectedKeyIndices: readonly number[], lastFocusedKeyIndex?: number) =>
      select({ selectedKeyIndices, lastFocusedKeyIndex });
    const selectThese = (indices: readonly number[]) => setSelection(indices, indices.at(-1));
    return {
      setSelection,
      toggleKey: (index: number) => select((now) => toggled(now, index)),
      selectAll: () => selectThese(getSelectableKeyIndices(rows)),
      selectWasd: () => selectThese(matchWasdKeyIndices(rows, table)),
      invertSelection: () =>
        select(({ selectedKeyIndices }) => ({
          selectedKeyIndices: getSelectableKeyIndices(rows).filter((index) => !selectedKeyIndices.includes(index)),
        })),
      clearSelection: () => setSelection([]),
    };
  }, [rows, table]);
  return useMemo(() => ({
    ...selected,
    ...actions,
    hasSelection: selected.selectedKeyIndices.length > 0,
    selectionDisabled: rows.length === 0,
  }), [selected, actions, rows]);
}
