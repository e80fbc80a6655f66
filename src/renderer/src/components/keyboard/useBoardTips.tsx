/*
 * Two handlers on the board serve its caps, because mouseover and mouseout bubble up to it.
 */
import type { MouseEvent } from 'react';
import { useTips } from '@/components/ui';

const capOf = (target: EventTarget | null) => (target as Element | null)?.closest?.('[data-tip]') ?? null;

const lines = (text: string) => text.split('\n').map((line) => <div key={line}>{line}</div>);

/** The tooltips of all caps of a board, from the `tip` of their looks. */
export function useBoardTips() {
  const tips = useTips();
  return {
    onMouseOver({ target, relatedTarget }: MouseEvent) {
      const cap = capOf(target);
      // Moving between elements inside one cap also fires these events; comparing both ends keeps
      // the tip from starting its delay again.
      if (cap && cap !== capOf(relatedTarget)) tips.show(cap, lines(cap.getAttribute('data-tip')!), { gap: 6, delay: 250 });
    },
    onMouseOut({ target, relatedTarget }: MouseEvent) {
      const cap = capOf(target);
      if (cap && cap !== capOf(relatedTarget)) tips.hide(cap);
    },
  };
}
