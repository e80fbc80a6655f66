import type { Accepted, Change, KeyboardConnection } from '@/store/edits';
import {
  advancedModeAt,
  bindAdvancedKeys,
  type Bytes,
  deleteAdvancedKeySlot,
  type DeviceInfoData,
  lightValues,
  PAIR_MODES,
  parseKeyRectToAdvancedDeviceState,
  type ProfileArea,
  settingValues,
  slotFromTripletStart,
  tripletAt,
  tripletStarts,
  turnedOn,
  type WindowsLayers,
  type Values,
  wholeRecords,
  withTurned,
  wordAt,
} from '@shared/keyboard';
import { areasOf, inseparable } from './snapshot';
import type { ProfileData, ProfilePatch } from './types';

type Made = Pick<Change, 'before' | 'after' | 'chosen'>;

const keys = wholeRecords(3);
/** What a player sees as one, and sets as a whole when he changes a part. */
const valuesOf = (info: DeviceInfoData): Record<Exclude<ProfileArea, typeof inseparable[number]>, Values> => ({
  macCurrentKeyRect: keys,
  currentFnKeyRect: keys,
  macCurrentFnKeyRect: keys,
  currentFunctionalAreaData: settingValues,
  keyTravelArea: wholeRecords(info.keyTravelStep),
  customLightData: lightValues(info),
});

/** What the keyboard would not tell when the profile was made comes whole. */
const completed = (kept: Bytes = [], held: Bytes) => [...kept, ...held.slice(kept.length)];

/** A part of a profile with the values that were changed on the keyboard, or chosen there, whatever else that holds. */
function withValues(kept: Bytes | undefined, made: Made, { recordLength, values }: Values): number[] {
  const { before, after, chosen = [] } = made;
  if (String(kept) === String(before)) return [...after];
  const taken = new Set<number>();
  for (let record = 0; record < after.length; record += recordLength) {
    for (const value of values) {
      const bytes = value.map((at) => record + at);
      if (bytes.some((at) => before[at] !== after[at] || chosen.includes(at))) bytes.forEach((at) => taken.add(at));
    }
  }
  return completed(kept, after).map((byte, at) => (taken.has(at) ? after[at] ?? byte : byte));
}

/** The Windows layer, and the memory that its advanced keys point into. */
type WindowsKeys = readonly Bytes[];

/** What the key does that stands there: the record of an advanced one, else its three bytes. */
function functionsOf([table, memory]: WindowsKeys): (start: number) => Bytes {
  const { advancedKeysAddedBySlot: records } = parseKeyRectToAdvancedDeviceState(table, memory);
  return (start) => records[slotFromTripletStart(start)] ?? tripletAt(table, start);
}

/**
 * The same for keys that may be advanced: the profile has their records in other places than the keyboard. Where it has no
 * room for one more, it keeps its own keys.
 */
function withKeys(kept: WindowsKeys, made: readonly Made[], defaultKeyRect: Bytes, isWhole: boolean): WindowsKeys {
  const [before, after] = [made.map((one) => one.before), made.map((one) => one.after)];
  if (String(kept) === String(before)) return after;
  const [was, is, has] = [before, after, kept].map(functionsOf);
  // An advanced key whose record was wiped goes with the next change of any other one: nobody meant it.
  const isWiped = (start: number) => advancedModeAt(before[0], start) && before[1][wordAt(before[0], start + 1)] === 0;
  const isChanged = (start: number) => String(was(start)) !== String(is(start)) && !isWiped(start);
  const isMeant = (start: number) => isChanged(start) || made[0].chosen?.includes(start);
  const taken = tripletStarts(after[0]).filter((start) => isMeant(start) && String(has(start)) !== String(is(start)));
  if (taken.length === 0) return kept;
  const [table, memory] = kept;
  const currentKeyRect = [...table];
  let { maps } = parseKeyRectToAdvancedDeviceState(table, memory);
  let isPlain = true;
  for (const start of taken) {
    const does = is(start);
    const slot = String(slotFromTripletStart(start));
    const mode = advancedModeAt(does, 0);
    isPlain &&= !mode && !PAIR_MODES.includes(table[start]);
    maps = deleteAdvancedKeySlot(maps, slot);
    if (mode) maps = { ...maps, [mode]: { ...maps[mode], [slot]: does } };
    currentKeyRect.splice(start, 3, ...tripletAt(after[0], start));
  }
  // A memory that is not known to its end can't be written anew, nor need it be.
  if (isPlain && !isWhole) return [currentKeyRect, memory];
  const bound = bindAdvancedKeys({ defaultKeyRect, currentKeyRect, maps }, memory.length);
  return bound ? [bound.currentKeyRect, bound.advancedKeyMatrix] : kept;
}

/** What the keys of a profile do of themselves, now that its switches may have moved them. */
const ownKeys = (layers: WindowsLayers, settings: Bytes) =>
  withTurned('default', layers.defaultKeyRect, layers.defaultKeyRect, turnedOn(layers, settings));

/** What becomes of a profile in use when its keyboard has taken these changes: all else in it stays. */
export function takenUp(data: ProfileData, accepted: Accepted, keyboard: KeyboardConnection): ProfilePatch {
  const kept = areasOf(data);
  const parts: ProfilePatch = {};
  for (const [area, values] of Object.entries(valuesOf(keyboard.described())) as [ProfileArea, Values][]) {
    const made = accepted[area];
    if (made) parts[area] = withValues(kept[area], made, values);
  }
  const madeIn = (area: ProfileArea): Made => {
    const copy = keyboard.area(area);
    const end = copy.known().findIndex((_, at) => copy.isUnreadable(at));
    const still = end < 0 ? copy.known() : copy.known().slice(0, end);
    return accepted[area] ?? { before: still, after: still };
  };
  const made = inseparable.map(madeIn);
  // Keys of the profile point into the memory as it was.
  const own = inseparable.map((area, at) => completed(kept[area], made[at].before));
  const next = withKeys(
    own,
    made,
    ownKeys(
      {
        currentKeyRect: own[0],
        defaultKeyRect: keyboard.area('defaultKeyRect').known(),
        currentFnKeyRect: parts.currentFnKeyRect ?? kept.currentFnKeyRect,
        defaultFnKeyRect: keyboard.area('defaultFnKeyRect').known(),
      },
      parts.currentFunctionalAreaData ?? kept.currentFunctionalAreaData,
    ),
    own[1].length === keyboard.area('advancedKeyMatrix').known().length,
  );
  for (const [at, area] of inseparable.entries()) parts[area] = [...next[at]];
  return parts;
}
