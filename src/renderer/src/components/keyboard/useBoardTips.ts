import type { MouseEvent } from 'react';
import { useTips } from '@/components/ui';

const capOf = (target: EventTarget | null) =>
  target instanceof Element ? target.closest<HTMLElement>('[data-tip]') : null;

/** The tooltips of all caps of a board, from the `tip` of their looks. */
export function useBoardTips() {
  const tips = useTips();
  return {
    onMouseOver({ target, relatedTarget }: MouseEvent) {
      const cap = capOf(target);
      if (cap && cap !== capOf(relatedTarget)) tips.show(cap, cap.dataset.tip, { gap: 6, delay: 250 });
    },
    onMouseOut({ target, relatedTarget }: MouseEvent) {
      const cap = capOf(target);
      if (cap && cap !== capOf(relatedTarget)) tips.hide(cap);
    },
  };
}
