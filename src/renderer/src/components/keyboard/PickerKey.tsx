import type { BoardKeyItem } from '@/data/paletteKeys';
import { cn } from '@/components/ui';
import './boardKeys.css';
import { useLegends } from './useResolvedKeyboardLayout';

/** From this span on a key has the smaller legend. */
const WIDE = 6;
/** Up to this span a small picker has room for a letter, a sign or "F12", and less for words. */
const NARROW = 4;

export const getBoardKeyColSpan = (item: Partial<BoardKeyItem>): number =>
  Math.min(Math.max(item.place?.columns ?? 4, 1), 100);

/** The face of one key of the picker. */
export function PickerKey({ item, legend }: { item: BoardKeyItem; legend: string }) {
  const span = getBoardKeyColSpan(item);
  const isTight = span <= NARROW && !/^(.|F\d+)$/.test(legend);
  return <span className={cn('picker-key', span >= WIDE && 'is-wide', isTight && 'is-tight')}>{legend}</span>;
}

/** A picker key while it is dragged. */
export const BoardKeyDragPreview = ({ item }: { item: BoardKeyItem }) => (
  <div className="min-h-10 h-10" style={{ width: `clamp(3.5rem, ${getBoardKeyColSpan(item) * 0.8}vw, 42rem)` }}>
    <PickerKey item={item} legend={useLegends().keyLegend(item.code)} />
  </div>
);
