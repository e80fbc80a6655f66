let isByMouse = false;

/** Until Tab is pressed: any other key may be one that is tried. */
export const usesMouse = () => isByMouse;

const isOnDevicePage = () => location.hash.startsWith('#/keyboard-driver');

const QUESTION = '.ui-dialog[role=alertdialog]';
/** A time that is sent only when it is confirmed: no key does harm there, and arrows reach what a mouse can't. */
const HARMLESS = '.timed-content [role=slider]';
/** What a key could press or move there. Menus and lists float beside these, and hear every key. */
const CONTROLS =
  `:is(.root-layout, .ui-dialog, .ui-sheet) :is(button, a), .root-layout [tabindex="0"]:not(${HARMLESS})`;

/**
 * Whoever tries the keys that he has just set, or those of the keyboard that he has just chosen, types into the window. So
 * on the device pages the mouse leaves the focus only in fields, and Tab goes on from where it was pressed. In a dialog the
 * frame has the focus. There Enter means the main button of a question, on all pages, but never a red one. Returns what
 * ends it.
 */
export function freeTriedKeys(): () => void {
  const end = new AbortController();
  const { signal } = end;
  const early = { signal, capture: true };
  addEventListener('pointerdown', () => {
    isByMouse = true;
  }, early);
  // A press by a screen reader counts no clicks.
  addEventListener('mousedown', ({ detail }) => {
    if (detail === 0) isByMouse = false;
  }, early);
  const freeFocus = () => {
    const control = document.activeElement as HTMLElement | null;
    if (!isByMouse || !control?.matches(isOnDevicePage() ? CONTROLS : `${QUESTION} button`)) return false;
    const frame = control.closest<HTMLElement>('.ui-dialog, .ui-sheet');
    if (frame) frame.focus();
    else control.blur();
    return true;
  };
  // Behind the window, where keys are taken that are recorded or measured; before the dialogs, which Tab leads round.
  document.addEventListener('keydown', (event) => {
    if (event.key === 'Tab') isByMouse = false;
    // It was on its way to the button that the mouse holds. Escape ends a drag.
    if (freeFocus() && event.key !== 'Escape') event.stopPropagation();
  }, early);
  // Without the focus a button that is held would not look pressed.
  addEventListener('focusin', ({ target }) => {
    if (!(target as Element).matches('button:active')) freeFocus();
  }, { signal });
  addEventListener('keydown', (event) => {
    const { key } = event;
    const target = event.target as HTMLElement;
    if (key === 'Enter' && target.matches(QUESTION)) target.querySelector<HTMLElement>('.acts > .primary')?.click();
    if (!isByMouse || !isOnDevicePage()) return;
    if (key === ' ' && target === document.body) event.preventDefault(); // it would scroll the page
    if (['Enter', 'Escape'].includes(key) && target.matches('.root-layout input')) target.blur();
  }, { signal });
  // No "mouseup" follows where a list has opened by the press; behind a finger the focus comes only after this.
  addEventListener('pointerup', freeFocus, early);
  addEventListener('mouseup', (event) => {
    freeFocus();
    // The side buttons of a mouse, which keys can press too, go back and forward in the history.
    if (event.button > 2 && isOnDevicePage()) event.preventDefault();
  }, early);
  return () => end.abort();
}
