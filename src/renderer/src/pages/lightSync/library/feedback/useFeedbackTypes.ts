import { useCallback, useRef, useState } from 'react';
import { type FeedBackType, getFeedBackTypes } from '@/apis/service';
import { appToast } from '@/locales/appToast';
import { isTold, reasonOf } from '../model/acts';

/** What one can write about. Asked for once; a list that is empty or failed to come is asked for at the next opening. */
export function useFeedbackTypes() {
  const [list, setList] = useState<readonly FeedBackType[]>([]);
  const [isLoading, setLoading] = useState(false);
  /** Why it is missing. */
  const [failure, setFailure] = useState<unknown>(null);
  const isKnown = useRef(false);
  /** `isAgain`: by itself. The user has heard of the failure. */
  const load = useCallback((isAgain = false) => {
    if (!isAgain) setLoading(true);
    if (isKnown.current) return;
    isKnown.current = true;
    getFeedBackTypes().then((types) => {
      isKnown.current = types.length > 0;
      setList(types);
      setFailure(null);
    }, (error) => {
      isKnown.current = false;
      setFailure(error);
      if (isAgain || isTold(error)) return;
      appToast.error('toast.feedbackTypesLoadFailed', undefined, { description: reasonOf(error) });
    }).finally(() => setLoading(false));
  }, []);
  return { list, isLoading, failure, load };
}

export type FeedbackTypes = ReturnType<typeof useFeedbackTypes>;
