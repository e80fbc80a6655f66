import { KeyType } from '@/data/keys';
import { highLowToDecimal, splitHighLowBytes, toByte } from '@shared/protocol';
import { type Bytes, isAdvancedKeyTriplet, tripletAt, tripletStartFromSlot, tripletStarts } from './triplets';

/** The order in which their records lie in the keyboard's memory. */
export const ADVANCED_MODES = ['tgl', 'mt', 'socd', 'rs', 'dks', 'end'] as const;
export type AdvancedMode = (typeof ADVANCED_MODES)[number];

/** Records by slot. The slots ascend, as the keys of an object that are whole numbers do. */
export type SlotRecords = Readonly<Record<string, Bytes>>;
export type AdvancedKeyMaps = Readonly<Record<AdvancedMode, SlotRecords>>;

const modeOfType: Readonly<Record<number, AdvancedMode | undefined>> = {
  [KeyType.ADV_DKS]: 'dks',
  [KeyType.ADV_MT]: 'mt',
  [KeyType.ADV_TGL]: 'tgl',
  [KeyType.ADV_SOCD]: 'socd',
  [KeyType.ADV_RS]: 'rs',
  [KeyType.ADV_END]: 'end',
};

/** The mode of the advanced key that stands there, if one does. */
export const advancedModeAt = (table: Bytes, start: number) => modeOfType[table[start]];

/** Modes whose record names two keys. */
export const PAIR_MODES: readonly number[] = [KeyType.ADV_SOCD, KeyType.ADV_RS];

const pairSlots = (record: Bytes) => [record[2], record[5]].filter((slot) => slot !== undefined);

const ROW_ENTRY_LENGTH = 6;

/** The counts of entries that one byte of a DKS record holds for two rows. */
export const extractKeyCounts = (byte: number): [number, number] => [byte & 0x0f, (byte >> 4) & 0x0f];

export const getRowData = (bytes: Bytes, rows: number, offset: number) =>
  bytes.slice(offset, offset + rows * ROW_ENTRY_LENGTH);

export const emptyMaps = (): Record<AdvancedMode, Record<string, Bytes>> =>
  ({ tgl: {}, mt: {}, socd: {}, rs: {}, dks: {}, end: {} });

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

/** The record that begins there; nothing where the area ends before its length. */
function recordAt(area: Bytes, offset: number, type: number): Bytes | undefined {
  const length = area[offset + 1];
  if (length === undefined) return undefined;
  return area.slice(offset, offset + 2 + (type === KeyType.ADV_SOCD ? length & 0x0f : length));
}

/** What the Windows layer and the memory of records say together. */
export function parseKeyRectToAdvancedDeviceState(table: Bytes, area: Bytes) {
  const maps = emptyMaps();
  const advancedKeysAddedBySlot: Record<string, Bytes> = {};
  for (const [slot, start] of tripletStarts(table).entries()) {
    const mode = advancedModeAt(table, start);
    const [type, low, high] = tripletAt(table, start);
    const record = mode && recordAt(area, highLowToDecimal(high, low), type);
    if (!record) continue;
    for (const key of mode === 'rs' ? pairSlots(record) : [slot]) {
      maps[mode][key] = record;
      advancedKeysAddedBySlot[key] = record;
    }
  }
  return { maps, advancedKeysAddedBySlot };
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

const entriesInOrder = (maps: AdvancedKeyMaps) => ADVANCED_MODES.flatMap((mode) => Object.entries(maps[mode]));

/** The records end to end. `applyAdvancedMapsToKeyRect` counts their places in the same order. */
export const mergeKeyMapsToFlat = (maps: AdvancedKeyMaps): number[] =>
  entriesInOrder(maps).flatMap(([, record]) => record);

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
    const keys = PAIR_MODES.includes(record[0]) ? pairSlots(record) : [Number(slot)];
    const pointer = [record[0], ...splitHighLowBytes(offset).map(toByte)];
    if (record.length > 2) keys.forEach((key) => put(tripletStartFromSlot(key), pointer));
    offset += record.length;
  }
  return table;
}
