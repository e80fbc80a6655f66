/*
 * Checks how advanced keys are kept in two places: a key table of three bytes per slot, and a
 * memory area with the records that the table points at. The first group writes maps into both and
 * reads them back, with pairs, long offsets and damaged data among the cases. The second group
 * translates single records to bytes and back, and puts new functions over old ones. The expected
 * numbers follow from the lengths of the records and the fixed order of the modes.
 */
import { describe, expect, test } from 'vitest';
import {
  type AdvancedKeyMaps,
  applyAdvancedMapsToKeyRect,
  deleteAdvancedKeySlot,
  emptyMaps,
  groupKeysByEqualPayload,
  mergeKeyMapsToFlat,
  parseKeyRectToAdvancedDeviceState,
  putAdvancedKey,
  withTypedPairs,
} from './advancedKeys';
import { type AdvancedKey, decodeAdvancedKey, encodeAdvancedKey } from './advancedRecords';

describe('advanced keys', () => {
  // The second byte is the length of what follows, so this record takes 6 bytes and the others 8.
  // In `socd` its upper half is the priority: 0x26 is priority 2 and length 6. Pairs name their
  // slots in the third and sixth byte, here 7 and 8, or 20 and 35.
  const tgl = [0x82, 4, 1, 4, 0, 0];
  const mt = [0x81, 6, 1, 4, 1, 5, 200, 0];
  const socd = [0x83, 0x26, 7, 1, 4, 8, 1, 7];
  const rs = [0x84, 6, 20, 1, 4, 35, 1, 7];
  // Each of the 40 keys has its own slot as last byte, so a restored key can be told from its
  // neighbours.
  const factory = Array.from({ length: 40 }, (_, slot) => [0x10, 0, slot]).flat();
  const write = (maps: Partial<AdvancedKeyMaps>) => {
    const all = { ...emptyMaps(), ...maps };
    const table = applyAdvancedMapsToKeyRect({ defaultKeyRect: factory, currentKeyRect: factory, maps: all });
    // The zeros stand for the unused rest of the memory.
    return { table, area: [...mergeKeyMapsToFlat(all), ...Array(300).fill(0)] };
  };
  const at = (table: number[], slot: number) => table.slice(3 * slot, 3 * slot + 3);

  test('are stored by mode and then by slot, and found again', () => {
    const pairs = { socd: { 7: socd, 8: socd }, rs: { 20: rs, 35: rs } };
    const maps = { tgl: { 9: tgl, 5: tgl, 12: tgl }, mt: { 2: mt }, ...pairs };
    const { table, area } = write(maps);
    // Slots ascend whatever the order in the literal: three records of 6 bytes put 5, 9 and 12 at
    // 0, 6 and 12, and `mt` follows at 18.
    expect([5, 9, 12, 2].map((slot) => at(table, slot)[1])).toEqual([0, 6, 12, 18]);
    // Each pair is stored twice, and each copy sets the pointers of both keys, so the later one
    // stays. The copies of `socd` lie at 26 and 34, those of `rs` at 42 and 50.
    expect([7, 8, 20, 35].map((slot) => at(table, slot))).toEqual([
      [0x83, 34, 0],
      [0x83, 34, 0],
      [0x84, 50, 0],
      [0x84, 50, 0],
    ]);
    expect(parseKeyRectToAdvancedDeviceState(table, area).maps).toEqual({ ...emptyMaps(), ...maps });
  });

  test('are found behind the first 255 bytes', () => {
    const long = [0x80, 253, ...Array(253).fill(1)];
    const { table, area } = write({ tgl: { 1: tgl }, dks: { 3: long }, end: { 4: [0x85, 2, 1, 4] } });
    // 6 bytes of `tgl` and 255 of `dks` come before it, so the offset is 261, or 0x0105, with the
    // low byte first.
    expect(at(table, 4)).toEqual([0x85, 0x05, 0x01]);
    expect(parseKeyRectToAdvancedDeviceState(table, area).maps.end).toEqual({ 4: [0x85, 2, 1, 4] });
  });

  test('the keys of a pair type what its record says', () => {
    const { table, area } = write({ tgl: { 5: tgl }, socd: { 7: socd, 8: socd }, rs: { 20: rs, 35: rs } });
    const typed = withTypedPairs(table, area);
    // Slots 7 and 20 type the first key of their record, 8 and 35 the second. Slot 9 has no
    // advanced key and keeps its factory byte.
    expect([7, 8, 20, 35, 9].map((slot) => at(typed, slot)[2])).toEqual([4, 7, 4, 7, 9]);
    expect(at(typed, 5)).toEqual(at(table, 5));
  });

  test('a pair goes as a whole, a like one of another key stays', () => {
    const { table, area } = write({ tgl: { 5: tgl, 9: tgl }, rs: { 20: rs, 35: rs } });
    const { maps } = parseKeyRectToAdvancedDeviceState(table, area);
    // Slot 35 takes 20 along, because both hold the same pair. Slots 5 and 9 hold equal bytes too,
    // but `tgl` is no pair, so 9 stays.
    const left = deleteAdvancedKeySlot(deleteAdvancedKeySlot(maps, '35'), '5');
    expect(left).toEqual({ ...emptyMaps(), tgl: { 9: tgl } });
    const rebound = applyAdvancedMapsToKeyRect({ defaultKeyRect: factory, currentKeyRect: table, maps: left });
    // Byte 27 is where slot 9 begins. Its record has moved from offset 6 to 0, now that the one
    // before it is gone.
    expect(rebound).toEqual(factory.toSpliced(27, 3, 0x82, 0, 0));
  });

  test('records that name keys outside the table, or end with the area, do no harm', () => {
    // Slot 200 lies beyond the 40 keys; a pointer written there would make the table longer.
    const { table } = write({ rs: { 20: rs.with(5, 200) } });
    expect(table).toHaveLength(factory.length);
    const pointer = factory.toSpliced(0, 3, 0x84, 0, 0);
    expect(parseKeyRectToAdvancedDeviceState(pointer, [0x84]).maps).toEqual(emptyMaps());
    // The first area ends one byte early. The second is whole by its own length, but too short for
    // a pair. The third holds a record of another type than the pointer names.
    for (const area of [rs.slice(0, 7), [0x84, 4, 20, 1, 4, 35], tgl]) {
      expect(parseKeyRectToAdvancedDeviceState(pointer, area).maps).toEqual(emptyMaps());
    }
  });

  test('the two keys of a pair are one entry of a list', () => {
    expect(groupKeysByEqualPayload({ 12: socd, 9: rs, 3: rs }))
      .toEqual([{ keys: ['3', '9'], data: rs }, { keys: ['12'], data: socd }]);
  });
});

describe('records', () => {
  const [a, b] = [{ slot: 30, key: 'KeyA' }, { slot: 32, key: 'KeyD' }];
  const row = (key: string, ...marks: [from: 0 | 1 | 2 | 3, to: 0 | 1 | 2 | 3][]) => ({
    key,
    marks: marks.map(([from, to]) => ({ from, to })),
  });
  const none = row('');

  // In the first `dks` record, 01 00 counts one entry in the first row and none in the others. Its
  // words 0x8064 and 0x0064 are the shallow point 100 on the way down and on the way up, hence the
  // mark from 0 to 3. The last four bytes are the points 100 and 4000.
  test.each<[string, AdvancedKey]>([
    ['82 04 2c 01 01 04', { mode: 'tgl', time: 300, key: 'KeyA' }],
    ['81 06 00 01 02 02 03 01', { mode: 'mt', time: 256, hold: 'ShiftLeft', tap: 'MS_LEFT' }],
    ['85 06 32 00 01 04 02 80', { mode: 'end', time: 50, press: 'KeyA', release: 'MetaRight' }],
    ['83 26 1e 01 04 20 01 07', { mode: 'socd', priority: 2, pair: [a, b] }],
    ['84 06 1e 01 04 20 01 07', { mode: 'rs', pair: [a, b] }],
    ['80 0c 01 00 01 04 64 80 64 00 64 00 a0 0f', {
      mode: 'dks',
      shallow: 100,
      deep: 4000,
      rows: [row('KeyA', [0, 3]), none, none, none],
    }],
    ['80 1e 02 11 01 04 64 80 2c 81 01 04 2c 01 2c 01 02 01 2c 81 2c 81 01 05 64 00 64 00 64 00 2c 01', {
      mode: 'dks',
      shallow: 100,
      deep: 300,
      rows: [row('KeyA', [0, 1], [2, 2]), none, row('ControlLeft', [1, 1]), row('KeyB', [3, 3])],
    }],
  ])('%s', (hex, key) => {
    const bytes = hex.split(' ').map((text) => parseInt(text, 16));
    expect(encodeAdvancedKey(key)).toEqual(bytes);
    expect(decodeAdvancedKey(bytes)).toEqual(key);
    // Five bytes are too few for every mode: `tgl` needs 6, the others 8.
    expect(decodeAdvancedKey(bytes.slice(0, 5))).toBeUndefined();
  });

  test('marks that end nowhere are not shown, and keys without a code are refused', () => {
    // The mark ends at 99, which is neither of the points 100 and 4000, so the row keeps its key
    // and loses the mark.
    const record = [0x80, 12, 1, 0, 1, 4, 100, 0x80, 99, 0, 100, 0, 0xa0, 0x0f];
    expect(decodeAdvancedKey(record)).toMatchObject({ rows: [row('KeyA'), none, none, none] });
    expect(() => encodeAdvancedKey({ mode: 'tgl', time: 1, key: '' })).toThrow();
  });

  test('a new function takes the place of what its keys did, and of the pair that was edited', () => {
    const rs = (one: number, other: number): AdvancedKey => ({
      mode: 'rs',
      pair: [{ slot: one, key: 'KeyA' }, { slot: other, key: 'KeyB' }],
    });
    const socd: AdvancedKey = { mode: 'socd', priority: 0, pair: [{ slot: 9, key: 'KeyC' }, { slot: 3, key: 'KeyB' }] };
    const held = (maps: AdvancedKeyMaps) =>
      Object.entries(maps).flatMap(([mode, records]) => Object.keys(records).map((slot) => mode + slot));
    const first = putAdvancedKey(putAdvancedKey(emptyMaps(), rs(1, 3), 1), { mode: 'tgl', time: 9, key: 'KeyA' }, 5);
    expect(held(first)).toEqual(['tgl5', 'rs1', 'rs3']);
    expect(held(putAdvancedKey(first, rs(5, 7), 5))).toEqual(['rs1', 'rs3', 'rs5', 'rs7']);
    // The pair was edited from slot 1, so slot 3 is freed as well, although the new pair uses
    // neither.
    expect(held(putAdvancedKey(first, rs(2, 4), 2, 1))).toEqual(['tgl5', 'rs2', 'rs4']);
    // Taking slot 3 ends the pair of 1 and 3. The new `socd` record is held once, under the first
    // slot it names.
    expect(held(putAdvancedKey(first, socd, 9))).toEqual(['tgl5', 'socd9']);
  });
});
