/*
 * Draws the library as grids of cards, one for what the user has and one for the network. Both
 * grids read the library store, turn each item into a MaterialCard with the acts that fit it, and
 * hand the list to Cards, which asks useGradually how much of it to show so far. The key of Cards
 * is made from the paging and the filters, so a change in these mounts it anew and the gradual
 * count starts over.
 */
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { isPreset, type LibraryItem } from '@/components/materials';
import { cn } from '@/components/ui';
import { isSystemBuiltinPreset } from '@/pages/lightSync/data/imperativePresets';
import type { UserPreset } from '@/store/presets';
import { useUserStore } from '@/store/user';
import type { LibraryActs } from '../model/acts';
import type { Library } from '../model/library';
import { type CardActs, MaterialCard } from './MaterialCard';
import { useGradually } from './useGradually';

interface GridProps {
  items: readonly LibraryItem[];
  acts: LibraryActs['cards'];
  /** What is asked for: each new question begins at the top of its list. */
  library: Library;
}

/** More than the service sends at once, and whole rows in most windows. */
const GROUP = 60;

/** Of a list of any length, the browser only looks at the groups that are near the screen. */
function Cards({ items, className, children }: {
  items: readonly LibraryItem[];
  className?: string;
  children: (item: LibraryItem) => ReactNode;
}) {
  const shown = useGradually(items);
  // 130 shown items make ceil(130 / 60) = 3 groups, of 60, 60 and 10; an empty list makes none.
  // While a list fills up, earlier groups keep their place, so the index can serve as their key.
  const groups = Array.from(
    { length: Math.ceil(shown.length / GROUP) },
    (_, at) => shown.slice(at * GROUP, (at + 1) * GROUP),
  );
  return (
    <div className={cn('cards', className)}>
      {groups.map((group, at) => <div key={at}>{group.map(children)}</div>)}
    </div>
  );
}

export function OwnGrid({ items, acts, library }: GridProps) {
  const isLogin = useUserStore((user) => user.isLogin);
  const { copying, selection, isBatchMode, myPaging, typeFilter, filterSource } = useStore(library);
  // What is no preset gets the acts for system or own material. A preset gets the sharable ones
  // while the user is signed in, unless it came from the network.
  const actsFor = (item: LibraryItem, isBuiltIn: boolean): CardActs => {
    if (!isPreset(item)) return isBuiltIn ? acts.systemMaterial : acts.material;
    return isLogin && !(item as UserPreset).isFromNet ? acts.sharablePreset : acts.preset;
  };
  return (
    <Cards key={JSON.stringify([myPaging, typeFilter, filterSource])} items={items}>
      {(item) => {
        const isBuiltIn = isSystemBuiltinPreset(item.id);
        return (
          <MaterialCard
            key={item.id}
            item={item}
            isPreset={isBuiltIn}
            isCopying={copying.has(item.id)}
            isBatchMode={isBatchMode}
            isSelected={isBatchMode && selection.has(item.id)}
            {...actsFor(item, isBuiltIn)}
          />
        );
      }}
    </Cards>
  );
}

export function NetworkGrid({ items, acts, library }: GridProps) {
  const { networkPaging, networkSourceFilter, networkSortType } = useStore(library);
  return (
    <Cards
      key={JSON.stringify([networkPaging, networkSourceFilter, networkSortType])}
      items={items}
      className="is-network"
    >
      {(item) => (
        <MaterialCard
          key={item.id}
          item={item}
          isNetwork
          isPreset={isSystemBuiltinPreset(item.id)}
          {...acts.networkPreset}
        />
      )}
    </Cards>
  );
}
