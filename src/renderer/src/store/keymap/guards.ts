import type { TextKey } from '@/locales';
import {
  type Bytes,
  findTripleStartIndex,
  holdsTriplet,
  isAdvancedKeyTriplet,
  type Triplet,
  tripletAt,
  tripletStartFromSlot,
  tripletStarts,
  WAKEUP_TRIPLE,
} from '@shared/keyboard';
import { isFnLayer, type Layer, layerTables } from './layers';

type LayerTable = (typeof layerTables)[Layer]['current' | 'factory'];
export type KeyTable = LayerTable | 'fnLockList';
/** The screen's tables, or the keyboard's own while a change is made. */
export type ReadTable = (table: KeyTable) => Bytes;

export const SLOT_BLOCKED_TOAST_KEY = 'toast.slotBlockedByAdvancedKey' satisfies TextKey;

const ENTRY_LENGTH = 4;

/** The keyboard's list of keys that are bound to a function: by slot, the function that binds them. */
export function getFnLockMap(list: Bytes): ReadonlyMap<number, Triplet> {
  const locks = new Map<number, Triplet>();
  for (let at = 0; at + ENTRY_LENGTH <= list.length; at += ENTRY_LENGTH) {
    const entry = list.slice(at, at + ENTRY_LENGTH);
    if (entry.some((byte) => byte !== 0xff)) locks.set(entry[0], tripletAt(entry, 1));
  }
  return locks;
}

/** The keys that may not change on an Fn layer: those whose function stands anywhere in its table. */
export function getFnLockedStarts(layer: Layer, read: ReadTable): ReadonlySet<number> {
  if (!isFnLayer(layer)) return new Set();
  const { current, factory } = layerTables[layer];
  const table = read(current).slice(0, read(factory).length);
  const standing = new Set(tripletStarts(table).map((start) => String(tripletAt(table, start))));
  const locked = [...getFnLockMap(read('fnLockList'))].filter(([, triplet]) => standing.has(String(triplet)));
  return new Set(locked.map(([slot]) => tripletStartFromSlot(slot)));
}

/** Where the Fn key is, on every layer. None when Windows and Mac disagree about it. */
export function getReservedWakeFnSlotIndex(read: ReadTable): number | null {
  const windows = findTripleStartIndex(read('defaultKeyRect'), WAKEUP_TRIPLE);
  const mac = findTripleStartIndex(read('macDefaultKeyRect'), WAKEUP_TRIPLE);
  return windows === null || mac === null || windows === mac ? windows ?? mac : null;
}

/** The tables that `remapRefusal` and `restoreRefusal` ask for. */
export const guardTables = (layer: Layer): KeyTable[] => [
  layerTables[layer].current,
  'defaultKeyRect',
  'macDefaultKeyRect',
  ...(isFnLayer(layer) ? [layerTables[layer].factory, 'fnLockList'] as const : []),
];

function systemRefusal(layer: Layer, start: number, read: ReadTable): TextKey | undefined {
  if (getReservedWakeFnSlotIndex(read) === start) return 'toast.systemReservedKey';
  return getFnLockedStarts(layer, read).has(start) ? 'toast.fnLayerLocked' : undefined;
}

/** Why this key can't be given another function, if it can't. */
export function remapRefusal(layer: Layer, start: number, read: ReadTable): TextKey | undefined {
  const table = read(layerTables[layer].current);
  if (!holdsTriplet(table, start)) return 'toast.invalidKeyIndex';
  return systemRefusal(layer, start, read) ?? (isAdvancedKeyTriplet(table, start) ? SLOT_BLOCKED_TOAST_KEY : undefined);
}

/** Why it can't have its factory function back. An advanced key can. */
export function restoreRefusal(layer: Layer, start: number, read: ReadTable): TextKey | undefined {
  const { current, factory } = layerTables[layer];
  if (!holdsTriplet(read(current), start)) return 'toast.invalidKeyIndex';
  if (!holdsTriplet(read(factory), start)) return 'toast.defaultMappingIncomplete';
  return systemRefusal(layer, start, read);
}

interface AdvancedPick {
  tripletStart: number;
  currentKeyRect: Bytes;
  /** Whether an advanced key is being edited; its own keys may then be picked again. */
  isDrawerEdit: boolean;
  allowedTripletStarts: ReadonlySet<number>;
}

export const isPhysicalSlotBlockedForAdvancedPick = (
  { tripletStart, currentKeyRect, isDrawerEdit, allowedTripletStarts }: AdvancedPick,
) => isAdvancedKeyTriplet(currentKeyRect, tripletStart) && !(isDrawerEdit && allowedTripletStarts.has(tripletStart));
