import type { ReactNode, SyntheticEvent } from 'react';
import { useTips } from '@/components/ui';

const isCut = (caption: Element) =>
  caption.scrollWidth > caption.clientWidth || caption.scrollHeight > caption.clientHeight;

/** Tiles side by side. A caption that is too long for its tile is told in a tooltip. */
export function TileRow({ children }: { children: ReactNode }) {
  const tips = useTips();
  const show = ({ target }: SyntheticEvent) => {
    const tile = (target as Element).closest('.icon-tile');
    const caption = tile?.querySelector(':scope > span');
    if (caption && isCut(caption)) tips.show(tile!, caption.textContent, { delay: 250 });
    else tips.hide();
  };
  const hide = () => tips.hide();
  return (
    <div className="flex flex-wrap gap-2" onMouseOver={show} onMouseLeave={hide} onFocus={show} onBlur={hide}>
      {children}
    </div>
  );
}
