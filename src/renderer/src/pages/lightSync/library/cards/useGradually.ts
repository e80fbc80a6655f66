import { startTransition, useEffect, useState } from 'react';

/** About one screenful. */
const STEP = 16;

/**
 * A new list begins with its first screenful; the rest follows in small steps, so that even a long one is there at once
 * and holds nothing up.
 */
export function useGradually<T extends { id: string }>(items: readonly T[]): readonly T[] {
  const [now, setNow] = useState({ items, count: STEP });
  if (now.items !== items) {
    const known = new Set(now.items.map(({ id }) => id));
    const isNew = !items.some(({ id }) => known.has(id));
    setNow({ items, count: isNew ? STEP : now.count });
  }
  const isWhole = now.count >= items.length;
  useEffect(() => {
    if (isWhole) return;
    const frame = requestAnimationFrame(() =>
      startTransition(() => setNow((before) => ({ ...before, count: before.count + STEP })))
    );
    return () => cancelAnimationFrame(frame);
  }, [isWhole, now]);
  return isWhole ? items : items.slice(0, now.count);
}
