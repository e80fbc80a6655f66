/*
 * Plays a virtual keyboard against the device layer and checks when its reports lead to new
 * readings. The keyboard is opened under the real clock and the timers are faked afterwards, so a
 * test can step through the quiet time exactly while reports and refreshes still run on real
 * `setImmediate` turns. What was read is taken from the log of the wire, the outcome from the
 * stores or the keyboard's memory.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { edits, open, plugIn, rack } from '../../../../../tests/support/deviceLayer';
import { useActiveDeviceStore } from '@/store/activeDevice';
import {
  runFullRefreshWithDriverSync,
  useFunctionalAreaStore,
  useKeyboardStore,
  useOnBoardStore,
} from '@/store/device';

const SETTINGS = 0x14;
const TRAVEL = 0x38;
const QUIET = 300;

/** Lets everything run that waits for no clock: reports on their way, whole refreshes. */
async function settle() {
  for (let task = 0; task < 1000; task++)
    await new Promise((resolve) => {
      setImmediate(resolve);
    });
}

/**
 * Settles first, so that reports on their way have set their timers before the clock moves, and
 * again, so that what those timers began can end.
 */
async function pause(ms: number) {
  await settle();
  await vi.advanceTimersByTimeAsync(ms);
  await settle();
}

let keyboard: VirtualKeyboard;

/** The areas that were read since `since`, in order. */
const readSince = (since: number) =>
  keyboard.wire.log(since)
    .filter(({ from, hex }) => from === 'host' && hex.startsWith('06'))
    .map(({ hex }) => hex.slice(2, 4)).filter((command, at, all) => command !== all[at - 1]);
const now = () => keyboard.wire.log().at(-1)!.n + 1;
const announce = (type: number) =>
  keyboard.send('sync', Uint8Array.from({ length: 64 }, (_, at) => [7, type, 0x10][at] ?? 0));

async function start(productId: number) {
  keyboard = plugIn({ productId });
  await open(keyboard);
  const sinceStart = performance.now();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] });
  // The faked `performance` starts at zero; without this step, times noted during the opening
  // would lie in the future.
  vi.advanceTimersByTime(sinceStart);
}

beforeEach(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

afterEach(() => {
  vi.useRealTimers();
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const one of rack.keyboards) one.unplug();
});

test('a burst of reports is answered once, when it has ended; other kinds on their own', async () => {
  await start(12924);
  const since = now();
  for (const value of [1, 2, 3]) {
    keyboard.change(SETTINGS, [value], { offset: 2, report: true });
    await pause(100);
  }
  announce(9);
  announce(6);
  expect(readSince(since)).toEqual([]);
  // The changes at 0, 100 and 200 ms leave one timer, due at 500; the announcements at 300 are due
  // at 600. This stops at 550, between the two.
  await pause(QUIET - 50);
  expect(readSince(since)).toEqual(['14', '23']);
  expect(useFunctionalAreaStore.getState().currentFunctionalAreaData[2]).toBe(3);
  await pause(150);
  expect(readSince(since)).toEqual(['14', '23', '3c']);
  announce(1);
  await pause(50);
  useActiveDeviceStore.getState().setConnectedDeviceId(null);
  await pause(QUIET);
  expect(readSince(since)).toEqual(['14', '23', '3c']);
});

test('a change made on the keyboard survives an edit that comes before it is read back', async () => {
  await start(12924);
  keyboard.change(TRAVEL, [77], { offset: 20, report: true });
  await pause(10);
  // Only 10 ms have passed, so nothing has been read back yet. The 77 survives because the report
  // itself drops the held copy; an old copy would write the former byte back.
  await edits.edit(['keyTravelArea'], (kb) => kb.write('keyTravelArea', kb.bytes('keyTravelArea').with(0, 99)));
  expect([keyboard.memory.area(TRAVEL)![0], keyboard.memory.area(TRAVEL)![20]]).toEqual([99, 77]);
});

test.each([
  ['chosen on the keyboard right after a refresh', 1],
  ['that the keyboard names before it holds its settings', 0],
])('a profile %s is shown when the quiet time is over, whatever the clock says', async (_which, profile) => {
  await start(12913);
  await runFullRefreshWithDriverSync(useActiveDeviceStore.getState().connectedDeviceId!, () => false);
  await settle();
  const since = now();
  vi.setSystemTime(0);
  keyboard.change(0x30, [profile], { report: true });
  // Changed without a report of its own, so it reaches the store only through a full refresh.
  keyboard.memory.area(0x17)![2] = 9;
  await pause(700);
  // The debounce of 300 ms is over by now, but the refresh just before still holds this one back.
  expect(readSince(since)).toEqual([]);
  await pause(500);
  expect(useOnBoardStore.getState().onboardIndex).toBe(profile);
  expect(useKeyboardStore.getState().currentKeyRect[2]).toBe(9);
});
