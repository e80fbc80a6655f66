/*
 * Shows the given items as cards, narrowed by type, source and search text, and hands a clicked
 * one to the caller, who also says what is playing. Filters and the folded state live here, while
 * the items come from outside. The own list adds only whether it is being asked for and why it
 * failed. With no items at all, that state chooses between a failure, the sign-in, a loading sign
 * and the empty text.
 */
import { ChevronDown, ChevronUp, Layers } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { ListFailed, SignIn, useAskingAgain } from '@/components/lists';
import { CyberRouteLoading } from '@/components/shell';
import { Button, cn, SearchField, Select } from '@/components/ui';
import { useUserStore } from '@/store/user';
import type { Scope } from '../engine';
import { texts } from '../texts';
import { CompactMaterialCard } from './CompactMaterialCard';
import './compactMaterialCard.css';
import { type DrawerItem, type Filters, filterItems, isFiltered, isSame, type ItemName } from './items';
import './materialDrawer.css';
import { useOwnList } from './useOwnList';

interface MaterialDrawerProps {
  items: readonly DrawerItem[];
  playing: ItemName | null;
  /** Whose list it was taken from; it stands when nothing plays any more. */
  playingScope?: Scope;
  onItemClick: (item: ItemName) => void;
}

/** Until the service has answered, nobody knows that the user has nothing. */
function Empty({ list: { isAsking, failure, askAgain, retry } }: { list: ReturnType<typeof useOwnList> }) {
  const isLogin = useUserStore((user) => user.isLogin);
  // The failure goes first, so it is shown even to somebody who is not signed in.
  if (failure) return <ListFailed error={failure} ask={askAgain} onRetry={retry} />;
  if (!isLogin) return <SignIn />;
  return isAsking ? <CyberRouteLoading /> : <p className="nothing">{t.empty}</p>;
}

const t = texts.drawer;
/**
 * Object.entries gives its keys back as plain strings; the casts restore the union, so that a
 * chosen value fits the filters without a check.
 */
const optionsOf = <K extends string>(labels: Readonly<Record<K, string>>) =>
  Object.entries(labels).map(([value, label]) => ({ value: value as K, label: label as string }));
const types = optionsOf(t.types);
const sources = optionsOf(t.sources);

/** Scrolls are worth their while only when the choice has settled. */
const SCROLL_AFTER = 100;

/** The way from one material to the next, without going back to the library. */
export function MaterialDrawer(
  { items, playing, playingScope, onItemClick }: MaterialDrawerProps,
) {
  const [isExpanded, setIsExpanded] = useState(true);
  const [filters, setFilters] = useState<Filters>({ type: 'all', source: 'all', search: '' });
  // Works on the newest state, so two changes in one go do not overwrite each other.
  const change = (changes: Partial<Filters>) => setFilters((now) => ({ ...now, ...changes }));
  // Decides both whether the source can be chosen and whether that choice counts. It is kept in
  // the filters meanwhile, and applies again when the user's own list is back.
  const hasSource = playingScope === 'user';
  /** A choice that is hidden does not count. */
  const counting = useMemo<Filters>(() => (hasSource ? filters : { ...filters, source: 'all' }), [filters, hasSource]);
  const shown = useMemo(() => filterItems(items, counting), [items, counting]);
  const list = useOwnList();
  // An empty list means nothing while the answer is pending or has failed; the header then shows a
  // dash instead of 0.
  const isUnknown = !items.length && (list.isAsking || list.failure !== null);
  // While there are items, Empty and its ListFailed are not on the page, so the failure is passed
  // on here. Without items this gets null, and ListFailed has askAgain instead.
  useAskingAgain(items.length ? list.failure : null, list.askAgain);
  const active = useRef<HTMLButtonElement>(null);
  const playingId = playing?.id;
  // Each new id clears the timer of the one before, so three choices within 100 ms scroll once, to
  // the last. Unfolding scrolls too, because the cards are mounted anew. If the filters hide the
  // playing item, no card holds the ref and nothing scrolls.
  useEffect(() => {
    if (!isExpanded || playingId === undefined) return;
    const timer = setTimeout(
      () => active.current?.scrollIntoView({ behavior: 'smooth', inline: 'center', block: 'nearest' }),
      SCROLL_AFTER,
    );
    return () => clearTimeout(timer);
  }, [isExpanded, playingId]);

  // With filters that leave 3 of 12 items this reads 3 / 12, without any it reads 12.
  const count = isFiltered(counting) ? `${shown.length} / ${items.length}` : isUnknown ? '—' : items.length;
  return (
    <section className={cn('material-drawer', !isExpanded && 'is-collapsed')}>
      <header>
        <Layers size={16} />
        <h2>{t.title}</h2>
        <span className="count">({count} {t.unit})</span>
        <Select
          size="sm"
          name={t.type}
          value={filters.type}
          options={types}
          onValueChange={(type) => change({ type })}
        />
        {hasSource && (
          <Select
            size="sm"
            name={t.source}
            value={filters.source}
            options={sources}
            onValueChange={(source) => change({ source })}
          />
        )}
        <SearchField
          size="sm"
          name={t.search}
          placeholder={t.search}
          clearName={t.clearSearch}
          value={filters.search}
          onValueChange={(search) => change({ search })}
        />
        <Button look="ghost" size="sm" aria-expanded={isExpanded} onClick={() => setIsExpanded(!isExpanded)}>
          {isExpanded ? t.collapse : t.expand}
          {isExpanded ? <ChevronDown size={14} /> : <ChevronUp size={14} />}
        </Button>
      </header>
      {isExpanded && (shown.length
        ? (
          <div className="cards">
            {shown.map((item) => {
              // The scope counts as well, so an item with the same id in another list is not
              // marked, and does not take the ref that the scroll goes to.
              const isActive = isSame(playing, item);
              return (
                <CompactMaterialCard
                  key={`${item.scope} ${item.type} ${item.id}`}
                  item={item}
                  isActive={isActive}
                  ref={isActive ? active : undefined}
                  onClick={onItemClick}
                />
              );
            })}
          </div>
        )
        : items.length
        ? <p className="nothing">{t.noMatch}</p>
        : <Empty list={list} />)}
    </section>
  );
}
