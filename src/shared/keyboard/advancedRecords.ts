import { type Bytes, toWord, wordAt } from './bytes';
import { KeyType } from './codes';
import { findKeyCode, pairOfCode } from './keys';

/** The order in which their records lie in the keyboard's memory. */
export const ADVANCED_MODES = ['tgl', 'mt', 'socd', 'rs', 'dks', 'end'] as const;
export type AdvancedMode = (typeof ADVANCED_MODES)[number];

const types = {
  tgl: KeyType.ADV_TGL,
  mt: KeyType.ADV_MT,
  socd: KeyType.ADV_SOCD,
  rs: KeyType.ADV_RS,
  dks: KeyType.ADV_DKS,
  end: KeyType.ADV_END,
} as const satisfies Record<AdvancedMode, KeyType>;

export const modeOfType = (type: number) => ADVANCED_MODES.find((mode) => types[mode] === type);

/** One of the two keys of a pair: its slot, and its name. */
export interface PairMember {
  slot: number;
  key: string;
}

/** When a dynamic keystroke acts: down past the shallow point, past the deep one, up past the deep one, the shallow. */
export type DksStage = 0 | 1 | 2 | 3;

/** The action's key is down from one stage to a later one, or tapped where both are the same. */
export interface DksMark {
  from: DksStage;
  to: DksStage;
}

interface DksRow {
  /** Empty for a row that does nothing. */
  key: string;
  marks: readonly DksMark[];
}

/** What an advanced key does. Keys are names of `codeValues`, times are milliseconds, points are steps of travel. */
export type AdvancedKey =
  | { mode: 'tgl'; time: number; key: string }
  | { mode: 'mt'; time: number; hold: string; tap: string }
  | { mode: 'end'; time: number; press: string; release: string }
  /** `priority`: 0 the last one wins, 1 neither acts, 2 the first key wins, 3 the second. */
  | { mode: 'socd'; priority: number; pair: readonly [PairMember, PairMember] }
  | { mode: 'rs'; pair: readonly [PairMember, PairMember] }
  | { mode: 'dks'; shallow: number; deep: number; rows: readonly DksRow[] };

const ROWS = 4;
const ENTRY_LENGTH = 6;
const DOWNWARDS = 0x8000;

function keyBytes(key: string): Bytes {
  const pair = pairOfCode(key);
  if (!pair) throw new RangeError(`An advanced key can't press "${key}"`);
  return pair;
}

const pairBytes = (pair: readonly PairMember[]) => pair.flatMap(({ slot, key }) => [slot, ...keyBytes(key)]);

/** How each stage stands in a record: its point, and a mark on the way down. */
const stageWords = (shallow: number, deep: number) => [shallow | DOWNWARDS, deep | DOWNWARDS, deep, shallow];

function dksBytes({ rows, shallow, deep }: Extract<AdvancedKey, { mode: 'dks' }>): number[] {
  const words = stageWords(shallow, deep);
  const entries = Array.from({ length: ROWS }, (_, row) => {
    const { key, marks } = rows[row] ?? { key: '', marks: [] };
    const inOrder = key ? marks.toSorted((one, other) => one.from - other.from) : [];
    return inOrder.map(({ from, to }) => [...keyBytes(key), ...toWord(words[from]), ...toWord(words[to])]);
  });
  const [first, second, third, fourth] = entries.map(({ length }) => length);
  return [first | (second << 4), third | (fourth << 4), ...entries.flat(2), ...toWord(shallow), ...toWord(deep)];
}

function body(key: AdvancedKey): number[] {
  switch (key.mode) {
    case 'tgl':
      return [...toWord(key.time), ...keyBytes(key.key)];
    case 'mt':
      return [...toWord(key.time), ...keyBytes(key.hold), ...keyBytes(key.tap)];
    case 'end':
      return [...toWord(key.time), ...keyBytes(key.press), ...keyBytes(key.release)];
    case 'dks':
      return dksBytes(key);
    default:
      return pairBytes(key.pair);
  }
}

/** The record that the keyboard keeps of it. Throws for a key that no record can name. */
export function encodeAdvancedKey(key: AdvancedKey): number[] {
  const bytes = body(key);
  const priority = key.mode === 'socd' ? (key.priority & 0x0f) << 4 : 0;
  return [types[key.mode], bytes.length | priority, ...bytes];
}

const keyAt = (record: Bytes, at: number) => findKeyCode(record, at, at + 1) ?? '';
const pairIn = (record: Bytes) =>
  [2, 5].map((at) => ({ slot: record[at], key: keyAt(record, at + 1) })) as unknown as readonly [
    PairMember,
    PairMember,
  ];

/** A mark whose ends are none of the four stages is left out, and so is a second one at the same stage. */
function marksIn(entries: readonly Bytes[], words: readonly number[]): DksRow['marks'] {
  const stageAt = (entry: Bytes, at: number) => words.indexOf(wordAt(entry, at));
  const marks = entries.map((entry) => ({ from: stageAt(entry, 2), to: stageAt(entry, 4) }));
  return marks.filter(({ from, to }, at) =>
    from >= 0 && to >= 0 && marks.findIndex((mark) => mark.from === from) === at
  ) as DksRow['marks'];
}

/** Where the entries of each row of a dynamic keystroke begin, and how many there are. */
function dksRowsIn(record: Bytes): { at: number; count: number }[] {
  let next = 4;
  return [record[2] & 0x0f, record[2] >> 4, record[3] & 0x0f, record[3] >> 4].map((count) => {
    const at = next;
    next += count * ENTRY_LENGTH;
    return { at, count };
  });
}

function dksIn(record: Bytes): AdvancedKey {
  const [shallow, deep] = [wordAt(record, record.length - 4), wordAt(record, record.length - 2)];
  const rows = dksRowsIn(record).map(({ at, count }) => {
    const entries = Array.from({ length: count }, (_, entry) => record.slice(at + entry * ENTRY_LENGTH));
    return { key: entries.length ? keyAt(entries[0], 0) : '', marks: marksIn(entries, stageWords(shallow, deep)) };
  });
  return { mode: 'dks', shallow, deep, rows };
}

/** What a record holds, keys without a name too. */
export interface RecordParts {
  /** The two bytes of each key; nothing for a row that does nothing. */
  keys: readonly (Bytes | undefined)[];
  /** In milliseconds. */
  time?: number;
  /** As in `AdvancedKey`. */
  priority?: number;
  /** Which of its keys always wins, if one does. */
  winner?: number;
}

export function partsOfRecord(record: Bytes): RecordParts {
  const keysAt = (...places: number[]) => places.map((at) => record.slice(at, at + 2));
  const mode = modeOfType(record[0]);
  const priority = record[1] >> 4;
  if (mode === 'dks') return { keys: dksRowsIn(record).map(({ at, count }) => (count ? keysAt(at)[0] : undefined)) };
  if (mode === 'rs') return { keys: keysAt(3, 6) };
  if (mode === 'socd') return { keys: keysAt(3, 6), priority, winner: priority < 2 ? undefined : priority - 2 };
  return { keys: mode === 'tgl' ? keysAt(4) : keysAt(4, 6), time: wordAt(record, 2) };
}

/** What a record says; nothing for one that is cut off. Keys without a name are empty. */
export function decodeAdvancedKey(record: Bytes): AdvancedKey | undefined {
  const mode = modeOfType(record[0]);
  if (!mode || record.length < (mode === 'tgl' ? 6 : 8)) return undefined;
  const time = wordAt(record, 2);
  switch (mode) {
    case 'tgl':
      return { mode, time, key: keyAt(record, 4) };
    case 'mt':
      return { mode, time, hold: keyAt(record, 4), tap: keyAt(record, 6) };
    case 'end':
      return { mode, time, press: keyAt(record, 4), release: keyAt(record, 6) };
    case 'socd':
      return { mode, priority: record[1] >> 4, pair: pairIn(record) };
    case 'rs':
      return { mode, pair: pairIn(record) };
    case 'dks':
      return dksIn(record);
  }
}
