import { withPairsAt } from './advancedKeys';
import type { Bytes } from './bytes';
import type { CodeName } from './codes';
import {
  findTripleStartIndex,
  holdsTriplet,
  tripletAt,
  tripletOfCode,
  tripletStartFromSlot,
  tripletStarts,
} from './keys';
import { readSetting } from './settings';

/** Two switches that rearrange keys. */
export interface LayoutFeatures {
  /** A layout for macOS. */
  mac: boolean;
  /** W, A, S, D and the arrow keys have changed places. */
  wasd: boolean;
}

/** The Windows layers as they are, and as they were from the factory. */
export type WindowsLayers = Readonly<
  Record<'currentKeyRect' | 'defaultKeyRect' | 'currentFnKeyRect' | 'defaultFnKeyRect', Bytes>
>;

type LayerName = 'default' | 'fn' | 'mac' | 'macFn';
type Pair<Key> = readonly [Key, Key];
type Pairs = readonly Pair<CodeName>[];

export const WASD_SWAP_PAIRS: Pairs = [
  ['KeyW', 'ArrowUp'],
  ['KeyA', 'ArrowLeft'],
  ['KeyS', 'ArrowDown'],
  ['KeyD', 'ArrowRight'],
];
export const MAC_MODIFIER_PAIRS: Pairs = [['MetaLeft', 'AltLeft'], ['MetaRight', 'AltRight']];

/** Nobody has filled it, or the keyboard has no such layer. */
export const isKeyRectEmpty = (table: Bytes) => table.every((byte) => byte === 0);

/** Each key with its partner. */
const bothWays = (pairs: Pairs): Pairs => pairs.flatMap(([one, other]): Pairs => [[one, other], [other, one]]);

/** Where this key is, by the factory's Windows layer. All layers have it at the same place. */
const placeOf = (factory: Bytes, key: CodeName) => findTripleStartIndex(factory, tripletOfCode(key)!);

const does = (table: Bytes, place: number | null, key: CodeName) =>
  place !== null && String(tripletAt(table, place)) === String(tripletOfCode(key));

type Turn = (table: Bytes, factory: Bytes, pairs: Pairs, isBack: boolean) => number[];

/** Keys do what their partners did, whatever that was. One whose partner the table lacks stays. */
const exchanged: Turn = (table, factory, pairs) => {
  const next = [...table];
  for (const pair of bothWays(pairs).map((keys) => keys.map((key) => placeOf(factory, key) ?? -1))) {
    if (pair.every((place) => holdsTriplet(table, place))) next.splice(pair[0], 3, ...tripletAt(table, pair[1]));
  }
  return next;
};

/** Keys type what their partners typed, all to the same side. Those that have a function of their own keep it. */
const renamed: Turn = (table, factory, pairs, isBack) => {
  const next = [...table];
  for (const [key, partner] of bothWays(pairs)) {
    const place = placeOf(factory, key);
    if (does(table, place, isBack ? partner : key))
      next.splice(place!, 3, ...tripletOfCode(isBack ? key : partner)!);
  }
  return next;
};

const unchanged: Turn = (table) => [...table];

/**
 * Which keys each switch is about, and what becomes of them on each layer when it is turned; once more, and all is as
 * before. The Mac layers are made for a Mac. The Windows layers imitate them on a keyboard that does not work with them.
 */
const switches = {
  wasd: { pairs: WASD_SWAP_PAIRS, default: exchanged, fn: exchanged, mac: exchanged, macFn: exchanged },
  mac: { pairs: MAC_MODIFIER_PAIRS, default: renamed, fn: exchanged, mac: unchanged, macFn: unchanged },
};

/** A layer after these switches were turned; `isBack`: from a Mac's layout to its own. */
export function withTurned(
  layer: LayerName,
  table: Bytes,
  factory: Bytes,
  turned: LayoutFeatures,
  isBack = false,
): number[] {
  let next = [...table];
  for (const feature of ['wasd', 'mac'] as const) {
    const { pairs, [layer]: turn } = switches[feature];
    if (turned[feature]) next = turn(next, factory, pairs, isBack);
  }
  return next;
}

/** The records of its advanced keys after the same: a pair names both of its keys. */
export function recordsWithTurned(records: Bytes, table: Bytes, factory: Bytes, turned: LayoutFeatures): number[] {
  const slots = withTurned('default', tripletStarts(table).flatMap((_, slot) => [slot, slot, slot]), factory, turned);
  return withPairsAt(records, table, (slot) => slots[tripletStartFromSlot(slot)] ?? slot);
}

/**
 * Above 0 when the Windows layer imitates a Mac's, below when not. The right Alt key tells: who exchanges the left ones by
 * hand leaves it alone, and his Fn layer too. Otherwise most of the others do, and the Fn layer where they are even.
 */
function imitation({ currentKeyRect: current, defaultKeyRect: factory, ...fn }: WindowsLayers): number {
  const byFn = exchange(fn.currentFnKeyRect, fn.defaultFnKeyRect, factory, MAC_MODIFIER_PAIRS) / 2;
  const isOwn = does(current, placeOf(factory, 'AltRight'), 'AltRight');
  if (isOwn && byFn <= 0) return -1;
  // Right Alt that got its own function back doesn't count. The Fn layer decides where the others are even.
  return bothWays(MAC_MODIFIER_PAIRS).reduce((sum, [key, partner]) => {
    const place = placeOf(factory, key);
    return sum + Number(does(current, place, partner)) - Number(does(current, place, key));
  }, byFn + Number(isOwn));
}

/** Whether the Windows layer imitates a Mac's. */
export const isDriverMacLayoutApplied = (layers: WindowsLayers) => imitation(layers) > 0;

/** Which switches have moved what keys do of themselves. Whoever puts arrows onto W, A, S and D by hand has turned none. */
export const turnedOn = (layers: WindowsLayers, settings: Bytes): LayoutFeatures => ({
  mac: isDriverMacLayoutApplied(layers),
  wasd: readSetting(settings, 'wasdSwap'),
});

/**
 * Above 0 when a layer has exchanged the keys of these pairs, below when not, by what it does from the factory. Only whole
 * pairs tell: one half may come from its user.
 */
const exchange = (table: Bytes, own: Bytes, factory: Bytes, pairs: Pairs) =>
  pairs.filter((pair) => pair.every((key) => placeOf(factory, key) !== null)).reduce((sum, pair) => {
    const both = (bytes: Bytes, keys: Pair<CodeName>) =>
      String(keys.map((key) => tripletAt(bytes, placeOf(factory, key)!)));
    const [held, usual, turned] = [both(table, pair), both(own, pair), both(own, [pair[1], pair[0]])];
    return sum + Number(held === turned) - Number(held === usual);
  }, 0);

/** Which switches must be turned on a layer to be as `wanted`. Where none of its keys tells, the setting does. */
export function toTurn(
  wanted: LayoutFeatures,
  layer: LayerName,
  { table, own, windows, settings }: Record<'table' | 'own' | 'settings', Bytes> & { windows: WindowsLayers },
): LayoutFeatures {
  const { defaultKeyRect: factory } = windows;
  const mac = layer === 'fn' && exchange(table, own, factory, MAC_MODIFIER_PAIRS) || imitation(windows);
  const isSwapped = readSetting(settings, 'wasdSwap');
  const wasd = exchange(table, own, factory, WASD_SWAP_PAIRS) || (isSwapped ? 1 : -1);
  return {
    mac: wanted.mac ? mac < 0 : mac > 0,
    wasd: wanted.wasd !== isSwapped && (wanted.wasd ? wasd < 0 : wasd > 0),
  };
}

/** Whether the switch for it is on: the keyboard works with its Mac layers, or imitates them. */
export const isMacLayoutInUse = (settings: Bytes, layers: WindowsLayers) =>
  readSetting(settings, 'systemMode') !== 0 || isDriverMacLayoutApplied(layers);

/** A keyboard that has this key is made to work with its Mac layers. */
export const hasRightMeta = (factory: Bytes) => placeOf(factory, 'MetaRight') !== null;
