/*
 * Checks which toast refuses a remap of a key and which refuses its restore, and where the Fn key
 * is found. One set of small tables plays the keyboard; a case lays the tables it wants different
 * over them, and `read` hands the result to the guards as their only source.
 */
import { describe, expect, test } from 'vitest';
import { getReservedWakeFnSlotIndex, type KeyTable, type ReadTable, remapRefusal, restoreRefusal } from './guards';
import type { Layer } from './layers';

describe("keys that can't be changed", () => {
  const fnKey = [0x60, 1, 0];
  const plain = [0x10, 0, 4];
  const advanced = [0x85, 16, 0];
  const locked = [0x60, 5, 0];
  // Each layer table holds four keys, at 0, 3, 6 and 9. The lock list names slot 1 twice and the
  // later entry counts: `locked` stands at 9 in the Fn table, so the key at 3 may not change. Slot
  // 2 is bound to 9, 9, 9, which stands nowhere in that table, so it is not locked.
  const tables: Partial<Record<KeyTable, number[]>> = {
    currentKeyRect: [...fnKey, ...advanced, ...plain, ...plain],
    macCurrentKeyRect: [...fnKey, ...plain, ...plain, ...plain],
    currentFnKeyRect: [...fnKey, ...plain, ...advanced, ...locked],
    defaultKeyRect: [...fnKey, ...plain, ...plain, ...plain],
    macDefaultKeyRect: [...fnKey, ...plain, ...plain, ...plain],
    defaultFnKeyRect: [...fnKey, ...plain, ...plain, ...locked],
    fnLockList: [1, 1, 1, 1, 1, ...locked, 2, 9, 9, 9, 0xff, 0xff, 0xff, 0xff],
  };
  const read = (changes: typeof tables): ReadTable => (table) => ({ ...tables, ...changes })[table] ?? [];

  // Of the two toast names, the first is for a remap and the second for a restore.
  test.each<[string, Layer, number, string | undefined, string | undefined, typeof tables]>([
    ['before the table', 'default', -3, 'invalidKeyIndex', 'invalidKeyIndex', {}],
    ['across its end', 'default', 10, 'invalidKeyIndex', 'invalidKeyIndex', {}],
    ['at its end', 'default', 9, undefined, undefined, {}],
    ['unknown from the factory', 'default', 9, undefined, 'defaultMappingIncomplete', { defaultKeyRect: fnKey }],
    ['the Fn key', 'mac', 0, 'systemReservedKey', 'systemReservedKey', {}],
    ['the Fn key, but not for a Mac', 'default', 0, undefined, undefined, { macDefaultKeyRect: [...plain, ...fnKey] }],
    ['an advanced key', 'default', 3, 'slotBlockedByAdvancedKey', undefined, {}],
    ['the same on a layer where it is none', 'mac', 3, undefined, undefined, {}],
    ['locked by its last entry', 'fn', 3, 'fnLayerLocked', 'fnLayerLocked', {}],
    ['locked by what the layer lacks', 'fn', 6, 'slotBlockedByAdvancedKey', undefined, {}],
    ['locked, but without a factory table', 'fn', 3, undefined, 'defaultMappingIncomplete', { defaultFnKeyRect: [] }],
  ])('%s (%s, %i)', (_, layer, start, remap, restore, changes) => {
    const toast = (name?: string) => name && `toast.${name}`;
    expect([remapRefusal(layer, start, read(changes)), restoreRefusal(layer, start, read(changes))])
      .toEqual([toast(remap), toast(restore)]);
  });

  test('the Fn key is known by the one table that has been read', () => {
    expect(getReservedWakeFnSlotIndex(read({ macDefaultKeyRect: [] }))).toBe(0);
    expect(getReservedWakeFnSlotIndex(() => [])).toBeNull();
  });
});
