import { type Bytes, places, toWord, type Values, wordAt } from './bytes';
import { breatheSpeedMap, hexToRGB, lightSpeedMap, reverseLookup, rgbToHex } from './light';

/** Where a setting lies, and what its bytes mean. */
interface Field<Value> {
  at: number;
  length: number;
  read(bytes: Bytes): Value;
  write(value: Value): Bytes;
}

const byte = (at: number): Field<number> => ({ at, length: 1, read: ([value]) => value, write: (value) => [value] });

const yesNo = (at: number, isOn: (value: number) => boolean, on = 1): Field<boolean> => ({
  at,
  length: 1,
  read: ([value]) => isOn(value),
  write: (value) => [value ? on : 1 - on],
});

const flag = (at: number) => yesNo(at, (value) => value !== 0);
/** Some take any value but 1 for off. */
const strictFlag = (at: number) => yesNo(at, (value) => value === 1);
const invertedFlag = (at: number) => yesNo(at, (value) => value === 0, 0);

const colour = (at: number): Field<string> => ({
  at,
  length: 3,
  read: ([red, green, blue]) => rgbToHex(red, green, blue),
  write: (text) => Object.values(hexToRGB(text)),
});

/** Kept in seconds. */
const minutes = (at: number): Field<number> => ({
  at,
  length: 2,
  read: (bytes) => Math.ceil(wordAt(bytes, 0) / 60),
  write: (value) => toWord(value * 60),
});

/** A step of a slider, which has a code of its own on the keyboard. */
const step = (at: number, codes: readonly number[]): Field<number> => ({
  at,
  length: 1,
  read: ([code]) => reverseLookup(codes, code),
  write: (value) => [codes[value]],
});

/** All of a light is one value for whoever sets it: a colour and a speed are chosen for an effect. */
const backlight = {
  /** The `value` of the model's effect; see `LightEffect`. */
  effect: byte(1),
  /** Up to the keyboard's `lightRankMax`. */
  brightness: byte(2),
  /** Up to the keyboard's `speedRankMax`. */
  speed: step(3, lightSpeedMap),
  /** 0 clockwise, 1 counter-clockwise. */
  direction: byte(4),
  isRainbow: flag(5),
  /** "#" and six lower-case hexadecimal digits, as every colour here. */
  colour: colour(6),
  gradient: byte(10),
  fourLampSync: invertedFlag(64),
  lightInteraction: strictFlag(67),
  /** Whether the lights that are marked for it breathe in the custom effect. */
  breathing: strictFlag(68),
  /** The same as the marks themselves see it: any value but 0 counts. */
  breathingMarks: flag(68),
  /** From 0 to 4. */
  breathingSpeed: step(69, breatheSpeedMap),
};

const logo = {
  logoEffect: byte(25),
  logoIsRainbow: flag(27),
  logoColour: colour(28),
  logoBrightness: byte(32),
  logoSpeed: step(33, lightSpeedMap),
};

const side = {
  sideEffect: byte(34),
  sideIsRainbow: flag(35),
  sideColour: colour(36),
  sideBrightness: byte(40),
  sideSpeed: step(41, lightSpeedMap),
};

/**
 * Every setting of the settings area. Bytes that nobody names belong to the keyboard. Those from 64 on exist only on
 * keyboards with a longer area.
 */
const fields = {
  ...backlight,
  ...logo,
  ...side,

  winLock: flag(12),
  sixKeyRollover: flag(13),
  wasdSwap: flag(14),

  /** When the light goes out and the keyboard sleeps, by connection. */
  wirelessLightOffMinutes: minutes(15),
  wirelessSleepMinutes: minutes(17),
  bluetoothLightOffMinutes: minutes(19),
  bluetoothSleepMinutes: minutes(21),
  wiredLightOffMinutes: minutes(23),

  /** 0: the keyboard works with its Windows layers, 1: with its Mac layers. */
  systemMode: byte(26),

  /** 0: 8000 reports a second, 1: 4000, 2: 2000, 3: 1000. */
  pollingRate: byte(45),

  tilt: flag(46),
  /** 0 normal, 1 sensitive. */
  tiltSensitivity: byte(47),
  /** From 0, slow, to 4, fast. */
  tiltDelay: byte(48),
  /** What a tilt does, from 0 to 10. */
  tiltLeft: byte(49),
  tiltRight: byte(50),
  tiltUp: byte(51),
  tiltDown: byte(52),

  /** Whether colours are corrected as the user calibrated them. */
  colourCalibration: strictFlag(53),
  windowsDynamicLighting: flag(57),
  /** A `CurrentPresetType`. */
  travelPreset: byte(58),
  antiMistouch: flag(61),
  keyRepeat: flag(62),
  /** The `value` of the rapid trigger's precision step: the finest that the keyboard can is 0. */
  performanceMode: byte(63),

  strobe: flag(65),
  strobeAutoRestore: flag(66),
};

type Fields = typeof fields;
export type SettingName = keyof Fields;

export const settingValues: Values = {
  recordLength: Infinity,
  values: [backlight, logo, side, ...Object.values(fields).map((field) => [field])]
    .map((settings) => Object.values(settings).flatMap(({ at, length }) => places(at, length))),
};

/** The places of the whole setting that this byte belongs to. */
export function settingAround(at: number): Bytes {
  const field = Object.values(fields).find((one) => one.at <= at && at < one.at + one.length);
  return field ? places(field.at, field.length) : [at];
}

/** Where a setting begins. */
export const placeOfSetting = (name: SettingName) => fields[name].at;

/** What a keyboard is set to, by name. The program's own settings are in `store/settings`. */
export type KeyboardSettings = {
  [Name in SettingName]: Fields[Name] extends Field<infer Value> ? Value : never;
};

/** The setting; as if the keyboard held 0 where its area is shorter or was not read. */
export function readSetting<Name extends SettingName>(area: Bytes, name: Name): KeyboardSettings[Name] {
  const { at, length, read } = fields[name];
  return read(Array.from({ length }, (_, offset) => area[at + offset] ?? 0)) as KeyboardSettings[Name];
}

/** Whether the keyboard has this setting at all. */
export const holdsSetting = (area: Bytes, name: SettingName) => fields[name].at + fields[name].length <= area.length;

function put(area: number[], name: SettingName, bytes: Bytes) {
  if (!holdsSetting(area, name)) throw new RangeError(`The keyboard has no setting "${name}"`);
  if (!bytes.every((value) => Number.isInteger(value) && value >= 0 && value <= 0xff)) {
    throw new RangeError(`"${name}" can't be set to that`);
  }
  area.splice(fields[name].at, bytes.length, ...bytes);
}

/** A copy of the area with these settings. Throws for what the keyboard has no room for. */
export function withSettings(area: Bytes, settings: Partial<KeyboardSettings>): number[] {
  const next = [...area];
  for (const [name, value] of Object.entries(settings) as [SettingName, never][]) {
    if (value !== undefined) put(next, name, fields[name].write(value));
  }
  return next;
}

/** A copy of the area with these settings as they are in `source`, such as the factory's. */
export function withSettingsOf(area: Bytes, source: Bytes, names: readonly SettingName[]): number[] {
  const next = [...area];
  for (const name of names) {
    const { at, length } = fields[name];
    put(next, name, Array.from({ length }, (_, offset) => source[at + offset] ?? 0));
  }
  return next;
}
