import { useEffect } from 'react';
import { useOnBoardStore } from '@/store/device';

/** A question about what a profile holds is withdrawn when the keyboard goes over to another one of its own. */
export function useOtherProfile(withdraw: () => void): void {
  useEffect(() => useOnBoardStore.subscribe((now, before) => {
    if (now.onboardIndex !== before.onboardIndex) withdraw();
  }), [withdraw]);
}
