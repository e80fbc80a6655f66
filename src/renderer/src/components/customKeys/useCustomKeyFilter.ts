/*
 * Keeps a search text and a type, and derives from them the items that match both.
 */
import { useMemo, useState } from 'react';
import type { CustomKeyItem } from '@/store/customKeys';

/**
 * One shared list, so that a missing `items` is the same value in each render and does not make
 * the memo below run again.
 */
const none: readonly CustomKeyItem[] = [];

export type TypeFilter = 'all' | CustomKeyItem['type'];

/** What a search compares: small letters without accents. */
export const searchable = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** What the user looks for among the custom keys. */
export function useCustomKeyFilter(items = none) {
  const [search, setSearch] = useState('');
  const [type, setType] = useState<TypeFilter>('all');
  const keyword = searchable(search.trim());

  // An empty keyword is part of every text and lets everything through; `cafe` finds `Café`.
  const found = useMemo(() => items.filter((item) =>
    (type === 'all' || item.type === type)
    && [item.name, item.target].some((text) => searchable(text).includes(keyword))
  ), [items, type, keyword]);
  const clear = () => {
    setSearch('');
    setType('all');
  };
  return { items, found, isActive: keyword !== '' || type !== 'all', search, setSearch, type, setType, clear };
}

export type CustomKeyFilter = ReturnType<typeof useCustomKeyFilter>;
