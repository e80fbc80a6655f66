/*
 * Checks the pure table functions of the keymap with plain byte arrays, so no keyboard or store
 * takes part. Every key is a slot of three bytes, and tests name it either by slot or by the start
 * of its triplet, which is three times the slot. The refusals get their tables through a reader
 * function, so a case can replace a single table. For advanced keys, `write` builds the key table
 * and the record area from the same maps, and the parser must get those maps back from the two.
 */
import { describe, expect, test } from 'vitest';
import {
  type AdvancedKeyMaps, applyAdvancedMapsToKeyRect, deleteAdvancedKeySlot, emptyMaps, groupKeysByEqualPayload,
  mergeKeyMapsToFlat, parseKeyRectToAdvancedDeviceState,
} from './advancedKeys';
import { findKeyByCode, findKeyByIndex, findKeyCode, resolveKeyCodeFromTripletStart } from './codeNames';
import { getReservedWakeFnSlotIndex, type KeyTable, type ReadTable, remapRefusal, restoreRefusal } from './guards';
import type { Layer } from './layers';

describe('names of stored keys', () => {
  // A code without a name still gets a text: the hex of its code, as for `0x05` and `0xff`, or a
  // label, as `CTRL` for kind 4.
  test.each([
    [1, 0x04, 'KeyA', 'A'], [2, 0x02, 'ShiftLeft', 'SHIFT'], [2, 0x05, undefined, '0x05'],
    [3, 0x02, 'MS_RIGHT', 'MS_RIGHT'], [1, 0xff, undefined, '0xff'], [4, 0x01, undefined, 'CTRL'],
  ])('kind %i, code %i: %s', (kind, code, name, text) => {
    // The leading 9 moves the kind to place 1 and the code to place 2, so both functions must use
    // the places they are given. They take their arguments in a different order.
    expect([findKeyCode([9, kind, code], 1, 2), findKeyByCode(1, [9, kind, code], 2)]).toEqual([name, text]);
  });

  test('by the triplet in a table', () => {
    const table = [0x10, 0, 0x0a, 0x10, 0, 0x35, 0x40, 1, 0, 0x10, 0, 0];
    // Start 11 would need bytes 11 to 13 of a table that ends at 11, and start 9 holds a whole
    // triplet whose code is 0. Neither has a name.
    const names = [-3, 0, 3, 6, 9, 11, 12].map((start) => resolveKeyCodeFromTripletStart(start, table));
    expect(names).toEqual([undefined, 'KeyG', 'Backquote', 'MS_LEFT', undefined, undefined, undefined]);
    expect([0, 3, 6, 12].map((start) => findKeyByIndex(start, table))).toEqual(['G', '`~', '', '']);
    expect(findKeyByCode(0, [1], 4)).toBe('');
  });
});

describe('keys that can\'t be changed', () => {
  const fnKey = [0x60, 1, 0];
  const plain = [0x10, 0, 4];
  const advanced = [0x85, 16, 0];
  const locked = [0x60, 5, 0];
  // Each layer has four slots, with starts 0, 3, 6 and 9. `fnLockList` reads in fours, a slot and
  // then a triplet: slot 1 comes twice, first with 1, 1, 1 and then with `locked`, and slot 2 has
  // 9, 9, 9, which no layer holds.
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

  // The columns are layer, triplet start, the refusal to remap, the refusal to restore, and the
  // tables that differ. The two refusals part ways on purpose: an advanced key can't be remapped
  // but can be restored, while a missing factory table stops only the restoring.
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
    // Null and not 0, because 0 is a real slot, as the line before shows.
    expect(getReservedWakeFnSlotIndex(() => [])).toBeNull();
  });
});

describe('advanced keys', () => {
  // The second byte of a record tells how many bytes follow, here 4. In `socd` only its low half
  // does so: 0x26 stands before 6 bytes. The pairs name their two slots at places 2 and 5.
  const tgl = [0x82, 4, 1, 4, 0, 0];
  const mt = [0x81, 6, 1, 4, 1, 5, 200, 0];
  const socd = [0x83, 0x26, 7, 1, 4, 8, 1, 7];
  const rs = [0x84, 6, 20, 1, 4, 35, 1, 7];
  const factory = Array.from({ length: 40 }, (_, slot) => [0x10, 0, slot]).flat();
  const write = (maps: Partial<AdvancedKeyMaps>) => {
    const all = { ...emptyMaps(), ...maps };
    const table = applyAdvancedMapsToKeyRect({ defaultKeyRect: factory, currentKeyRect: factory, maps: all });
    return { table, area: [...mergeKeyMapsToFlat(all), ...Array(300).fill(0)] };
  };
  const at = (table: number[], slot: number) => table.slice(3 * slot, 3 * slot + 3);

  test('are stored by mode and then by slot, and found again', () => {
    const pairs = { socd: { 7: socd, 8: socd }, rs: { 20: rs, 35: rs } };
    const maps = { tgl: { 9: tgl, 5: tgl, 12: tgl }, mt: { 2: mt }, ...pairs };
    const { table, area } = write(maps);
    expect([5, 9, 12, 2].map((slot) => at(table, slot)[1])).toEqual([0, 6, 12, 18]);
    // A pair is stored once for each of its keys. Three `tgl` of 6 bytes and one `mt` of 8 end at
    // 26, so the `socd` copies begin at 26 and 34, and both keys point to the later one.
    expect([7, 8, 20, 35].map((slot) => at(table, slot))).toEqual([
      [0x83, 34, 0], [0x83, 34, 0], [0x84, 50, 0], [0x84, 50, 0],
    ]);
    expect(parseKeyRectToAdvancedDeviceState(table, area).maps).toEqual({ ...emptyMaps(), ...maps });
  });

  test('are found behind the first 255 bytes', () => {
    const long = [0x80, 253, ...Array(253).fill(1)];
    const { table, area } = write({ tgl: { 1: tgl }, dks: { 3: long }, end: { 4: [0x85, 2, 1, 4] } });
    // The record begins at 6 + 255 = 261, which is 0x0105, and the low byte comes first.
    expect(at(table, 4)).toEqual([0x85, 0x05, 0x01]);
    expect(parseKeyRectToAdvancedDeviceState(table, area).maps.end).toEqual({ 4: [0x85, 2, 1, 4] });
  });

  test('a pair goes as a whole, a like one of another key stays', () => {
    const { table, area } = write({ tgl: { 5: tgl, 9: tgl }, rs: { 20: rs, 35: rs } });
    const { maps } = parseKeyRectToAdvancedDeviceState(table, area);
    const left = deleteAdvancedKeySlot(deleteAdvancedKeySlot(maps, '35'), '5');
    expect(left).toEqual({ ...emptyMaps(), tgl: { 9: tgl } });
    const rebound = applyAdvancedMapsToKeyRect({ defaultKeyRect: factory, currentKeyRect: table, maps: left });
    // Slot 9 begins at byte 27. Its record moves from 6 to 0 now that the one of slot 5 is gone,
    // and slots 5, 20 and 35 have their factory triplets again.
    expect(rebound).toEqual(factory.toSpliced(27, 3, 0x82, 0, 0));
  });

  test('records that name keys outside the table, or end with the area, do no harm', () => {
    const { table } = write({ rs: { 20: rs.with(5, 200) } });
    expect(table).toHaveLength(factory.length);
    const pointer = factory.toSpliced(0, 3, 0x84, 0, 0);
    expect(parseKeyRectToAdvancedDeviceState(pointer, [0x84]).maps).toEqual(emptyMaps());
    // The cut record is filed under slot 20, which it names itself, and not under slot 0, which
    // points to it.
    expect(parseKeyRectToAdvancedDeviceState(pointer, rs.slice(0, 4)).maps.rs).toEqual({ 20: rs.slice(0, 4) });
  });

  test('the two keys of a pair are one entry of a list', () => {
    expect(groupKeysByEqualPayload({ 12: socd, 9: rs, 3: rs }))
      .toEqual([{ keys: ['3', '9'], data: rs }, { keys: ['12'], data: socd }]);
  });
});
