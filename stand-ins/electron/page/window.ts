import type { KeyInput } from '../wire';
import { connection } from './connection';

/** So many pixels a hand may move that only clicks. */
const CLICK_MOVES = 4;

/** Tells the host what Electron's window notices by itself: the first picture, links that leave the page, shortcuts. */
export function watchWindow(): void {
  addEventListener('load', () => requestAnimationFrame(() => connection.tell({ name: 'shown' })));
  addEventListener('keydown', tellShortcut, true);
  addEventListener('keydown', (event) => isBrowserCommand(event) && event.preventDefault(), true);
  addEventListener('contextmenu', (event) => event.preventDefault(), true);
  // The side buttons of a mouse would go back to the empty page that was there before.
  addEventListener('mouseup', (event) => event.button > 2 && event.preventDefault(), true);
  for (const click of ['click', 'auxclick'] as const) addEventListener(click, stopNewWindow);
  for (const reach of ['pointerover', 'focusin']) addEventListener(reach, hideAddress);
  window.open = (url) => {
    askForWindow(String(url ?? 'about:blank'));
    return null;
  };
  window.navigation?.addEventListener('navigate', stopLeaving);
  addEventListener('pointerdown', startMoving);
  addEventListener('dblclick', ({ target }) => isBar(target) && connection.tell({ name: 'bar-double-clicked' }));
  connection.on('unload', askToUnload);
  addEventListener('beforeunload', tellIfRefused);
}

let isReload = false;

/** Chromium lets nothing happen in the page while it asks the person whether to leave. This follows only where it stays. */
function tellIfRefused({ isTrusted }: Event): void {
  if (isTrusted && !isReload) setTimeout(() => connection.tell({ name: 'stayed' }));
  isReload = false;
}

/** Chromium asks a page only after a person has touched it, and then that person too. */
function askToUnload(): void {
  connection.tell({ name: 'unload', refused: !dispatchEvent(new Event('beforeunload', { cancelable: true })) });
}

/**
 * Chromium shows where a link leads, and the page's address is its key. The page follows its links by itself, so to the
 * browser they may lead nowhere.
 */
function hideAddress({ target }: Event): void {
  if (target instanceof Element) target.closest('a[href^="#"]')?.setAttribute('href', 'http://');
}

const askForWindow = (url: string) => connection.tell({ name: 'open', url: new URL(url, location.href).href });

function stopNewWindow(event: MouseEvent): void {
  const link = event.target instanceof Element ? event.target.closest<HTMLAnchorElement>('a[href]') : null;
  const isHeld = event.ctrlKey || event.metaKey || event.shiftKey;
  const wantsWindow = link && (link.target === '_blank' || event.button === 1 || isHeld);
  if (!wantsWindow || event.defaultPrevented || event.button === 2) return;
  event.preventDefault();
  askForWindow(link.href);
}

/** The host decides; if it lets the page go, it moves the window itself. */
function stopLeaving(event: NavigateEvent): void {
  const { url, sameDocument } = event.destination;
  isReload = event.navigationType === 'reload';
  if (sameDocument || event.navigationType === 'reload' || event.downloadRequest !== null || !event.cancelable) return;
  event.preventDefault();
  connection.tell({ name: 'navigate', url });
}

function tellShortcut(event: KeyboardEvent): void {
  const { key, code, repeat, ctrlKey, shiftKey, altKey, metaKey } = event;
  if (!ctrlKey && !metaKey && !/^F\d+$/.test(key)) return;
  const input: KeyInput = {
    type: 'keyDown',
    key,
    code,
    isAutoRepeat: repeat,
    control: ctrlKey,
    shift: shiftKey,
    alt: altKey,
    meta: metaKey,
  };
  connection.tell({ name: 'key', input });
}

/**
 * Electron's window has no shortcuts but those that edit texts and enlarge the page, so whoever tries his keys there
 * closes, prints, searches and reloads nothing.
 */
function isBrowserCommand({ key, keyCode, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean {
  if (/^(F\d+|Browser.+)$/.test(key)) return key !== 'F12' && !(key === 'F10' && shiftKey);
  if (altKey) return /^(ArrowLeft|ArrowRight|Home)$/.test(key);
  if (!ctrlKey && !metaKey) return key === 'Escape' && shiftKey;
  if (key.length > 1) return key === 'Tab' || (key === 'Delete' && shiftKey);
  // Like Chromium, by the Latin letter of the key, whatever alphabet is in use.
  return !/[+=0-]/.test(key) && !(shiftKey ? 'VZ' : 'ACVXYZ').includes(String.fromCharCode(keyCode));
}

/** Electron moves a window by the regions that its page marks; an application window of Chromium needs a hand. */
function startMoving(down: PointerEvent): void {
  if (down.button !== 0 || !isBar(down.target)) return;
  // A maximised window becomes smaller under the hand.
  const share = (down.screenX - window.screenX) / window.outerWidth;
  const top = down.screenY - window.screenY;
  // Where its corner lies between two points of the screen, Chromium makes the window larger with each move.
  const step = devicePixelRatio % 1 ? 4 : 1;
  let isPulled = false;
  const move = ({ screenX, screenY }: PointerEvent) => {
    if (!isPulled && Math.hypot(screenX - down.screenX, screenY - down.screenY) < CLICK_MOVES) return;
    if (!isPulled) connection.tell({ name: 'bar-pulled' });
    isPulled = true;
    const [left, upper] = [screenX - share * window.outerWidth, screenY - top];
    window.moveTo(left - (left % step), upper - (upper % step));
  };
  const stop = () => removeEventListener('pointermove', move);
  down.target.setPointerCapture(down.pointerId);
  addEventListener('pointermove', move);
  addEventListener('pointerup', stop, { once: true });
  addEventListener('pointercancel', stop, { once: true });
}

function isBar(target: EventTarget | null): target is Element {
  for (let at = target instanceof Element ? target : null; at; at = at.parentElement) {
    const region = getComputedStyle(at).getPropertyValue('-webkit-app-region');
    if (region === 'drag' || region === 'no-drag') return region === 'drag';
  }
  return false;
}
