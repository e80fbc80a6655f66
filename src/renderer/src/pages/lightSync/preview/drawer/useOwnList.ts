import { useEffect, useReducer, useState } from 'react';
import { usePageShown } from '@/components/shell';
import { useUserImperativePresetsStore } from '@/store/presets';
import { useUserStore } from '@/store/user';

/** Asks for all that the user has whenever the page is shown, and when something was added to it. */
export function useOwnList() {
  const isShown = usePageShown();
  const userId = useUserStore((user) => (user.isLogin ? user.userInfo.id : null));
  const downloads = useUserImperativePresetsStore((presets) => presets.downloads);
  const [question, ask] = useReducer((count: number) => count + 1, 0);
  const [isAsking, setAsking] = useState(false);
  /** Why the list is missing. */
  const [failure, setFailure] = useState<unknown>(null);
  useEffect(() => {
    if (!isShown) return undefined;
    let isNewest = true;
    setAsking(true);
    void useUserStore.getState().fetchAllMaterials().then(() => null, (error: unknown) => error).then((found) => {
      if (!isNewest) return;
      setAsking(false);
      setFailure(found);
    });
    return () => {
      isNewest = false;
    };
  }, [isShown, userId, downloads, question]);
  return {
    isAsking,
    failure,
    askAgain: () => isAsking || !isShown || ask(),
    retry: () => {
      setFailure(null);
      ask();
    },
  };
}
