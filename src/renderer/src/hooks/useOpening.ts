import { useMemo, useState } from 'react';

interface Opening<T> {
  /** Gives each opening a state of its own. */
  key: number;
  open: boolean;
  about?: T;
}

/** A dialog and what it is about, which it goes on showing while it leaves. */
export function useOpening<T>() {
  const [opening, setOpening] = useState<Opening<T>>({ key: 0, open: false });
  const acts = useMemo(() => ({
    show: (about: T) => setOpening(({ key }) => ({ key: key + 1, open: true, about })),
    close: () => setOpening((shown) => ({ ...shown, open: false })),
  }), []);
  return { ...opening, ...acts };
}
