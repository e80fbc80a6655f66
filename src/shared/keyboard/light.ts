import { type Bytes, type Values, wholeRecords, wordAt } from './bytes';
import type { DeviceInfoData } from './description';

/** Effects that the program itself must know. */
export enum LightEffect {
  /** The user paints the colours key by key. */
  CUSTOM = 17,
  OFF = 18,
}

/** The keyboard's codes for the steps of a speed slider. */
export const lightSpeedMap: readonly number[] = Array.from({ length: 16 }, (_, step) => step);
export const breatheSpeedMap: readonly number[] = [0, 1, 2, 3, 4];

/** The first place of `value`; 0 when it has none. */
export const reverseLookup = (map: readonly number[], value: number) => Math.max(0, map.indexOf(value));

export const rgbToHex = (...rgb: [red: number, green: number, blue: number]) =>
  `#${rgb.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;

/** White for what is no colour of six digits. */
export function hexToRGB(text: string) {
  const digits = /^#?([\da-f]{6})$/i.exec(text)?.[1] ?? 'ffffff';
  const [r, g, b] = [0, 2, 4].map((at) => parseInt(digits.slice(at, at + 2), 16));
  return { r, g, b };
}

/** Whether the lights of a keyboard are painted one by one, and not with their key. */
export const isMultiLight = (deviceType: number) => deviceType === 4 || deviceType === 5;

/** The report length in which live light is cut for a keyboard, whatever its connection. */
export const lightFrameDataLength = (deviceType: number) => (isMultiLight(deviceType) ? 63 : 31);

/** The numbers of the lights in a light matrix, in the order of the keyboard's cells. */
export const ledNumbers = (matrix: Bytes): number[] =>
  Array.from({ length: Math.floor(matrix.length / 2) }, (_, cell) => wordAt(matrix, 2 * cell));

type CustomLight = Pick<DeviceInfoData, 'deviceType' | 'customLightDataLength'>;
/** Which lights are chosen: by number on a keyboard with many lights, else by the key's place in the key tables. */
export type LightSelection = Readonly<Record<string, boolean | undefined>>;

const BREATH_RECORD = 4;
const hasBreathRecords = ({ deviceType, customLightDataLength }: CustomLight) =>
  isMultiLight(deviceType) && customLightDataLength > 0;

/** What is set of each light in the custom light: whether it breathes, and its colour. */
export const lightValues = (keyboard: CustomLight): Values =>
  hasBreathRecords(keyboard) ? { recordLength: BREATH_RECORD, values: [[0], [1, 2, 3]] } : wholeRecords(3);

/** Where the colour of a light lies in the custom light; nothing where there is none. */
function colourStart(buffer: Bytes, keyboard: CustomLight, light: number): number | undefined {
  if (!Number.isInteger(light) || light < 0) return undefined;
  const start = hasBreathRecords(keyboard)
    ? BREATH_RECORD * light + 1
    : light * (isMultiLight(keyboard.deviceType) ? 3 : 1);
  return start + 3 <= buffer.length ? start : undefined;
}

/** The same for all chosen lights that have one. */
export const colourStarts = (buffer: Bytes, keyboard: CustomLight, chosen: LightSelection): number[] =>
  Object.keys(chosen).filter((id) => chosen[id])
    .map((id) => colourStart(buffer, keyboard, Number(id))).filter((start) => start !== undefined);

/** The colour that the user gave a light, as "#" and six digits. */
export function customColour(buffer: Bytes, keyboard: CustomLight, light = -1): string | undefined {
  const start = colourStart(buffer, keyboard, light);
  return start === undefined ? undefined : rgbToHex(buffer[start], buffer[start + 1], buffer[start + 2]);
}

function breathingRecords(buffer: Bytes, keyboard: CustomLight) {
  const count = hasBreathRecords(keyboard) ? Math.floor(buffer.length / BREATH_RECORD) : 0;
  return Array.from({ length: count }, (_, light) => light);
}

/** The lights that breathe. */
export const breathingLights = (buffer: Bytes, keyboard: CustomLight): number[] =>
  breathingRecords(buffer, keyboard).filter((light) => buffer[BREATH_RECORD * light] === 1);

/** Lets exactly the chosen lights breathe. */
export function withBreathingLights(buffer: Bytes, keyboard: CustomLight, chosen: LightSelection): number[] {
  const next = [...buffer];
  for (const light of breathingRecords(buffer, keyboard)) next[BREATH_RECORD * light] = chosen[light] ? 1 : 0;
  return next;
}

/** Gives the chosen lights a colour. Unless the keyboard breathes they become steady with it. */
export function withCustomColour(
  buffer: Bytes,
  keyboard: CustomLight,
  chosen: LightSelection,
  colour: string,
  isBreathing: boolean,
): number[] {
  const next = [...buffer];
  for (const start of colourStarts(buffer, keyboard, chosen)) {
    next.splice(start, 3, ...Object.values(hexToRGB(colour)));
    if (!isBreathing && hasBreathRecords(keyboard)) next[start - 1] = 0;
  }
  return next;
}
