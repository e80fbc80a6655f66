/*
 * Pins down where each setting lies in the settings area and how its value becomes bytes. A table
 * drives one test that writes each value into an area of zeros, reads it back and checks the
 * shortest area that holds it. The other tests read bytes that differ from the table's, and change
 * several settings at once, including values and areas that must be refused.
 */
import { expect, test } from 'vitest';
import {
  holdsSetting,
  type KeyboardSettings,
  readSetting,
  type SettingName,
  withSettings,
  withSettingsOf,
} from './settings';

type Row = [at: number, value: KeyboardSettings[SettingName], ...bytes: number[]];

/** Where each setting begins, and a value with its bytes. */
const rows: Record<SettingName, Row> = {
  effect: [1, 17, 17],
  brightness: [2, 3, 3],
  speed: [3, 4, 4],
  direction: [4, 1, 1],
  isRainbow: [5, true, 1],
  colour: [6, '#3b82f6', 59, 130, 246],
  gradient: [10, 2, 2],
  winLock: [12, true, 1],
  sixKeyRollover: [13, true, 1],
  wasdSwap: [14, true, 1],
  wirelessLightOffMinutes: [15, 10, 0x58, 2],
  wirelessSleepMinutes: [17, 5, 0x2c, 1],
  bluetoothLightOffMinutes: [19, 2, 120, 0],
  bluetoothSleepMinutes: [21, 30, 8, 7],
  wiredLightOffMinutes: [23, 1000, 0x60, 0xea],
  logoEffect: [25, 4, 4],
  systemMode: [26, 1, 1],
  logoIsRainbow: [27, true, 1],
  logoColour: [28, '#010203', 1, 2, 3],
  logoBrightness: [32, 4, 4],
  logoSpeed: [33, 1, 1],
  sideEffect: [34, 2, 2],
  sideIsRainbow: [35, true, 1],
  sideColour: [36, '#ff0010', 255, 0, 16],
  sideBrightness: [40, 1, 1],
  sideSpeed: [41, 2, 2],
  pollingRate: [45, 3, 3],
  tilt: [46, true, 1],
  tiltSensitivity: [47, 1, 1],
  tiltDelay: [48, 4, 4],
  tiltLeft: [49, 10, 10],
  tiltRight: [50, 9, 9],
  tiltUp: [51, 8, 8],
  tiltDown: [52, 7, 7],
  colourCalibration: [53, true, 1],
  windowsDynamicLighting: [57, true, 1],
  travelPreset: [58, 2, 2],
  antiMistouch: [61, true, 1],
  keyRepeat: [62, true, 1],
  performanceMode: [63, 3, 3],
  fourLampSync: [64, false, 1],
  strobe: [65, true, 1],
  strobeAutoRestore: [66, true, 1],
  lightInteraction: [67, true, 1],
  breathing: [68, true, 1],
  breathingMarks: [68, true, 1],
  breathingSpeed: [69, 4, 4],
};

/**
 * The last setting lies at 69, so 70 bytes are the fewest that hold every row.
 */
const empty = new Array<number>(70).fill(0);

test.each(Object.entries(rows))('%s', (setting, [at, value, ...bytes]) => {
  const name = setting as SettingName;
  const area = withSettings(empty, { [name]: value });
  // The whole area is compared, so a write that touches a neighbour fails too: 10 minutes become
  // 600 seconds, 0x0258, and change only bytes 15 and 16.
  expect(area).toEqual(empty.toSpliced(at, bytes.length, ...bytes));
  expect(readSetting(area, name)).toBe(value);
  expect([at + bytes.length, at + bytes.length - 1].map((length) => holdsSetting(empty.slice(0, length), name)))
    .toEqual([true, false]);
});

test('what a keyboard may hold beside the values that are written', () => {
  const twos = empty.map(() => 2);
  const names = [
    'winLock',
    'strobe',
    'breathingMarks',
    'colourCalibration',
    'lightInteraction',
    'breathing',
    'fourLampSync',
  ] as const;
  // A plain flag is on for any byte but 0, a strict one only for 1, and `fourLampSync` only for 0.
  expect(names.map((name) => readSetting(twos, name))).toEqual([true, true, true, false, false, false, false]);
  expect(readSetting(empty, 'fourLampSync')).toBe(true);
  // 90 seconds are 1.5 minutes and round up.
  expect(readSetting(empty.with(15, 90), 'wirelessLightOffMinutes')).toBe(2);
  expect(readSetting(empty.with(3, 200), 'speed')).toBe(0);
});

test('several settings change in one copy; what does not fit changes nothing', () => {
  // Each byte holds its own place, so a shifted byte shows; the frozen input throws if it is
  // written to.
  const area = Object.freeze(empty.map((_, at) => at));
  expect(withSettings(area, { strobe: true, strobeAutoRestore: true, tilt: undefined }))
    .toEqual(area.toSpliced(65, 2, 1, 1));
  expect(() => withSettings(area.slice(0, 64), { brightness: 1, strobe: true })).toThrow('strobe');
  // 256 overflows a byte, step 99 has no code, and 1100 minutes are 66000 seconds, more than two
  // bytes hold.
  for (const wrong of [{ brightness: 256 }, { effect: 1.5 }, { speed: 99 }, { wiredLightOffMinutes: 1100 }]) {
    expect(() => withSettings(area, wrong)).toThrow(RangeError);
  }
  expect(withSettingsOf(area, empty, ['colour', 'tilt'])).toEqual(area.toSpliced(6, 3, 0, 0, 0).with(46, 0));
  // A source too short for a setting counts as 0 there.
  expect(withSettingsOf(area, [], ['tilt'])).toEqual(area.with(46, 0));
});
