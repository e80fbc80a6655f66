/*
 * Draws one item of the library, whether a code preset, a drawing or a preset from the network, as
 * a tile with picture, name, menu, tags and facts. The mode decides what a press on the name does:
 * it plays, or in batch mode selects. The acts come in as props and go on to CardMenu unchanged.
 * Beware of two names that are alike: the prop isPreset marks a built-in item, while isCodePreset
 * tells a preset from a drawing.
 */
import { Play, Sparkles } from 'lucide-react';
import { memo, type PointerEvent, type ReactNode } from 'react';
import {
  getMaterialColor,
  getMaterialTypeLabel,
  isPreset as isCodePreset,
  type LibraryItem,
  MaterialPicture,
  MaterialTile,
  ScoreTierBadge,
} from '@/components/materials';
import { StarRow } from '@/components/lists';
import { Badge, Checkbox, cn } from '@/components/ui';
import { getMaterialScoreTierTag, officialScoreToStarDisplayCount } from '@/data/materials';
import { PresetType } from '@/data/presets';
import { formatDate } from '@/lib/formatDate';
import type { NetworkPreset } from '@/store/presets';
import { texts } from '../texts';
import { CardMenu } from './CardMenu';
import './materialCard.css';

type Act = (item: LibraryItem) => void;

/** An entry of the menu is there when its act is. */
export interface CardActs {
  /** Plays the item. */
  onClick: Act;
  /**
   * Called for a press on the name or the checkbox in batch mode; the menu has no entry for it.
   */
  onSelect?: Act;
  onUpload?: Act;
  onEdit?: Act;
  onCopy?: Act;
  onAttribute?: Act;
  onExport?: Act;
  onDelete?: Act;
}

interface MaterialCardProps extends CardActs {
  item: LibraryItem;
  /** It belongs to the system: nobody selects or deletes it. */
  isPreset?: boolean;
  isCopying?: boolean;
  isSelected?: boolean;
  isBatchMode?: boolean;
  isNetwork?: boolean;
}

const t = texts.card;

/**
 * A drawing is described by its number of objects and its duration, a preset by the text of its
 * category. A category missing from PresetType gives undefined, which leaves the tag empty.
 */
function kindOf(item: LibraryItem): string | undefined {
  if (!isCodePreset(item)) return t.shapes(item.objects.length, item.timeline.duration);
  return Object.values(PresetType).find(({ value }) => value === item.category)?.text;
}

const Fact = ({ name, children }: { name: string; children: ReactNode }) => (
  <p>
    <span>{name}</span>
    {children}
  </p>
);

/**
 * Each fact stands alone and is left out when its value is missing. An official score of 0 is
 * still looked up, since only undefined is ruled out beforehand; stars appear when the score has a
 * tier. A download count of 0 is not shown.
 */
function NetworkFacts({ officialScore, creator, createTime, downloadCount = 0 }: NetworkPreset) {
  const created = formatDate(createTime);
  return (
    <>
      {officialScore !== undefined && getMaterialScoreTierTag(officialScore)
        && <StarRow count={officialScoreToStarDisplayCount(officialScore)} maxStars={5} />}
      {creator && <Fact name={t.creator}>{creator}</Fact>}
      {created && <Fact name={t.created}>{created}</Fact>}
      {downloadCount > 0 && <Fact name={t.downloads}>{downloadCount}</Fact>}
    </>
  );
}

/** The light under the pointer moves without React. */
const moveSpot = ({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>) => {
  // The spot is measured from the corner of the tile: with left at 100 and the pointer at 130, --x
  // becomes 30px. Writing the style directly saves a render for each move.
  const { left, top } = currentTarget.getBoundingClientRect();
  currentTarget.style.setProperty('--x', `${clientX - left}px`);
  currentTarget.style.setProperty('--y', `${clientY - top}px`);
};

/** One thing of the library. A click plays it; while many are managed together, it selects. */
export const MaterialCard = memo(
  ({ item, isPreset, isCopying, isSelected, isBatchMode, isNetwork, ...acts }: MaterialCardProps) => {
    // Memo compares props one by one, so a card skips a render only while its item and each of its
    // acts keep their identity.
    const name = item.name || t.unnamed;
    const about = isCodePreset(item) ? item.description : '';
    // The cast merely lets these fields be read from any item; where an item lacks them they are
    // undefined, and the parts that show them must cope with that.
    const { officialScore, isOfficial, updateTime } = item as NetworkPreset & { updateTime?: number | string };
    const updated = formatDate(updateTime);
    // A built-in item in batch mode has its name button disabled and gets no checkbox, so neither
    // way can select it.
    const isFixed = isBatchMode && isPreset;
    const act = isBatchMode ? acts.onSelect : acts.onClick;
    return (
      <MaterialTile
        color={getMaterialColor(item)}
        onPointerMove={moveSpot}
        className={cn(
          'material-card',
          isBatchMode ? 'is-batch' : 'is-playable',
          isSelected && 'is-selected',
          isFixed && 'is-fixed',
        )}
      >
        <MaterialPicture data={item}>
          {isPreset && (
            <Badge>
              <Sparkles />
              {t.builtIn}
            </Badge>
          )}
          {!isBatchMode && (
            <span className="veil">
              <Play />
            </span>
          )}
        </MaterialPicture>
        {isBatchMode && !isPreset && (
          <Checkbox
            name={`${t.select} ${name}`}
            checked={isSelected ?? false}
            onCheckedChange={() => acts.onSelect?.(item)}
          />
        )}
        <div>
          <h2>
            <button type="button" title={name} disabled={isFixed} onClick={() => act?.(item)}>{name}</button>
            <CardMenu item={item} isPreset={isPreset} isCopying={isCopying} {...acts} />
          </h2>
          {about && <p className="about" title={about}>{about}</p>}
          <div className="tags">
            <ScoreTierBadge score={officialScore} />
            {isOfficial && <Badge tone="info">{t.official}</Badge>}
            <Badge tone={`family-${getMaterialColor(item)}`}>{getMaterialTypeLabel(item)}</Badge>
            <span>{kindOf(item)}</span>
          </div>
          <div className="facts">
            {isNetwork && isCodePreset(item) && <NetworkFacts {...item} />}
            {updated && <Fact name={t.updated}>{updated}</Fact>}
          </div>
        </div>
      </MaterialTile>
    );
  },
);
