import { useRef } from 'react';

/** What was clicked last, if no key has been used since: the mouse need not have left the focus there. */
let clicked: Element | null = null;
globalThis.addEventListener?.('click', ({ target }) => {
  clicked = (target as Element).closest('button, [tabindex]');
}, true);
globalThis.addEventListener?.('keydown', () => {
  clicked = null;
}, true);

/**
 * What opened the dialog. An entry of a menu or list is gone by the time it closes, so the button of that stands for it.
 * When another page came with the click, and asks, the focus is there already.
 */
function opener() {
  const focused = clicked ?? document.activeElement;
  const menu = focused?.closest('[role=menu], [role=listbox]');
  const button = menu && document.getElementById(menu.getAttribute('aria-labelledby') ?? '');
  const found = button ?? focused;
  return found?.closest('.page-slot[hidden]') ? document.activeElement : found;
}

/** Where each dialog was opened from: the next one may be opened by a button in it, which goes with it. */
const places = new WeakMap<EventTarget, Element[]>();

/** An element with all that stands beside and around it on its page, from inside out. */
function placeOf(element: Element | null): Element[] {
  if (!element) return [];
  const opened = places.get(element);
  if (opened || element.matches('.page-slot')) return [element, ...opened ?? []];
  // What comes after an entry takes its place.
  const beside = [element.nextElementSibling, element.previousElementSibling].filter((it) => it !== null);
  return [element, ...beside, ...placeOf(element.parentElement)];
}

const CAN_FOCUS = ':is(button, [tabindex="0"]):not([tabindex="-1"])';

const isUsable = (element: Element) => element.checkVisibility() && !element.matches(':disabled');

/** The nearest control that is still there to be used. */
const nearestIn = (place: Element[]) =>
  place.flatMap((element) => [element as HTMLElement, ...element.querySelectorAll<HTMLElement>(CAN_FOCUS)])
    .find((control) => control.matches(CAN_FOCUS) && isUsable(control));

/**
 * On a page, a key press that takes its own button away, or its use, leaves the focus on what is nearest to it. Whoever
 * uses the mouse has no need of that. Returns what ends it.
 */
export function keepFocusNear(usesMouse: () => boolean): () => void {
  let pressed: Element[] = [];
  const end = new AbortController();
  const early = { capture: true, signal: end.signal };
  addEventListener('keydown', () => {
    pressed = placeOf(document.activeElement);
  }, early);
  const look = () => {
    const [button] = pressed;
    if (usesMouse() || document.activeElement !== document.body) return;
    if (button && isUsable(button)) return;
    nearestIn(pressed.filter((element) => element.closest('.page-slot')))?.focus({ preventScroll: true });
  };
  // A browser takes the focus from a button that was disabled when it has drawn that.
  addEventListener('keyup', () => requestAnimationFrame(() => requestAnimationFrame(look)), early);
  return () => end.abort();
}

/**
 * Gives the focus back where it came from, for dialogs that are opened by state and have no trigger of their own. When
 * that can't be used any more, as after a question about deleting, what is nearest to its place gets the focus. A dialog
 * begins at its first control or at what is marked `data-first`; `autoFocus` would come before the opener is known.
 */
export function useFocusReturn() {
  const from = useRef<Element[]>([]);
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
      const element = from.current[0] as HTMLElement | undefined;
      if (element && isUsable(element)) element.focus({ preventScroll: true });
      else nearestIn(from.current)?.focus();
    },
  };
}
