import { type Bytes, toWord, wordAt } from './bytes';
import type { DeviceInfoData } from './description';

/** The words of a record, low byte first; the last one stands only in long records. */
const WORDS = 6;
const [PRESS, RELEASE, RAPID_PRESS, RAPID_RELEASE, BOTTOM, TOP] = Array.from({ length: WORDS }, (_, at) => at);
const RAPID_TRIGGER = 1 << 14;
const RAPID_BITS = 0x3fff;
const DEAD_ZONE_BITS = 0x0fff;
const SHORT_RECORD = 2 * TOP;
const LONGEST_RECORD = 2 * WORDS;

/** Rapid trigger is written in 14 bits and read back in 13. */
export const QUICK_PRESS_LOW_13_MASK = 0x1fff;

/** What a key does on its way down and up. Lengths are steps of the keyboard's `keyStepMarker`. */
export interface KeyTravel {
  press: number;
  release: number;
  isRapidTrigger: boolean;
  rapidPress: number;
  rapidRelease: number;
  bottomDeadZone: number;
  /** Only on keyboards with long records. */
  topDeadZone: number;
  /** The `value` of the switch under the key. */
  switchType: number;
}

export const hasTopDeadZone = (keyTravelStep: number) => keyTravelStep > SHORT_RECORD;

export const recordCount = (area: Bytes, keyTravelStep: number) =>
  keyTravelStep > 0 ? Math.floor(area.length / keyTravelStep) : 0;

const wordsOf = (area: Bytes, slot: number, keyTravelStep: number) =>
  Array.from(
    { length: hasTopDeadZone(keyTravelStep) ? WORDS : WORDS - 1 },
    (_, at) => wordAt(area, slot * keyTravelStep + 2 * at),
  );

const meaningOf = (words: readonly number[]): KeyTravel => ({
  press: words[PRESS],
  release: words[RELEASE],
  isRapidTrigger: (words[RAPID_PRESS] & RAPID_TRIGGER) !== 0,
  rapidPress: words[RAPID_PRESS] & QUICK_PRESS_LOW_13_MASK,
  rapidRelease: words[RAPID_RELEASE],
  bottomDeadZone: words[BOTTOM] & DEAD_ZONE_BITS,
  topDeadZone: words[TOP] ?? 0,
  switchType: words[BOTTOM] >> 12,
});

/** The travel of the key in this slot; nothing where the area has none. */
export const travelOf = (area: Bytes, slot: number, keyTravelStep: number): KeyTravel | undefined =>
  slot >= 0 && slot < recordCount(area, keyTravelStep)
    ? meaningOf(wordsOf(area, slot, keyTravelStep))
    : undefined;

/** The travel of every slot. */
export const travelsOf = (area: Bytes, keyTravelStep: number): KeyTravel[] =>
  Array.from({ length: recordCount(area, keyTravelStep) }, (_, slot) => meaningOf(wordsOf(area, slot, keyTravelStep)));

interface Rules {
  /** Rapid trigger's press and release get one value. */
  isCoupled?: boolean;
  /** The largest travel: a dead zone takes its room from the points. */
  setPrMax?: number;
}

type Words = readonly number[];
const bounded = (value: number, largest: number) => Math.max(0, Math.min(largest, Math.round(value)));
/** Where a key's own dead zone begins. */
const deepest = (words: Words, { setPrMax = Infinity }: Rules) =>
  Math.min(0xffff, setPrMax - (words[BOTTOM] & DEAD_ZONE_BITS));

/** How each value changes the words of a record; the bits of other values stay. */
const writers: { [Name in keyof KeyTravel]: (words: Words, value: KeyTravel[Name], rules: Rules) => Words } = {
  press: (words, value, rules) => words.with(PRESS, bounded(value, deepest(words, rules))),
  release: (words, value, rules) => words.with(RELEASE, bounded(value, deepest(words, rules))),
  isRapidTrigger: (words, isOn) =>
    words.with(RAPID_PRESS, (words[RAPID_PRESS] & ~RAPID_TRIGGER) | (isOn ? RAPID_TRIGGER : 0)),
  rapidPress: (words, value, { isCoupled }) => {
    const steps = bounded(value, RAPID_BITS);
    const next = words.with(RAPID_PRESS, (words[RAPID_PRESS] & RAPID_TRIGGER) | steps);
    return isCoupled ? next.with(RAPID_RELEASE, steps) : next;
  },
  rapidRelease: (words, value, { isCoupled }) => {
    const steps = bounded(value, isCoupled ? RAPID_BITS : 0xffff);
    const next = words.with(RAPID_RELEASE, steps);
    return isCoupled ? next.with(RAPID_PRESS, (words[RAPID_PRESS] & ~RAPID_BITS) | steps) : next;
  },
  bottomDeadZone: (words, value, { setPrMax = Infinity }) => {
    const steps = bounded(value, Math.min(DEAD_ZONE_BITS, setPrMax));
    const highest = setPrMax - steps;
    return words.with(PRESS, Math.min(words[PRESS], highest)).with(RELEASE, Math.min(words[RELEASE], highest))
      .with(BOTTOM, (words[BOTTOM] & ~DEAD_ZONE_BITS) | steps);
  },
  topDeadZone: (words, value) => (words.length > TOP ? words.with(TOP, bounded(value, 0xffff)) : words),
  switchType: (words, value) => words.with(BOTTOM, ((value & 0x0f) << 12) | (words[BOTTOM] & DEAD_ZONE_BITS)),
};

function rewritten(
  area: Bytes,
  slots: Iterable<number>,
  keyTravelStep: number,
  change: (words: Words, slot: number) => Words,
): number[] {
  const next = [...area];
  const count = recordCount(area, keyTravelStep);
  for (const slot of slots) {
    if (!Number.isInteger(slot) || slot < 0 || slot >= count) continue;
    const bytes = change(wordsOf(next, slot, keyTravelStep), slot).flatMap(toWord);
    next.splice(slot * keyTravelStep, bytes.length, ...bytes);
  }
  return next;
}

const everySlot = (area: Bytes, keyTravelStep: number) =>
  Array.from({ length: recordCount(area, keyTravelStep) }, (_, slot) => slot);

/** A copy of the area with these values for these slots. Values are rounded and kept within what a record can hold. */
export const withTravel = (
  area: Bytes,
  slots: Iterable<number>,
  keyTravelStep: number,
  values: Partial<KeyTravel>,
  rules: Rules = {},
): number[] =>
  rewritten(area, slots, keyTravelStep, (words) =>
    (Object.entries(values) as [keyof KeyTravel, never][]).reduce(
      (changed, [name, value]) => writers[name](changed, value, rules),
      words,
    ));

/** A copy of the area with the switch types of another one, such as the factory's. */
export const withSwitchTypesOf = (area: Bytes, source: Bytes, keyTravelStep: number): number[] =>
  rewritten(
    area,
    everySlot(source, keyTravelStep),
    keyTravelStep,
    (words, slot) => writers.switchType(words, travelOf(source, slot, keyTravelStep)!.switchType, {}),
  );

/** Steps of the keyboard's unit as millimetres with no more decimals than the unit has, and back. */
export const toMillimetres = (steps: number, keyStepMarker: number) =>
  Number((steps * keyStepMarker).toFixed(decimalsOf(keyStepMarker)));
export const toSteps = (millimetres: number, keyStepMarker: number) =>
  keyStepMarker > 0 ? Math.round(Number((millimetres / keyStepMarker).toFixed(6))) : 0;

export const decimalsOf = (step: number) => String(step).split('.')[1]?.length ?? 0;

/** The precisions of rapid trigger that a keyboard can have, each with its `performanceMode`: 0 is the finest. */
export function performanceModes<Mode extends { step: number }>(modes: readonly Mode[], keyStepMarker: number) {
  const allowed = keyStepMarker > 0 ? modes.filter(({ step }) => step >= keyStepMarker) : [];
  return allowed.map((mode, at) => ({ ...mode, value: allowed.length - 1 - at }));
}

type Limits = Pick<
  DeviceInfoData,
  'keyStepMarker' | 'setPrMin' | 'setPrMax' | 'setBaseDeadZoneMax' | 'setFastPrMin' | 'setFastPrMax'
>;

/** What can be set, in millimetres. Rapid trigger's smallest value is counted in steps of its `precision`. */
export function travelLimits(info: Limits, precision = info.keyStepMarker) {
  const millimetres = (steps: number) => toMillimetres(steps, info.keyStepMarker);
  return {
    prMin: millimetres(info.setPrMin),
    prMax: millimetres(info.setPrMax),
    baseDeadZoneMax: millimetres(info.setBaseDeadZoneMax),
    fastPrMin: toMillimetres(info.setFastPrMin, precision),
    fastPrMax: Number((info.setFastPrMax * info.keyStepMarker).toFixed(decimalsOf(precision))),
  };
}

/** The grid point nearest to `value`, the lower one from halfway, within the limits. */
export function snap(value: number, min: number, max: number, step: number): number {
  const steps = Math.ceil(Number(((value - min) / step - 0.5).toFixed(6)));
  return Math.min(max, Math.max(min, Number((min + steps * step).toFixed(10))));
}

/** Moves every key's values to a grid of `precision` millimetres. The top dead zone stays. */
export function snapTravel(
  area: Bytes,
  precision: number,
  { keyTravelStep, keyStepMarker, setPrMax }: Pick<DeviceInfoData, 'keyTravelStep' | 'keyStepMarker' | 'setPrMax'>,
): number[] {
  const snapped = (steps: number) =>
    toSteps(snap(steps * keyStepMarker, precision, setPrMax * keyStepMarker, precision), keyStepMarker);
  const inBits = (word: number, bits: number) => (word & ~bits) | bounded(snapped(word & bits), bits);
  return rewritten(area, everySlot(area, keyTravelStep), keyTravelStep, (words) => words.map((word, at) => {
    if (at === TOP || (at === BOTTOM && !(word & DEAD_ZONE_BITS))) return word;
    if (at === BOTTOM) return inBits(word, DEAD_ZONE_BITS);
    return inBits(word, at === RAPID_PRESS || at === RAPID_RELEASE ? RAPID_BITS : 0xffff);
  }));
}

type TravelDefaults = Pick<
  DeviceInfoData,
  'defaultPressMarker' | 'defaultReleaseMarker' | 'defaultFastTiggerEn' | 'defaultFastPressMarker'
    | 'defaultFastReleaseMarker' | 'defaultAxis' | 'defaultBaseDeadZone' | 'defaultTopDeadZone' | 'keyTravelStep'
    | 'keyTraveSize'
>;

/** The whole travel area as it left the factory. Records of unknown length give none: a guess would scramble it. */
export function buildDefaultKeyTravelTemplate(info: TravelDefaults): number[] {
  if (info.keyTravelStep > LONGEST_RECORD) return [];
  const record = [
    info.defaultPressMarker,
    info.defaultReleaseMarker,
    (info.defaultFastPressMarker & ~RAPID_TRIGGER) | (info.defaultFastTiggerEn << 14),
    info.defaultFastReleaseMarker,
    (info.defaultAxis << 12) | info.defaultBaseDeadZone,
    ...(hasTopDeadZone(info.keyTravelStep) ? [info.defaultTopDeadZone] : []),
  ].flatMap((word) => [word & 0xff, (word >> 8) & 0xff]);
  return Array.from({ length: Math.ceil(info.keyTraveSize / info.keyTravelStep) }, () => record).flat();
}
