import { useRef, type MouseEvent as ReactMouseEvent } from 'react';
import type { PlacedKey } from './placement';
import type { BoardSpot, PaintHandlers } from './usePaintSelection';

/** The cap that an element belongs to, unless it takes no input. What a press on a refused one means, its page decides. */
export function spotOf(keys: readonly PlacedKey[], hit: EventTarget): (BoardSpot & { cap: HTMLElement }) | null {
  const element = hit as Element;
  const cap = element.closest<HTMLElement>('[data-key]:is(:not([aria-disabled]), .is-inert)');
  const key = cap && keys.find(({ id }) => id === cap.dataset.key);
  if (!key) return null;
  const light = element.closest<HTMLElement>('[data-light]')?.dataset.light;
  return { cap, key, light: light === undefined ? undefined : Number(light) };
}

type Place = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** Nothing on a board is narrower, in pixels. */
const STRIDE = 6;

/** What the pointer passed on its way: a quick hand crosses several caps between two reports of the browser. */
function* elementsBetween(from: Place, to: Place) {
  const [x, y] = [to.clientX - from.clientX, to.clientY - from.clientY];
  const strides = Math.max(1, Math.ceil(Math.hypot(x, y) / STRIDE));
  for (let at = 1; at <= strides; at++) {
    const share = at / strides;
    const element = document.elementFromPoint(from.clientX + share * x, from.clientY + share * y);
    if (element) yield element;
  }
}

/** Listens once for all caps of a board: clicks, and painting with a button held. */
export function useBoardPointer(
  keys: readonly PlacedKey[],
  paint?: PaintHandlers,
  onPress?: (key: PlacedKey, clicks: number) => void,
) {
  const reached = useRef('');

  /** Gives the spot only when the pointer has just come to it. */
  const arrive = (element: EventTarget) => {
    const spot = spotOf(keys, element);
    const name = spot ? `${spot.key.id}/${spot.light}` : '';
    if (name === reached.current) return null;
    reached.current = name;
    return spot;
  };

  /** Follows the pointer until its button is released, also outside the board. */
  const follow = (board: Element, start: Place, { enter }: PaintHandlers) => {
    let last = start;
    const end = new AbortController();
    const move = (event: MouseEvent) => {
      if (!event.buttons) return end.abort();
      for (const element of elementsBetween(last, event)) {
        const spot = arrive(board.contains(element) ? element : board);
        if (spot) enter(spot);
      }
      last = event;
    };
    window.addEventListener('mousemove', move, { signal: end.signal });
    window.addEventListener('mouseup', () => end.abort(), { signal: end.signal });
  };

  return {
    onMouseDown(event: ReactMouseEvent) {
      reached.current = '';
      const spot = paint && arrive(event.target);
      if (!spot) return;
      paint!.start(spot);
      follow(event.currentTarget, event.nativeEvent, paint!);
    },
    onClick({ target, detail }: ReactMouseEvent) {
      const spot = onPress && spotOf(keys, target);
      if (spot) onPress!(spot.key, detail);
    },
  };
}
