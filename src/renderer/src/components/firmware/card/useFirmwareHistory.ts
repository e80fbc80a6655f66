/*
 * Loads the release history in pages and keeps those newer than the installed firmware. `start`
 * clears the list and loads page 0, `loadMore` continues after the last page received, and only
 * the most recent load may write its results.
 */
import { useRef, useState } from 'react';
import { fetchDeviceHistoryVersions, type FirmwareRelease } from '@/apis/firmware';
import { isVersionGreater } from '@/lib/isVersionGreater';
import { appToast } from '@/locales/appToast';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useFirmwareUpgradeSession } from '@/store/firmware';

const LIMIT = 10;

/**
 * Page -1 means that no answer has come: `hasMore` compares 0 with 0 and is false, and the next
 * page would be 0.
 */
const nothing = { list: [] as readonly FirmwareRelease[], page: -1, total: 0 };

/** Earlier releases, page by page. What the service counts includes those that are not newer. */
export function useFirmwareHistory() {
  const [history, setHistory] = useState(nothing);
  const [isLoading, setLoading] = useState(false);
  const newest = useRef(0);

  const load = async (first: number) => {
    const productId = useDeviceInfoStore.getState().deviceInfoData._productId;
    if (!productId) return;
    // A later load raises this number, so an older one sees the difference after its request and
    // leaves without touching the list or the loading flag.
    const turn = ++newest.current;
    setLoading(true);
    try {
      // A page may have none that is newer, and the next one some.
      for (let page = first, isOver = false; !isOver; page++) {
        const { list, totalData: total } = await fetchDeviceHistoryVersions({
          pid: String(productId),
          type: 1,
          page,
          limit: LIMIT,
        });
        if (turn !== newest.current) return;
        const { firmwareVersion } = useFirmwareUpgradeSession.getState();
        const newer = list.filter(({ version }) => isVersionGreater(version, firmwareVersion));
        setHistory((last) => ({ list: page ? [...last.list, ...newer] : newer, page, total }));
        // With a total of 25 and nothing newer, pages 0 and 1 go on (10 and 20), and page 2 ends
        // the loop (30).
        isOver = newer.length > 0 || list.length === 0 || (page + 1) * LIMIT >= total;
      }
    } catch (error) {
      if (turn !== newest.current) return;
      console.warn('[Firmware] no history:', error);
      appToast.error('toast.firmwareHistoryFailed');
    }
    setLoading(false);
  };

  const start = () => {
    setHistory(nothing);
    void load(0);
  };

  return {
    list: history.list,
    isLoading,
    /** Whether the service has told anything. */
    isKnown: history.page >= 0,
    start,
    hasMore: (history.page + 1) * LIMIT < history.total,
    loadMore: () => void load(history.page + 1),
  };
}
