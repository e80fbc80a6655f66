let isByMouse = false;

/** Until Tab is pressed: any other key may be one that is tried. */
export const usesMouse = () => isByMouse;

const isOnDevicePage = () => location.hash.startsWith('#/keyboard-driver');

/** What a tried key would press or move. Menus and open lists float beside these, and hear every key. */
const CONTROLS = ':is(.root-layout, .ui-dialog, .ui-sheet) :is(button, a), .root-layout [tabindex="0"]';
const OF_QUESTION = '.ui-dialog[role=alertdialog] button';

/** Tab goes on from there all the same. */
function letGo(element: HTMLElement) {
  const frame = element.closest<HTMLElement>('.ui-dialog, .ui-sheet');
  if (frame) frame.focus();
  else element.blur();
}

/**
 * Whoever tries the keys that he has just set, or those of the keyboard that he has just chosen, types into the window. So
 * on the device pages the mouse leaves the focus only in fields, and in a question nowhere. Returns what ends it.
 */
export function freeTriedKeys(): () => void {
  const end = new AbortController();
  const { signal } = end;
  const early = { signal, capture: true };
  addEventListener('pointerdown', () => {
    isByMouse = true;
  }, early);
  // Behind the window, where keys are taken that are recorded or measured; before the dialogs, which move the focus by Tab.
  document.addEventListener('keydown', ({ key }) => {
    if (key === 'Tab') isByMouse = false;
  }, early);
  addEventListener('focusin', ({ target }) => {
    const control = target as HTMLElement;
    if (isByMouse && control.matches(isOnDevicePage() ? CONTROLS : OF_QUESTION)) letGo(control);
  }, { signal });
  addEventListener('keydown', (event) => {
    const target = event.target as HTMLElement;
    if (!isByMouse || !isOnDevicePage()) return;
    if (event.key === ' ' && target === document.body) event.preventDefault(); // it would scroll the page
    if (['Enter', 'Escape'].includes(event.key) && target.matches('.root-layout input')) target.blur();
  }, { signal });
  // The side buttons of a mouse, which keys can press too, go back and forward in the history.
  addEventListener('mouseup', (event) => {
    if (event.button > 2 && isOnDevicePage()) event.preventDefault();
  }, early);
  return () => end.abort();
}
