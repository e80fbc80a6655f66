import type { KeyInput } from '../wire';
import { connection } from './connection';

/** Tells the host what Electron's window notices by itself: the first picture, links that leave the page, shortcuts. */
export function watchWindow(): void {
  addEventListener('load', () => requestAnimationFrame(() => connection.tell({ name: 'shown' })));
  addEventListener('keydown', tellShortcut, true);
  for (const click of ['click', 'auxclick'] as const) addEventListener(click, stopNewWindow);
  window.open = (url) => {
    askForWindow(String(url ?? 'about:blank'));
    return null;
  };
  window.navigation?.addEventListener('navigate', stopLeaving);
  addEventListener('pointerdown', startMoving);
  connection.on('unload', askToUnload);
}

/** Chromium asks a page only after a person has touched it, and then that person too. */
function askToUnload(): void {
  connection.tell({ name: 'unload', refused: !dispatchEvent(new Event('beforeunload', { cancelable: true })) });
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

/** Electron moves a window by the regions that its page marks; an application window of Chromium needs a hand. */
function startMoving(down: PointerEvent): void {
  if (down.button !== 0 || !(down.target instanceof Element) || !isDragRegion(down.target)) return;
  const left = down.screenX - window.screenX;
  const top = down.screenY - window.screenY;
  const move = (event: PointerEvent) => window.moveTo(event.screenX - left, event.screenY - top);
  const stop = () => removeEventListener('pointermove', move);
  down.target.setPointerCapture(down.pointerId);
  addEventListener('pointermove', move);
  addEventListener('pointerup', stop, { once: true });
  addEventListener('pointercancel', stop, { once: true });
}

function isDragRegion(element: Element | null): boolean {
  for (let at = element; at; at = at.parentElement) {
    const region = getComputedStyle(at).getPropertyValue('-webkit-app-region');
    if (region === 'drag' || region === 'no-drag') return region === 'drag';
  }
  return false;
}
