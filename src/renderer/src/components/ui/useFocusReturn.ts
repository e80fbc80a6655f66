import { useRef } from 'react';

/** What was clicked last, if no key has been used since: the mouse need not have left the focus there. */
let clicked: Element | null = null;
globalThis.addEventListener?.('click', ({ target }) => {
  clicked = (target as Element).closest('button, [tabindex]');
}, true);
globalThis.addEventListener?.('keydown', () => {
  clicked = null;
}, true);

/** What opened the dialog. A menu's entry is gone by the time it closes, so the menu's button stands for it. */
function opener() {
  const focused = clicked ?? document.activeElement;
  const menu = focused?.closest('[role=menu]');
  const element = menu ? document.getElementById(menu.getAttribute('aria-labelledby') ?? '') : focused;
  return element as HTMLElement | null;
}

/** Where each dialog was opened from: the next one may be opened by a button in it, which goes with it. */
const places = new WeakMap<EventTarget, HTMLElement[]>();

/** The opener with all that stands around it, from inside out. */
function placeOf(element: HTMLElement | null): HTMLElement[] {
  return element ? [element, ...places.get(element) ?? placeOf(element.parentElement)] : [];
}

const CAN_FOCUS = ':is(button, [tabindex="0"]):not([tabindex="-1"], :disabled)';
const firstOf = (place: HTMLElement) => place.matches(CAN_FOCUS) ? place : place.querySelector<HTMLElement>(CAN_FOCUS);

const neighbour = (around: HTMLElement[]) => around.filter(({ isConnected }) => isConnected).map(firstOf).find(Boolean);

/**
 * On a page, a key press that takes its own button away, or its use, leaves the focus on what is nearest to it. Whoever
 * uses the mouse has no need of that. Returns what ends it.
 */
export function keepFocusNear(usesMouse: () => boolean): () => void {
  let pressed: HTMLElement[] = [];
  const end = new AbortController();
  const early = { capture: true, signal: end.signal };
  addEventListener('keydown', () => {
    pressed = placeOf(document.activeElement as HTMLElement);
  }, early);
  const look = () => {
    const [button, ...around] = pressed;
    if (usesMouse() || document.activeElement !== document.body) return;
    if (button?.isConnected && !button.matches(':disabled')) return;
    const places = around.filter((place) => place.closest('.page-slot'));
    const siblings = button?.isConnected ? [...places[0]?.children ?? []] as HTMLElement[] : [];
    const before = siblings.slice(0, siblings.indexOf(button!)).findLast((sibling) => sibling.matches(CAN_FOCUS));
    (before ?? neighbour(places))?.focus({ preventScroll: true });
  };
  // A browser takes the focus from a button that was disabled when it has drawn that.
  addEventListener('keyup', () => requestAnimationFrame(() => requestAnimationFrame(look)), early);
  return () => end.abort();
}

/**
 * Gives the focus back where it came from, for dialogs that are opened by state and have no trigger of their own. When
 * the dialog took that away, as a question about deleting does, what is nearest to its place gets the focus. A dialog
 * begins at its first control or at what is marked `data-first`; `autoFocus` would come before the opener is known.
 */
export function useFocusReturn() {
  const from = useRef<HTMLElement[]>([]);
  return {
    onOpenAutoFocus: (event: Event) => {
      from.current = placeOf(opener());
      places.set(event.currentTarget!, from.current);
      const first = (event.currentTarget as Element).querySelector<HTMLElement>('[data-first]');
      if (!first) return;
      event.preventDefault();
      first.focus();
    },
    onCloseAutoFocus: (event: Event) => {
      event.preventDefault();
      const [element, ...around] = from.current;
      (element?.isConnected ? element : neighbour(around))?.focus({ preventScroll: true });
    },
  };
}
