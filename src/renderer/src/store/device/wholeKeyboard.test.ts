/*
 * Runs the device stores against virtual keyboards and compares what those hold in memory with
 * what the stores show. Each test starts with one keyboard plugged in and opened, plants faults or
 * changes made on the keyboard itself, then goes through the calls that pages use. After each
 * test, violations that any keyboard has recorded fail it too.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { connect, edits, open, plugIn, rack } from '../../../../../tests/support/deviceLayer';
import { readKeyboard } from '@/store/session';
import {
  refreshAreas,
  useFunctionalAreaStore,
  useKeyboardStore,
  useKeyTravelStore,
  useLightStore,
  useOnBoardStore,
} from '.';
import { resetKeyboard, switchOnboardProfile } from './wholeKeyboard';

const SETTINGS = 0x14;
let keyboard: VirtualKeyboard;

/**
 * Copies the bytes, so that a kept `factory` stays as it was when the keyboard's memory changes.
 */
const memory = (area = SETTINGS) => [...keyboard.memory.area(area)!];
const shown = () => [
  useFunctionalAreaStore.getState().currentFunctionalAreaData,
  useOnBoardStore.getState().onboardIndex,
];
const change = (at: number, value: number) => edits.edit(['currentFunctionalAreaData'], async (kb) => {
  await kb.write('currentFunctionalAreaData', kb.bytes('currentFunctionalAreaData').with(at, value));
});

beforeEach(async () => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  keyboard = plugIn({ productId: 12913 });
  await open(keyboard);
});

afterEach(() => {
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const one of rack.keyboards) one.unplug();
});

test('each onboard profile keeps what was set in it; one that the keyboard refuses is not shown', async () => {
  const factory = memory();
  // None waits for the one before, yet they must take effect in call order: byte 12 lands in
  // profile 0, then profile 2 comes into use and gets byte 13.
  await Promise.all([change(12, 1), switchOnboardProfile(2), change(13, 1)]);
  const changed = [factory.with(13, 1), 2];
  expect([memory(), shown()[1]]).toEqual(changed);
  keyboard.faults.add({ act: 'refuse', command: 0x31 });
  await switchOnboardProfile(0);
  expect(shown()).toEqual(changed);
  // The refusal was used up by the call before, so this switch succeeds and finds byte 12 as it
  // was left.
  await switchOnboardProfile(0);
  expect(shown()).toEqual([factory.with(12, 1), 0]);
});

test.each(['14', '17', '38', '30'])(
  'a profile chosen on the keyboard while %s is read for the one before is shown whole',
  async (command) => {
    for (const profile of [2, 1, 0]) {
      keyboard.memory.switchProfile(profile);
      // Byte 3 tells the profile, so profile 2 holds 22; a 21 at the end would come from the
      // profile before.
      for (const area of [SETTINGS, 0x17, 0x38]) keyboard.memory.area(area)![3] = profile + 20;
    }
    const asked = () => keyboard.wire.log(since).some(({ hex }) => hex.startsWith(`06${command}`));
    keyboard.change(0x30, [1], { report: true });
    await expect.poll(() => edits.activeConnection().onboard.generation).toBe(1);
    // Only requests sent from here on count for `asked`, so the second switch falls into this
    // reading.
    const since = keyboard.wire.log().length;
    const reading = readKeyboard();
    await expect.poll(asked, { interval: 1 }).toBe(true);
    keyboard.change(0x30, [2], { report: true });
    await reading;
    const screens = [useFunctionalAreaStore, useKeyboardStore, useKeyTravelStore].map((store) => store.getState());
    const { currentFunctionalAreaData, currentKeyRect, keyTravelArea } = Object.assign({}, ...screens);
    expect([currentFunctionalAreaData, currentKeyRect, keyTravelArea].map((bytes) => bytes[3])).toEqual([22, 22, 22]);
  },
);

test('a keyboard whose first word is lost is asked again, also for a few areas', async () => {
  const other = plugIn();
  await connect(other);
  other.faults.add({ act: 'silent', command: 0x12 });
  await refreshAreas(['lightRectData']);
  expect(useLightStore.getState().lightRectData).toHaveLength(other.memory.area(0x21)!.length);
});

test('a reset is done only when the keyboard says so', async () => {
  const factory = memory();
  await change(12, 1);
  for (const act of ['refuse', 'silent'] as const) {
    // Each fault spoils one reset; the later one without a fault must bring byte 12 back.
    keyboard.faults.add({ act, command: 0x20 });
    await expect(resetKeyboard()).rejects.toThrow();
  }
  await resetKeyboard();
  expect([memory(), shown()]).toEqual([factory, [factory, 0]]);
});
