import { Pause } from 'lucide-react';
import { memo, type RefObject } from 'react';
import { getMaterialColor, getMaterialTypeLabel, MaterialPicture } from '@/components/materials';
import { cn } from '@/components/ui';
import { texts } from '../texts';
import type { DrawerItem, ItemName } from './items';

interface CompactMaterialCardProps {
  item: DrawerItem;
  isActive: boolean;
  onClick: (item: ItemName) => void;
  ref?: RefObject<HTMLButtonElement | null>;
}

/** The second half of a double click would stop what the first one started. The keyboard counts none. */
const isFirstClick = (count: number) => count < 2;

/** A click plays the item, or stops it when it plays. */
export const CompactMaterialCard = memo(({ item, isActive, onClick, ref }: CompactMaterialCardProps) => {
  const name = item.data.name || texts.drawer.unnamed;
  return (
    <button
      type="button"
      ref={ref}
      aria-pressed={isActive}
      title={name}
      className={cn('compact-material-card', `is-${getMaterialColor(item.data)}`, isActive && 'is-active')}
      onClick={({ detail }) => isFirstClick(detail) && onClick(item)}
    >
      <MaterialPicture data={item.data}>
        {isActive && (
          <span className="pause" role="img" aria-label={texts.drawer.playing}>
            <Pause size={14} />
          </span>
        )}
      </MaterialPicture>
      <span className="name">
        <b>{name}</b>
        <small>{getMaterialTypeLabel(item.data)}</small>
      </span>
    </button>
  );
});
