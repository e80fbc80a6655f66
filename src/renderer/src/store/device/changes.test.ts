/*
 * Runs the device layer's change functions against a virtual keyboard and compares the bytes in
 * its memory, the bytes in the store and the number of writes on the wire with what each change
 * should leave. A keyboard is plugged in and opened before each test, and some tests replace it
 * with another model. Refusals and silence come from faults added to that keyboard, and forgotten
 * copies make the next job read the area again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { edits, open, plugIn, rack } from '../../../../../tests/support/deviceLayer';
import {
  changeSettings,
  changeToPreset,
  changeTravel,
  commitLightSelection,
  paintLights,
  restoreSettings,
  restoreTravel,
  useFunctionalAreaStore,
} from '.';

/**
 * Each number serves both as an area to look up in the virtual memory and as the command that a
 * fault is set on.
 */
const [SETTINGS, FACTORY_SETTINGS, TRAVEL, LIGHT] = [0x14, 0x23, 0x38, 0x19];

let keyboard: VirtualKeyboard;

/**
 * Spread into a new array, so that a later write can't alter a state kept as `before`.
 */
const memory = (area: number) => [...keyboard.memory.area(area)!];
const shown = () => useFunctionalAreaStore.getState().currentFunctionalAreaData;
/**
 * Takes the command as two hex digits in lower case and counts only host messages with two zero
 * bytes behind it.
 */
const writes = (command: string) =>
  keyboard.wire.log(0)
    .filter(({ from, hex }) => from === 'host' && hex.startsWith(`06${command}0000`)).length;

beforeEach(async () => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  keyboard = plugIn();
  await open(keyboard);
});

afterEach(() => {
  // Looks at all keyboards in the rack, as a test may have plugged in a second one.
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const one of rack.keyboards) one.unplug();
});

test('settings change by name, and what a slider passed on its way is not sent', async () => {
  const before = memory(SETTINGS);
  // The three brightness changes share one replacement key, so the last takes the place of those
  // still waiting. With winLock and colour that makes three writes for five calls.
  await Promise.all([
    changeSettings({ winLock: true }),
    ...[1, 2, 3].map((brightness) => changeSettings({ brightness })),
    changeSettings({ colour: '#010203', isRainbow: false }),
  ]);
  // Byte 12 is winLock and byte 2 brightness; bytes 5 to 8 take isRainbow as 0 and then the colour
  // 1, 2, 3.
  const after = before.with(12, 1).with(2, 3).toSpliced(5, 4, 0, 1, 2, 3);
  expect([memory(SETTINGS), shown(), writes('15')]).toEqual([after, after, 3]);
  // The factory's are known also just behind a knob's report.
  edits.forgetCopies(keyboard.path('command'), ['currentFunctionalAreaData', 'defaultFunctionalAreaData']);
  // Only the two named settings go back; the colour set above has to stay.
  await restoreSettings(['brightness', 'winLock']);
  expect(memory(SETTINGS)).toEqual(before.toSpliced(5, 4, 0, 1, 2, 3));
});

test('a setting that the keyboard refuses or lacks is an error; one that it takes is none, though it falls silent then', async () => {
  const before = memory(SETTINGS);
  keyboard.faults.add({ act: 'refuse', command: 0x15, chunk: 0, times: 1 });
  await expect(changeSettings({ brightness: 1 })).rejects.toThrow();
  await expect(changeSettings({ brightness: 300 })).rejects.toThrow(RangeError);
  expect([memory(SETTINGS), shown()]).toEqual([before, before]);
  // The fault is on the reading command: the write gets through, and only the reading back stays
  // unanswered.
  keyboard.faults.add({ act: 'silent', command: SETTINGS });
  await changeSettings({ windowsDynamicLighting: true });
  expect(memory(SETTINGS)).toEqual(before.with(57, 1));
});

test('settings do not look switched off because the keyboard refuses everything for a while', async () => {
  await changeSettings({ winLock: true });
  const before = memory(SETTINGS);
  // With `times: 0` the fault lasts until it is cleared.
  keyboard.faults.add({ act: 'refuse', times: 0 });
  await expect(changeSettings({ brightness: 1 })).rejects.toThrow();
  expect(shown()).toEqual(before);
  keyboard.faults.clear();
  await changeSettings({ brightness: 2 });
  expect([memory(SETTINGS), shown()]).toEqual([before.with(2, 2), before.with(2, 2)]);
});

test('travel changes for the chosen keys alone, and never where it could not be read', async () => {
  const before = memory(TRAVEL);
  await changeTravel([2], { press: 150, rapidPress: 7 }, { isCoupled: true });
  // Press 150 is stored low byte first as 150, 0, and the two bytes behind it stay. Coupling puts
  // the 7 of rapidPress into the release as well.
  const after = before.toSpliced(24, 8, 150, 0, before[26], before[27], 7, 0x40, 7, 0);
  expect(memory(TRAVEL)).toEqual(after);
  // Number of the last chunk of 56 bytes, counted from 0: an area of 120 bytes would end in chunk
  // 2.
  const last = Math.ceil(before.length / 56) - 1;
  keyboard.faults.add({ act: 'refuse', command: TRAVEL, chunk: last, times: 0 });
  edits.forgetCopies(keyboard.path('command'), ['keyTravelArea']);
  // Slot 86 lies in the part that was refused. The check comes before the write, so slot 2 must
  // stay unchanged too, though it is readable.
  await expect(changeTravel([2, 86], { press: 9 })).rejects.toThrow();
  expect(memory(TRAVEL)).toEqual(after);
});

test("a preset or the factory's travel comes whole or not at all, and nothing unread counts as the factory's", async () => {
  keyboard = plugIn({ productId: 12913, serial: '0102030405060708' });
  await open(keyboard);
  await changeSettings({ performanceMode: 2 });
  await changeTravel([2], { press: 150 });
  const before = [memory(SETTINGS), memory(TRAVEL)];
  for (
    const [chunk, command, change] of [
      [1, 0x15, () => changeToPreset(2, [])],
      [0, 0x39, restoreTravel],
    ] as const
  ) {
    // The preset fails at its second chunk, when the first may already have been taken, so the old
    // bytes have to come back.
    keyboard.faults.add({ act: 'refuse', command, chunk });
    await expect(change()).rejects.toThrow();
    // An empty edit waits for its turn, so the comparison comes after the work of the failed
    // change.
    await edits.edit([], async () => {});
    expect([memory(SETTINGS), memory(TRAVEL)]).toEqual(before);
  }
  keyboard.faults.add({ act: 'refuse', command: FACTORY_SETTINGS, chunk: 1, times: 2 });
  // This getter logs a failure and does not reject, so the test goes on with whatever the store
  // got.
  await useFunctionalAreaStore.getState().getDefaultFunctionalAreaData();
  await restoreTravel();
  expect(memory(SETTINGS)).toEqual(memory(FACTORY_SETTINGS));
});

test("painted lights keep their neighbours' colours; in breathing mode the chosen ones breathe", async () => {
  const plain = memory(LIGHT);
  // A light marked false is not painted: only bytes 6 to 8 change, to 255, 128, 0.
  await paintLights({ 6: true, 9: false }, '#ff8000');
  const painted = plain.toSpliced(6, 3, 255, 128, 0);
  expect(memory(LIGHT)).toEqual(painted);
  keyboard.faults.add({ act: 'refuse', command: LIGHT, times: 0 });
  edits.forgetCopies(keyboard.path('command'), ['customLightData']);
  await expect(paintLights({ 6: true }, '#010203')).rejects.toThrow('could not be read');
  expect(memory(LIGHT)).toEqual(painted);
  keyboard = plugIn({ productId: 12819, serial: '0102030405060708' });
  await open(keyboard);
  const before = memory(LIGHT);
  await changeSettings({ breathing: true });
  const selections = [{ 3: true }, { 3: true, 5: true }, { 3: true, 7: true }];
  await Promise.all(selections.map(commitLightSelection));
  // The selections replace each other and only the last is written. This model has four bytes for
  // a light, the breathing mark first, so lights 3 and 7 are marked at bytes 12 and 28.
  expect([memory(LIGHT), writes('1a')]).toEqual([before.with(12, 1).with(28, 1), 1]);
  await paintLights({ 3: true }, '#010203');
  const after = before.toSpliced(12, 4, 1, 1, 2, 3).with(28, 1);
  expect(memory(LIGHT)).toEqual(after);
  // While Windows has the light, a selection is there to be painted alone: what breathes goes on.
  keyboard.change(SETTINGS, [1], { offset: 57 });
  edits.forgetCopies(keyboard.path('command'), ['currentFunctionalAreaData']);
  await commitLightSelection({ 5: true });
  await paintLights({ 3: true, 5: true }, '#040506');
  // Both lights get the colour, at bytes 13 and 21. Byte 20 stays as it was, so light 5 was not
  // made to breathe, and light 7 keeps its mark.
  expect(memory(LIGHT)).toEqual(after.toSpliced(13, 3, 4, 5, 6).toSpliced(21, 3, 4, 5, 6));
});
