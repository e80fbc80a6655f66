/*
 * Keeps a single tab stop among the focusable caps of a board. After every render the layout
 * effect picks the stop, and a focus event moves it to the cap that took focus. The arrow handler
 * therefore only calls `focus()`: the focus event that follows does the rest.
 */
import { useLayoutEffect, type FocusEvent, type KeyboardEvent, type RefObject } from 'react';
import { nearestKey, type Direction, type KeySpot } from './nearestKey';

const CAN_FOCUS = '[data-key]:not([aria-disabled])';
const arrows: ReadonlySet<string> = new Set(['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight']);

function moveStop(board: HTMLElement, cap?: HTMLElement | null) {
  for (const other of board.querySelectorAll<HTMLElement>('[data-key][tabindex="0"]')) {
    if (other !== cap) other.tabIndex = -1;
  }
  if (cap) cap.tabIndex = 0;
}

/** Makes a board one tab stop in which the arrows move to the nearest key. React never draws for it. */
export function useBoardFocus(board: RefObject<HTMLElement | null>, keys: readonly KeySpot[]) {
  useLayoutEffect(() => {
    const caps = [...board.current!.querySelectorAll<HTMLElement>(CAN_FOCUS)];
    // A render can remove or disable the cap that held the stop, so the first cap takes over;
    // without it Tab could skip the board.
    moveStop(board.current!, caps.find((cap) => cap.tabIndex === 0) ?? caps[0]);
  });

  return {
    onFocus: ({ target }: FocusEvent<HTMLElement>) => moveStop(board.current!, target.closest<HTMLElement>(CAN_FOCUS)),
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      if (event.repeat && (event.key === 'Enter' || event.key === ' ')) event.preventDefault();
      if (!arrows.has(event.key)) return;
      event.preventDefault();
      const all = [...board.current!.querySelectorAll<HTMLElement>(CAN_FOCUS)];
      const caps = new Map(all.map((cap) => [cap.dataset.key, cap]));
      const from = keys.find(({ id }) => id === (event.target as HTMLElement).dataset.key);
      // Keys without a focusable cap are dropped first, so the lookup below finds an element.
      const to = from && nearestKey(keys.filter(({ id }) => caps.has(id)), from, event.key as Direction);
      if (to) caps.get(to.id)!.focus();
    },
  };
}
