/*
 * Checks the rules that fence in the page: where links and navigation may lead, which keys zoom,
 * which origins and permissions are accepted, and when a covered window is reported. Each rule is
 * attached to a small fake of the Electron object it needs, then the fake emits the event or calls
 * the handler it was given. What counts is the visible outcome: a prevented event, an answer, a
 * zoom level or a sent message.
 */
import { EventEmitter } from 'node:events';
import { afterEach, expect, test, vi } from 'vitest';
import { keepToPage } from './navigation';
import { watchOcclusion } from './occlusion';
import { isOwnOrigin, limitRequests } from './permissions';
import { applyShortcuts } from './shortcuts';

/**
 * vi.mock is moved above the imports, so its factory can only use what vi.hoisted has made before
 * them.
 */
const { shell } = vi.hoisted(() => ({ shell: { openExternal: vi.fn(async () => {}) } }));
vi.mock('electron', () => ({ shell, app: {} }));

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Hands the rules of keepToPage to a page at `address`. A navigation counts as followed when
 * nobody prevented it.
 */
function page(address: string) {
  let openWindow: (details: { url: string }) => { action: string };
  const contents = Object.assign(new EventEmitter(), {
    getURL: () => address,
    setWindowOpenHandler: (handler: typeof openWindow) => {
      openWindow = handler;
    },
  });
  keepToPage(contents as never);
  return {
    follows(url: string) {
      const preventDefault = vi.fn();
      contents.emit('will-navigate', { url, preventDefault });
      return preventDefault.mock.calls.length === 0;
    },
    openWindow: (url: string) => openWindow({ url }),
  };
}

test('links leave for the browser only as web or mail addresses, and no window opens', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { openWindow } = page('file:///app/index.html');
  // The last three fail in two ways: file: and settings: parse but are not listed schemes, while
  // the last is no URL at all.
  const addresses = ['https://example.org/', 'mailto:a@example.org', 'file:///etc/passwd', 'settings:', 'no address'];
  for (const address of addresses) expect(openWindow(address)).toEqual({ action: 'deny' });
  expect(shell.openExternal.mock.calls).toEqual([['https://example.org/'], ['mailto:a@example.org']]);
});

test('Ctrl with +, - and 0 enlarges the page, and no other key does', () => {
  let level = 0;
  const webContents = Object.assign(new EventEmitter(), {
    getZoomLevel: () => level,
    setZoomLevel: (next: number) => {
      level = next;
    },
  });
  applyShortcuts({ webContents } as never);
  const press = (key: string, control = true) => {
    webContents.emit('before-input-event', {}, { type: 'keyDown', key, control });
    return level;
  };
  // The level carries over from press to press: 0.5, 1, back to 0.5, unchanged by the two keys
  // that do not count, then 0.
  expect([press('+'), press('='), press('-'), press('-', false), press('a'), press('0')]).toEqual([
    0.5,
    1,
    0.5,
    0.5,
    0.5,
    0,
  ]);
});

test('the page may reload and no other page may replace it', () => {
  const { follows } = page('file:///app/index.html#/hub');
  expect(follows('file:///app/index.html#/settings')).toBe(true);
  // The .bak name begins with the page's own address, so a comparison by prefix would let it
  // through.
  for (const other of ['file:///app/index.html.bak', 'file:///tmp/dropped.html', 'https://example.org/']) {
    expect(follows(other)).toBe(false);
  }
});

// The host must match whole: localhost.evil.example only begins like a local one. Plain http is
// accepted for local hosts, https for none.
test.each([
  ['file://', true],
  ['file:///', true],
  ['http://localhost:5173', true],
  ['https://localhost', false],
  ['http://localhost.evil.example', false],
  ['https://example.org', false],
  ['', false],
])("%s as the page's own origin: %s", (origin, own) => {
  expect(isOwnOrigin(origin)).toBe(own);
});

test.each([
  ['media', 'file:///app/index.html#/preview', true, true],
  ['display-capture', 'file:///app/index.html', true, true],
  ['geolocation', 'file:///app/index.html', true, false],
  ['openExternal', 'file:///app/index.html', true, false],
  ['media', 'https://example.org/', true, false],
  ['media', 'file:///app/index.html', false, false],
])('a request for %s from %s, main frame %s: %s', (permission, requestingUrl, isMainFrame, granted) => {
  const answer = vi.fn();
  // Asks the handler as soon as it is registered, so limitRequests has already answered when it
  // returns.
  const setPermissionRequestHandler = (ask: (...args: unknown[]) => void) =>
    ask({}, permission, answer, { isMainFrame, requestingUrl });
  limitRequests({ setPermissionRequestHandler } as never);
  expect(answer.mock.calls).toEqual([[granted]]);
});

test('a covered window is reported once, and not while it is minimised', () => {
  vi.useFakeTimers();
  const window = {
    covered: false,
    minimized: false,
    isOccluded: () => window.covered,
    isMinimized: () => window.minimized,
    isDestroyed: () => false,
  };
  const send = vi.fn();
  const stop = watchOcclusion(window as never, send);
  // 1000 ms hold two checks of 500 ms, so a state reported twice would show up here. The splice
  // empties the record for the next look.
  const look = (change: Partial<typeof window>) => {
    Object.assign(window, change);
    vi.advanceTimersByTime(1000);
    return send.mock.calls.splice(0).flat();
  };
  expect(look({})).toEqual([]);
  expect(look({ covered: true })).toEqual(['window-minimized']);
  // Nothing is compared while minimised, so the uncovering is remembered as still to be told and
  // is sent at the next look.
  expect(look({ covered: false, minimized: true })).toEqual([]);
  expect(look({ minimized: false })).toEqual(['window-restored']);
  stop();
  expect(look({ covered: true })).toEqual([]);
});
