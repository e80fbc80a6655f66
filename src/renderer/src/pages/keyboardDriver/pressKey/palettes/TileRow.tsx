import type { ReactNode, SyntheticEvent } from 'react';
import { useTips } from '@/components/ui';

/** Rounding alone makes a difference of one pixel. */
const isCut = (caption: Element) =>
  caption.scrollWidth > caption.clientWidth + 1 || caption.scrollHeight > caption.clientHeight + 1;

/** What the tile has to say, else its caption if that is too long for it. */
function tipOf(tile: HTMLElement): string | undefined {
  const caption = tile.querySelector(':scope > span');
  return tile.dataset.tip ?? (caption && isCut(caption) ? caption.textContent : undefined);
}

/** Tiles side by side, with a tooltip for those that have a `data-tip` or a caption that is cut off. */
export function TileRow({ children }: { children: ReactNode }) {
  const tips = useTips();
  const show = ({ target }: SyntheticEvent) => {
    const tile = (target as Element).closest<HTMLElement>('.ui-icon-tile');
    const tip = tile && tipOf(tile);
    if (tip) tips.show(tile, tip, { delay: 250 });
    else tips.hide();
  };
  const hide = () => tips.hide();
  return (
    <div className="flex flex-wrap gap-2" onMouseOver={show} onMouseLeave={hide} onFocus={show} onBlur={hide}>
      {children}
    </div>
  );
}
