import { useRef, useState } from 'react';

export type Act<T> = (value: T) => unknown;

/**
 * What a control shows: the user's value until the act that it started has ended, then the owner's again.
 * `preview` shows a value without acting, as while a thumb is dragged; `drop` gives up what was only previewed.
 */
export function useShown<T>(value: T, act?: Act<T>) {
  const [draft, setDraft] = useState<{ value: T } | null>(null);
  const newest = useRef({ acting: false });

  const show = (next: T, acting: boolean) => {
    setDraft({ value: next });
    return (newest.current = { acting });
  };

  const settle = (next: T) => {
    const result = act?.(next);
    if (!(result instanceof Promise)) return setDraft(null);
    const mine = show(next, true);
    void result.finally(() => mine === newest.current && setDraft(null));
  };

  return {
    shown: draft ? draft.value : value,
    preview: (next: T) => void show(next, false),
    settle,
    drop: () => newest.current.acting || setDraft(null),
  };
}
