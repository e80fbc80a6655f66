import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { type NetworkMaterialQuery, type PageParams, session, type UserMaterialQuery } from '@/apis/service';
import { PresetType } from '@/data/presets';
import { useUserImperativePresetsStore } from '@/store/presets';
import { useUserStore } from '@/store/user';
import type { Library, LibraryState } from './library';

const ownQuery = ({ typeFilter, filterSource }: LibraryState): UserMaterialQuery => ({
  ...(typeFilter === 'all' ? {} : { category: PresetType[typeFilter].value }),
  ...(filterSource === 'network' ? { isFromNet: true } : {}),
});

const networkQuery = ({ networkSourceFilter: source }: LibraryState): NetworkMaterialQuery =>
  source === 'all' ? {} : { isOfficial: source === 'official' };

/** A page behind the last one, as after a new filter, becomes the last one. */
function within(paging: PageParams, total: number): PageParams {
  const last = Math.ceil(total / paging.size);
  return total > 0 && paging.current > last ? { ...paging, current: last } : paging;
}

/** What the last list held is there before the service has answered. */
async function showLastPresets(): Promise<void> {
  const { areRead, loadUserStoredPresets } = useUserImperativePresetsStore.getState();
  if (!areRead) await loadUserStoredPresets();
}

async function refetchOwn(library: Library): Promise<void> {
  const { isLogin, userInfo, fetchMaterials } = useUserStore.getState();
  if (!isLogin) return;
  const { myPaging } = library.getState();
  try {
    const total = await fetchMaterials(userInfo.id, myPaging, ownQuery(library.getState()));
    if (total !== undefined) library.setState({ myTotal: total, myPaging: within(myPaging, total) });
  } catch (error) {
    console.error('获取用户素材失败:', error);
    await showLastPresets();
    throw error;
  }
}

async function refetchNetwork(library: Library): Promise<void> {
  const { networkPaging, networkSortType } = library.getState();
  const query = networkQuery(library.getState());
  const total = await useUserStore.getState().fetchNetWorkMaterials(networkPaging, query, networkSortType);
  if (total !== undefined) library.setState({ networkTotal: total, networkPaging: within(networkPaging, total) });
}

const fetches = { my: refetchOwn, network: refetchNetwork };

/**
 * Fetches a list as the page asks for it now, which marks it until the answer is there, or a newer question. Never fails:
 * the page shows why a list is missing.
 */
export async function refetch(library: Library, list: keyof typeof fetches = 'my'): Promise<void> {
  const name = `${list}Question` as const;
  const question = Symbol(list);
  library.setState({ [name]: question });
  const failure = await fetches[list](library).then(() => null, (error: unknown) => error);
  if (library.getState()[name] === question) library.setState({ [name]: null, [`${list}Failure`]: failure });
}

/** Whoever comes back to the window gets a new list at most this often, in ms. */
const LOOK_AFTER = 5000;

/** The own list may have been changed on another computer. One that does not come leaves the last one as it is. */
function refetchForWhoReturns(library: Library): () => void {
  let last = performance.now();
  const look = () => {
    if (library.getState().myQuestion || performance.now() - last < LOOK_AFTER) return;
    last = performance.now();
    refetchOwn(library).catch(() => undefined);
  };
  addEventListener('focus', look);
  return () => removeEventListener('focus', look);
}

/** Keeps both lists as the page asks for them. */
export function useFetching(library: Library): void {
  const isLogin = useUserStore((user) => user.isLogin);
  const userId = useUserStore((user) => user.userInfo.id);
  const downloads = useUserImperativePresetsStore((presets) => presets.downloads);
  const {
    sourceTab,
    myPaging,
    typeFilter,
    filterSource,
    networkPaging,
    networkSourceFilter,
    networkSortType,
  } = useStore(library);

  /** Since the page is shown. */
  const isFetched = useRef(false);
  useEffect(() => {
    void showLastPresets();
    return () => {
      isFetched.current = false;
    };
  }, []);
  useEffect(() => {
    if (sourceTab === 'my' || !isFetched.current) void refetch(library);
    isFetched.current = true;
  }, [library, sourceTab, isLogin, userId, downloads, myPaging, typeFilter, filterSource]);

  useEffect(() => refetchForWhoReturns(library), [library]);

  /** The network list stays as it is while nothing new is asked for; signing out empties it. */
  const asked = useRef('');
  useEffect(() => {
    const question = sourceTab === 'network'
      ? JSON.stringify([session.current, isLogin, userId, networkPaging, networkSourceFilter, networkSortType])
      : '';
    if (question && question !== asked.current) void refetch(library, 'network');
    asked.current = question;
  }, [library, sourceTab, isLogin, userId, networkPaging, networkSourceFilter, networkSortType]);
}
