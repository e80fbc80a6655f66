/*
 * Drives waitForPage with a fake window, a fake app and fake timers, so that seconds of waiting
 * pass at once. BusyWindow refuses to unload while `writing` is true, and each refusal reaches the
 * code under test as will-prevent-unload, which then asks again by close or quit. Tests change
 * `writing`, the count of answers or the speed of `close` and look at `gone`. The app and the
 * state module are shared by all tests, so the hooks reset what they use of them.
 */
import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, type Mock, test, vi } from 'vitest';
import { state } from '../state';
import { waitForPage } from './patience';

const { app } = vi.hoisted(() => ({ app: {} as EventEmitter & { quit: Mock<() => void> } }));
vi.mock('electron', () => ({ app }));

/** A window whose page refuses to go, as long as it writes. */
class BusyWindow extends EventEmitter {
  webContents = new EventEmitter();
  writing = true;
  gone = false;
  isDestroyed = () => this.gone;

  close = () => {
    this.emit('close');
    this.gone = this.unload();
    if (this.gone) this.emit('closed');
  };

  unload = (): boolean => {
    const preventDefault = vi.fn();
    if (this.writing) this.webContents.emit('will-prevent-unload', { preventDefault });
    // As in Electron, preventDefault on this event overrules the page and lets it go.
    return !this.writing || preventDefault.mock.calls.length > 0;
  };
}

let window: BusyWindow;
beforeEach(() => {
  vi.useFakeTimers();
  // The methods of an emitter sit on its prototype, which Object.assign does not copy from an
  // instance, so the prototype is named too. The copy also drops the listeners of the test before.
  Object.assign(app, new EventEmitter(), EventEmitter.prototype, {
    quit: vi.fn(() => {
      app.emit('before-quit');
      window.close();
    }),
  });
  window = new BusyWindow();
  waitForPage(window as never);
});
afterEach(() => {
  state.hidService = null;
  vi.useRealTimers();
});

test('a window closes as soon as its page has written, and after two seconds whatever the page says', () => {
  window.close();
  vi.advanceTimersByTime(500);
  expect(window.gone).toBe(false);
  window.writing = false;
  vi.advanceTimersByTime(100);
  expect(window.gone).toBe(true);

  // 2000 ms at 50 ms a step are 40 refusals. The first comes at 0 ms and the last at 39 * 50 =
  // 1950 ms, between the two looks.
  window = new BusyWindow();
  waitForPage(window as never);
  window.close();
  vi.advanceTimersByTime(1900);
  expect(window.gone).toBe(false);
  vi.advanceTimersByTime(200);
  expect(window.gone).toBe(true);
  expect(app.quit).not.toHaveBeenCalled();
});

// Columns: name, ms between answers, ms until they cease, ms the window must stay. For the
// sleeper, the answer at 2000 ms is seen at 2040 ms, where 3 refusals are left; they become 20,
// and the window goes at 3085 ms, before the next answer at 4000 ms.
test.each([
  ['answers its change, and no longer', 200, 5000, 5000],
  ['never ceases to answer, and no longer than a minute', 200, Infinity, 60_000],
  ['sleeps, and is asked whether it is awake, no longer than for a silent one', 2000, Infinity, 2000],
])('a window waits for a keyboard that %s', (_, every, answersFor, stays) => {
  const hid = { answers: 0 };
  state.hidService = hid as never;
  window.close = () => {
    window.emit('close');
    setTimeout(() => {
      window.gone = window.unload();
    }, 5);
  };
  window.close();
  const start = performance.now();
  setInterval(() => {
    if (performance.now() - start <= answersFor) hid.answers += 1;
  }, every);
  vi.advanceTimersByTime(stays);
  expect(window.gone).toBe(false);
  vi.advanceTimersByTime(1200);
  expect(window.gone).toBe(true);
});

// Each click replaces the pending question. Without that, four chains would use up the 40 refusals
// side by side.
test('an impatient user does not shorten the time of the page', () => {
  for (let click = 0; click < 4; click++) {
    window.close();
    vi.advanceTimersByTime(20);
  }
  vi.advanceTimersByTime(1500);
  expect(window.gone).toBe(false);
});

// Refusals are counted, not time: in 7000 ms this page has used only 4 of its 40.
test('a page that answers late keeps its window until it has written', () => {
  window.close = () => {
    window.emit('close');
    setTimeout(() => {
      window.gone = window.unload();
    }, 1500);
  };
  window.close();
  vi.advanceTimersByTime(7000);
  expect(window.gone).toBe(false);
  window.writing = false;
  vi.advanceTimersByTime(1600);
  expect(window.gone).toBe(true);
});

test('a quit that the page has stopped goes on, a reload does not', () => {
  expect(window.unload()).toBe(false);
  vi.advanceTimersByTime(3000);
  expect(window.gone).toBe(false);

  // The first quit is refused, and the repeated question is a quit again, hence two calls.
  app.quit();
  window.writing = false;
  vi.advanceTimersByTime(100);
  expect(window.gone).toBe(true);
  expect(app.quit).toHaveBeenCalledTimes(2);
});

test('a page that first asks its user keeps its window, but no program from its end', () => {
  expect(state.stopClosing()).toBe(false);
  state.restarts = true;
  window.close();
  expect(state.stopClosing()).toBe(true);
  expect(state.restarts).toBe(true);
  expect(state.stopClosing()).toBe(false);
  expect(state.restarts).toBe(false);
  vi.advanceTimersByTime(3000);
  expect(window.gone).toBe(false);

  app.quit();
  expect(state.stopClosing()).toBe(false);
  vi.advanceTimersByTime(2100);
  expect(window.gone).toBe(true);
});
