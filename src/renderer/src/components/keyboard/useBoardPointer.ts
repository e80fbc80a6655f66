import { useRef, type MouseEvent } from 'react';
import type { BoardKey } from './placement';
import type { BoardSpot, PaintHandlers } from './usePaintSelection';

/** The cap that an element belongs to, unless it takes no input. */
export function spotOf(keys: readonly BoardKey[], hit: EventTarget): (BoardSpot & { cap: HTMLElement }) | null {
  const element = hit as Element;
  const cap = element.closest<HTMLElement>('[data-key]:not([aria-disabled])');
  const key = cap && keys.find(({ id }) => id === cap.dataset.key);
  if (!key) return null;
  const light = element.closest<HTMLElement>('[data-light]')?.dataset.light;
  return { cap, key, light: light === undefined ? undefined : Number(light) };
}

/** Listens once for all caps of a board: clicks, and painting with a button held. */
export function useBoardPointer(
  keys: readonly BoardKey[], paint?: PaintHandlers, onPress?: (key: BoardKey, clicks: number) => void,
) {
  const reached = useRef('');

  /** Gives the spot only when the pointer has just come to it. */
  const arrive = ({ target }: MouseEvent) => {
    const spot = spotOf(keys, target);
    const name = spot ? `${spot.key.id}/${spot.light}` : '';
    if (name === reached.current) return null;
    reached.current = name;
    return spot;
  };

  return {
    onMouseDown(event: MouseEvent) {
      event.preventDefault(); // selects no text, and leaves the focus where it is
      reached.current = '';
      const spot = arrive(event);
      if (spot) paint?.start(spot);
    },
    onMouseOver(event: MouseEvent) {
      const spot = paint && event.buttons ? arrive(event) : null;
      if (spot) paint!.enter(spot);
    },
    onMouseUp({ target }: MouseEvent) {
      const spot = paint?.release && spotOf(keys, target);
      if (spot) paint!.release!(spot);
    },
    onClick({ target, detail }: MouseEvent) {
      const spot = onPress && spotOf(keys, target);
      if (spot) onPress!(spot.key, detail);
    },
  };
}
