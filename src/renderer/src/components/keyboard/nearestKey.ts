import type { LayoutKey } from '@/data/deviceConfig';

/** A key as far as its place matters. */
export interface KeySpot {
  id: string;
  item: Pick<LayoutKey, 'left' | 'top' | 'width' | 'height'>;
}

export type Direction = 'ArrowUp' | 'ArrowDown' | 'ArrowLeft' | 'ArrowRight';

interface Span {
  from: number;
  to: number;
}

const across = ({ item }: KeySpot): Span => ({ from: item.left, to: item.left + item.width });
const down = ({ item }: KeySpot): Span => ({ from: item.top, to: item.top + item.height });
const middle = ({ from, to }: Span) => (from + to) / 2;
const gap = (one: Span, other: Span) => Math.max(0, one.from - other.to, other.from - one.to);

/** Some neighbours overlap a little, in rem. */
const OVERLAP = 0.5;

/** Longer than any keyboard. */
const ANOTHER_ROW = 1000;

/** The key that an arrow leads to: the nearest one, but sideways it leaves the row only where that ends. */
export function nearestKey<Key extends KeySpot>(
  keys: readonly Key[],
  from: Key,
  direction: Direction,
): Key | undefined {
  const sideways = direction === 'ArrowLeft' || direction === 'ArrowRight';
  const back = direction === 'ArrowLeft' || direction === 'ArrowUp';
  const [along, beside] = sideways ? [across, down] : [down, across];
  const start = along(from);
  const line = beside(from);

  const distance = (key: Key) => {
    const there = along(key);
    const ahead = back ? start.from - there.to : there.from - start.to;
    if (key === from || ahead < -OVERLAP) return Infinity;
    const off = gap(beside(key), line);
    return ahead + 3 * off + (sideways && off > 0 ? ANOTHER_ROW : 0)
      + 0.05 * Math.abs(middle(beside(key)) - middle(line));
  };

  let best: Key | undefined;
  let shortest = Infinity;
  for (const key of keys) {
    const length = distance(key);
    if (length < shortest) [best, shortest] = [key, length];
  }
  return best;
}
