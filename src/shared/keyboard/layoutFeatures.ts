import { mergeKeyRectRestoringOnlyAdvancedSlotsToDefault } from './advancedKeys';
import type { Bytes } from './bytes';
import type { CodeName } from './codes';
import {
  findTripleStartIndex,
  holdsTriplet,
  isAdvancedKeyTriplet,
  tripletAt,
  tripletOfCode,
  tripletStarts,
} from './keys';
import { readSetting } from './settings';

/** Two switches that rearrange keys on all layers. */
export interface LayoutFeatures {
  /** A layout for macOS. */
  mac: boolean;
  /** W, A, S, D and the arrow keys have changed places. */
  wasd: boolean;
}

type Pair<Key> = readonly [Key, Key];

export const WASD_SWAP_PAIRS: readonly Pair<CodeName>[] = [
  ['KeyW', 'ArrowUp'],
  ['KeyA', 'ArrowLeft'],
  ['KeyS', 'ArrowDown'],
  ['KeyD', 'ArrowRight'],
];
export const MAC_MODIFIER_PAIRS: readonly Pair<CodeName>[] = [['MetaLeft', 'AltLeft'], ['MetaRight', 'AltRight']];

/** Nobody has filled it, or the keyboard has no such layer. */
export const isKeyRectEmpty = (table: Bytes) => table.every((byte) => byte === 0);

/** Where this key is, by the factory's Windows layer. All layers have it at the same place. */
const placeOf = (factory: Bytes, key: CodeName) => findTripleStartIndex(factory, tripletOfCode(key)!);

/** A pair of which the keyboard lacks one key is left alone. */
const placesOf = (factory: Bytes, pairs: readonly Pair<CodeName>[]) =>
  pairs
    .map((pair) => pair.map((key) => placeOf(factory, key)))
    .filter((places): places is [number, number] => !places.includes(null));

function placesIn(factory: Bytes) {
  const altRight = placeOf(factory, 'AltRight');
  return {
    wasd: placesOf(factory, WASD_SWAP_PAIRS),
    modifiers: placesOf(factory, MAC_MODIFIER_PAIRS),
    altRight: altRight === null ? [] : [altRight],
  };
}

const both: LayoutFeatures = { mac: true, wasd: true };

/** The keys that these switches move. */
export function placesOfLayoutFeatures(factory: Bytes, { mac, wasd } = both): number[] {
  const places = placesIn(factory);
  const modifiers = [...places.modifiers.flat(), ...places.altRight];
  return [...new Set([...(wasd ? places.wasd.flat() : []), ...(mac ? modifiers : [])])];
}

/** A keyboard with a right Meta key has Mac layers that it works with. For others the Windows layers imitate them. */
export const worksWithMacLayers = (factory: Bytes) => placeOf(factory, 'MetaRight') !== null;

/**
 * Whether the Windows layer imitates a Mac's: there the right Alt key is a Meta key. Where an advanced function hides
 * that, the left Meta key tells, which is an Alt key then.
 */
export function isDriverMacLayoutApplied(current: Bytes, factory: Bytes): boolean {
  const altRight = placeOf(factory, 'AltRight');
  if (altRight === null) return false;
  const does = (place: number | null, key: CodeName) =>
    place !== null && String(tripletAt(current, place)) === String(tripletOfCode(key));
  return isAdvancedKeyTriplet(current, altRight)
    ? does(placeOf(factory, 'MetaLeft'), 'AltLeft')
    : does(altRight, 'MetaRight');
}

/** Whether the switch for it is on: the keyboard works with its Mac layers, or imitates them. */
export const isMacLayoutInUse = (settings: Bytes, current: Bytes, factory: Bytes) =>
  readSetting(settings, 'systemMode') !== 0 || isDriverMacLayoutApplied(current, factory);

const inPlace = (places: readonly number[]) => places.map((place): Pair<number> => [place, place]);
const exchanged = (pairs: readonly Pair<number>[]) => pairs.flatMap(([a, b]): Pair<number>[] => [[a, b], [b, a]]);

/** A copy in which the first key of each pair does what the second does in `source`. */
function withKeysOf(table: Bytes, source: Bytes, moves: readonly Pair<number>[]): number[] {
  const next = [...table];
  for (const [to, from] of moves) {
    if (holdsTriplet(table, to) && holdsTriplet(source, from)) next.splice(to, 3, ...tripletAt(source, from));
  }
  return next;
}

interface WindowsTables {
  current: Bytes;
  factory: Bytes;
  currentFn: Bytes;
  factoryFn: Bytes;
}

/**
 * What each layer must hold; those without a table stay as they are. Whatever a user made of the keys that are moved is
 * replaced, but for advanced keys, which the Windows layer alone has: a switch ends those that it is about when it is
 * `turned`.
 */
export function layersWithFeatures({ mac, wasd }: LayoutFeatures, tables: WindowsTables, turned = both) {
  const { factory, current } = tables;
  const places = placesIn(factory);
  const moves = [
    ...inPlace(placesOfLayoutFeatures(factory)),
    ...(wasd ? exchanged(places.wasd) : []),
  ];
  const forMac = (table: Bytes) => withKeysOf(table, table, exchanged(places.modifiers));
  const isImitated = mac && !worksWithMacLayers(factory);

  const windows = withKeysOf(mergeKeyRectRestoringOnlyAdvancedSlotsToDefault(factory, current), factory, moves);
  const rightMeta = isImitated ? places.altRight.map((place): Pair<number> => [place, 0]) : [];
  const macLayer = withKeysOf(forMac(windows), tripletOfCode('MetaRight')!, rightMeta);
  const hasFn = !isKeyRectEmpty(tables.currentFn) && !isKeyRectEmpty(tables.factoryFn);
  const windowsFn = hasFn ? withKeysOf(tables.currentFn, tables.factoryFn, moves) : undefined;
  const macFn = windowsFn && forMac(windowsFn);
  const ended = placesOfLayoutFeatures(factory, turned);
  const kept = tripletStarts(current).filter((at) => isAdvancedKeyTriplet(current, at) && !ended.includes(at));
  return {
    default: withKeysOf(isImitated ? macLayer : windows, current, inPlace(kept)),
    fn: isImitated ? macFn : windowsFn,
    mac: mac ? macLayer : undefined,
    macFn: mac ? macFn : undefined,
  };
}

/** What the keys of each layer do of themselves while these switches are so. */
export const keysWith = (features: LayoutFeatures, factory: Bytes, factoryFn: Bytes = []) =>
  layersWithFeatures(features, { factory, current: factory, factoryFn, currentFn: factoryFn });
