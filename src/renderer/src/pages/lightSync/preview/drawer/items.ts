/*
 * Names what the drawer can list and narrows it. An item has to pass type, source and search
 * together, and isFiltered tells from the same three fields whether there is anything to narrow.
 */
import type { Material } from '@/apis/service';
import { type MaterialTypeFilter, matchesMaterialTypeFilter } from '@/components/materials';
import type { PlayablePreset, Scope } from '../engine';

export interface ItemName {
  id: string;
  type: 'material' | 'preset';
  scope?: Scope;
}

export type Playable = ItemName & ({ type: 'material'; data: Material } | { type: 'preset'; data: PlayablePreset });

export type DrawerItem = Playable & {
  scope: Scope;
  /** Of the user's own: copied from the network library. */
  isFromNet?: boolean;
};

type SourceFilter = 'all' | Scope;

export interface Filters {
  type: MaterialTypeFilter;
  source: SourceFilter;
  search: string;
}

/** The same id may stand for a preset and for a material. */
export const isSame = (one: ItemName | null, other: ItemName) =>
  one?.id === other.id && one.type === other.type && one.scope === other.scope;

export const isFiltered = ({ type, source, search }: Filters) =>
  type !== 'all' || source !== 'all' || search.trim() !== '';

export function filterItems(items: readonly DrawerItem[], { type, source, search }: Filters): DrawerItem[] {
  // Blank text lets everything through. Otherwise its outer spaces stay in the search: 'k d' finds
  // 'kick drum', 'k d ' does not. An item without a name matches no text.
  const text = search.trim() && search.toLowerCase();
  return items.filter(({ data, isFromNet }) =>
    matchesMaterialTypeFilter(data, type)
    && (source === 'all' || Boolean(isFromNet) === (source === 'network'))
    && (!text || data.name?.toLowerCase().includes(text))
  );
}
