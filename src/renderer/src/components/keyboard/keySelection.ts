import type { LayoutRow } from '@/data/deviceConfig';
import { type Bytes, findKeyByIndex } from '@shared/keyboard';
import { getKeyLabel } from './placement';

/** Keys by the places of their triplets, and the one that was reached last: its values are shown for all. */
export interface SelectedKeys {
  selectedKeyIndices: readonly number[];
  /** It may have been taken out of the selection since. */
  lastFocusedKeyIndex?: number;
}

export const WASD_LABELS: ReadonlySet<string> = new Set(['w', 'a', 's', 'd']);

const selectableKeys = (rows: readonly LayoutRow[]) =>
  rows.flat().flatMap((item) => (item.index === undefined ? [] : [{ ...item, index: item.index }]));

export const getSelectableKeyIndices = (rows: readonly LayoutRow[]): number[] =>
  selectableKeys(rows).map(({ index }) => index);

/** The keys that are W, A, S and D by this table, or where it tells no letter, by their labels. */
export const matchWasdKeyIndices = (rows: readonly LayoutRow[], table: Bytes = []): number[] =>
  selectableKeys(rows)
    .filter((item) => WASD_LABELS.has((findKeyByIndex(item.index, table) || getKeyLabel(item)).trim().toLowerCase()))
    .map(({ index }) => index);

export const toggled = ({ selectedKeyIndices: selected }: SelectedKeys, index: number): SelectedKeys => ({
  selectedKeyIndices: selected.includes(index) ? selected.filter((other) => other !== index) : [...selected, index],
  lastFocusedKeyIndex: index,
});

/** The selected key whose values stand for all. */
export const leadingKey = ({ selectedKeyIndices, lastFocusedKeyIndex }: SelectedKeys): number | undefined =>
  selectedKeyIndices.find((index) => index === lastFocusedKeyIndex) ?? selectedKeyIndices.at(-1);
