import type { LayoutKey, LayoutRow } from '@/data/deviceConfig';

/** One key of a drawn board. `id` is unique on its board and stays while its slot stays. */
export interface PlacedKey {
  id: string;
  item: LayoutKey;
}

export const joinKeyLabel = (lines?: readonly string[]): string => lines?.join('') ?? '';

/** The legend as one text, else the name of the key's code. */
export const getKeyLabel = (item: Pick<LayoutKey, 'key' | 'code'>): string =>
  joinKeyLabel(item.key) || (item.code ?? '');

export const getKeyId = (item: LayoutKey, rowIndex: number): string =>
  item.index === undefined ? `${rowIndex}-${item.code ?? getKeyLabel(item)}` : String(item.index);

export const placeKeys = (layout: readonly LayoutRow[]): PlacedKey[] =>
  layout.flatMap((row, rowIndex) => row.map((item) => ({ id: getKeyId(item, rowIndex), item })));
