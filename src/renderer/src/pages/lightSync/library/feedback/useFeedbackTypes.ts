import { useCallback, useRef, useState } from 'react';
import { type FeedBackType, getFeedBackTypes } from '@/apis/service';
import { appToast } from '@/locales/appToast';
import { isTold, reasonOf } from '../model/acts';

/** What one can write about. Asked for once; a list that is empty or failed to come is asked for at the next opening. */
export function useFeedbackTypes() {
  const [list, setList] = useState<readonly FeedBackType[]>([]);
  const [isLoading, setLoading] = useState(false);
  const isKnown = useRef(false);
  const load = useCallback(() => {
    if (isKnown.current) return;
    isKnown.current = true;
    setLoading(true);
    getFeedBackTypes().then((types) => {
      isKnown.current = types.length > 0;
      setList(types);
    }, (error) => {
      isKnown.current = false;
      if (!isTold(error)) appToast.error('toast.feedbackTypesLoadFailed', undefined, { description: reasonOf(error) });
    }).finally(() => setLoading(false));
  }, []);
  return { list, isLoading, load };
}

export type FeedbackTypes = ReturnType<typeof useFeedbackTypes>;
