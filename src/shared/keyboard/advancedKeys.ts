import {
  ADVANCED_MODES,
  type AdvancedKey,
  type AdvancedMode,
  decodeAdvancedKey,
  encodeAdvancedKey,
  modeOfType,
} from './advancedRecords';
import { type Bytes, toWord, wordAt } from './bytes';
import { KeyType } from './codes';
import {
  holdsTriplet,
  isAdvancedKeyTriplet,
  tripletAt,
  tripletOfCode,
  tripletStartFromSlot,
  tripletStarts,
} from './keys';

/** Records by slot. The slots ascend, as the keys of an object that are whole numbers do. */
export type SlotRecords = Readonly<Record<string, Bytes>>;
export type AdvancedKeyMaps = Readonly<Record<AdvancedMode, SlotRecords>>;

/** The mode of the advanced key that stands there, if one does. */
export const advancedModeAt = (table: Bytes, start: number) => modeOfType(table[start]);

/** Modes whose record names two keys. */
export const PAIR_MODES: readonly number[] = [KeyType.ADV_SOCD, KeyType.ADV_RS];

/** The keys whose function stands in this record, which was found at `slot`. */
export const slotsOfRecord = (record: Bytes, slot: number): readonly number[] =>
  PAIR_MODES.includes(record[0]) ? [record[2], record[5]] : [slot];

export const emptyMaps = (): Record<AdvancedMode, Record<string, Bytes>> => ({
  tgl: {},
  mt: {},
  socd: {},
  rs: {},
  dks: {},
  end: {},
});

/** Puts the slots that share one record together, as the two keys of a pair do. */
export function groupKeysByEqualPayload(map: SlotRecords = {}): { keys: string[]; data: Bytes }[] {
  const groups = new Map<string, { keys: string[]; data: Bytes }>();
  for (const [slot, data] of Object.entries(map)) {
    const group = groups.get(String(data));
    if (group) group.keys.push(slot);
    else groups.set(String(data), { keys: [slot], data });
  }
  return [...groups.values()];
}

/** Which bytes a pair needs. */
const PAIR_LENGTH = 8;

/**
 * The record of that type that begins there. Nothing where another one lies, or the area ends too soon: written back,
 * it would take bytes of the next one for its own.
 */
function recordAt(area: Bytes, offset: number, type: number): Bytes | undefined {
  const length = area[offset + 1];
  if (area[offset] !== type || length === undefined) return undefined;
  const end = offset + 2 + (type === KeyType.ADV_SOCD ? length & 0x0f : length);
  const isWhole = end <= area.length && (!PAIR_MODES.includes(type) || end - offset >= PAIR_LENGTH);
  return isWhole ? area.slice(offset, end) : undefined;
}

/** What the Windows layer and the memory of records say together. */
export function parseKeyRectToAdvancedDeviceState(table: Bytes, area: Bytes) {
  const maps = emptyMaps();
  const advancedKeysAddedBySlot: Record<string, Bytes> = {};
  for (const [slot, start] of tripletStarts(table).entries()) {
    const mode = advancedModeAt(table, start);
    const [type, low, high] = tripletAt(table, start);
    const record = mode && recordAt(area, wordAt([low, high], 0), type);
    if (!record) continue;
    for (const key of mode === 'rs' ? slotsOfRecord(record, slot) : [slot]) {
      maps[mode][key] = record;
      advancedKeysAddedBySlot[key] = record;
    }
  }
  return { maps, advancedKeysAddedBySlot };
}

/** The table with what the keys of a pair type, as their record says, in place of their pointers. */
export function withTypedPairs(table: Bytes, area: Bytes): number[] {
  const { advancedKeysAddedBySlot: records } = parseKeyRectToAdvancedDeviceState(table, area);
  return tripletStarts(table).flatMap((start, slot) => {
    const key = records[slot] && decodeAdvancedKey(records[slot]);
    const own = key && 'pair' in key ? key.pair.find((member) => member.slot === slot) : undefined;
    return tripletOfCode(own?.key ?? '') ?? tripletAt(table, start);
  });
}

/** The memory when keys have changed places: the record of a pair names both, by slots. */
export function withPairsAt(area: Bytes, table: Bytes, slotNow: (slot: number) => number): number[] {
  const next = [...area];
  for (const [type, low, high] of tripletStarts(table).map((start) => tripletAt(table, start))) {
    const offset = wordAt([low, high], 0);
    if (!PAIR_MODES.includes(type) || !recordAt(area, offset, type)) continue;
    for (const at of [offset + 2, offset + 5]) next[at] = slotNow(area[at]);
  }
  return next;
}

/** The maps without this key; a pair goes as a whole. */
export function deleteAdvancedKeySlot(maps: AdvancedKeyMaps, slotKey: string): AdvancedKeyMaps {
  const kept = emptyMaps();
  for (const mode of ADVANCED_MODES) {
    const pair = PAIR_MODES.includes(maps[mode][slotKey]?.[0]) ? String(maps[mode][slotKey]) : undefined;
    for (const [slot, record] of Object.entries(maps[mode])) {
      if (slot !== slotKey && String(record) !== pair) kept[mode][slot] = record;
    }
  }
  return kept;
}

/** The maps with one record for each pair that settles who wins: for a memory that has no room for its copy. */
const withoutCopies = (maps: AdvancedKeyMaps): AdvancedKeyMaps => ({
  ...maps,
  socd: Object.fromEntries(groupKeysByEqualPayload(maps.socd).map(({ keys: [slot], data }) => [slot, data])),
});

const entriesInOrder = (maps: AdvancedKeyMaps) => ADVANCED_MODES.flatMap((mode) => Object.entries(maps[mode]));

/** The records end to end. `applyAdvancedMapsToKeyRect` counts their places in the same order. */
export const mergeKeyMapsToFlat = (maps: AdvancedKeyMaps): number[] =>
  entriesInOrder(maps).flatMap(([, record]) => record);

/** The table as it is, but for its advanced keys: they do what they did from the factory. */
export function mergeKeyRectRestoringOnlyAdvancedSlotsToDefault(factory: Bytes, current: Bytes): number[] {
  const isRestored = (start: number) => isAdvancedKeyTriplet(current, start) && holdsTriplet(factory, start);
  return tripletStarts(current).filter(isRestored)
    .reduce((table, start) => table.toSpliced(start, 3, ...tripletAt(factory, start)), [...current]);
}

interface Binding {
  defaultKeyRect: Bytes;
  currentKeyRect: Bytes;
  maps: AdvancedKeyMaps;
}

/** The Windows layer with a pointer to each record; keys that have none any more do what they did from the factory. */
export function applyAdvancedMapsToKeyRect({ defaultKeyRect, currentKeyRect, maps }: Binding): number[] {
  const table = [...currentKeyRect];
  const put = (start: number, bytes: Bytes) => {
    if (start + bytes.length <= table.length) table.splice(start, bytes.length, ...bytes);
  };
  for (const start of tripletStarts(table)) {
    if (isAdvancedKeyTriplet(table, start)) put(start, tripletAt(defaultKeyRect, start));
  }
  let offset = 0;
  for (const [slot, record] of entriesInOrder(maps)) {
    const pointer = [record[0], ...toWord(offset)];
    const keys = record.length > 2 ? slotsOfRecord(record, Number(slot)) : [];
    keys.forEach((key) => put(tripletStartFromSlot(key), pointer));
    offset += record.length;
  }
  return table;
}

/** The memory with these records, and the Windows layer that points at them; nothing where it has no room. */
export function bindAdvancedKeys({ maps: all, ...tables }: Binding, size: number) {
  const maps = mergeKeyMapsToFlat(all).length > size ? withoutCopies(all) : all;
  const records = mergeKeyMapsToFlat(maps);
  if (records.length > size) return undefined;
  return {
    advancedKeyMatrix: [...records, ...new Array<number>(size - records.length).fill(0)],
    currentKeyRect: applyAdvancedMapsToKeyRect({ ...tables, maps }),
  };
}

/**
 * The maps with this advanced key on its slot; a pair names its own. Whatever these keys did before goes, and so does
 * the key or pair on the slot that was `edited`.
 */
export function putAdvancedKey(maps: AdvancedKeyMaps, key: AdvancedKey, slot: number, edited = slot): AdvancedKeyMaps {
  const record = encodeAdvancedKey(key);
  const slots = 'pair' in key ? key.pair.map((member) => member.slot) : [slot];
  const freed = [...slots, edited].reduce((left, taken) => deleteAdvancedKeySlot(left, String(taken)), maps);
  const holders = key.mode === 'socd' ? slots.slice(0, 1) : slots;
  return { ...freed, [key.mode]: { ...freed[key.mode], ...Object.fromEntries(holders.map((held) => [held, record])) } };
}
