import { formatToHex, toByte } from '../protocol/bytes';
import type { Bytes } from './bytes';
import { allkeys, type CodeName, codeValues, KeyType } from './codes';

/** What one key does: its type and two bytes whose meaning the type decides. */
export type Triplet = readonly [type: number, first: number, second: number];

const SLOT_LENGTH = 3;

/** The Fn key. */
export const WAKEUP_TRIPLE = codeValues.WakeUp.map(toByte);

/** The types of keys whose function is kept in a record of its own. */
export const ADVANCED_KEY_TYPES: ReadonlySet<number> = new Set([
  KeyType.ADV_DKS,
  KeyType.ADV_MT,
  KeyType.ADV_TGL,
  KeyType.ADV_SOCD,
  KeyType.ADV_RS,
  KeyType.ADV_END,
]);

/** Pages name a key by the place of its triplet in the tables; the keyboard's own lists count slots. */
export const tripletStartFromSlot = (slot: number) => slot * SLOT_LENGTH;
export const slotFromTripletStart = (start: number) => Math.floor(start / SLOT_LENGTH);

export const tripletAt = (table: Bytes, start: number) => table.slice(start, start + SLOT_LENGTH) as unknown as Triplet;

/** Where each whole triplet of a table begins. */
export const tripletStarts = (table: Bytes): number[] =>
  Array.from({ length: Math.floor(table.length / SLOT_LENGTH) }, (_, slot) => tripletStartFromSlot(slot));

export const holdsTriplet = (table: Bytes, start: number) => start >= 0 && start + SLOT_LENGTH <= table.length;

export const isMacroKeyFirstByte = (type: number) =>
  type === KeyType.MACRO_NO_COUNT || type === KeyType.MACRO_WITH_COUNT;

export const isAdvancedKeyTriplet = (table: Bytes, start: number) => ADVANCED_KEY_TYPES.has(table[start]);

/** The first slot that holds exactly these three bytes. */
export function findTripleStartIndex(table: Bytes, triplet: Bytes): number | null {
  if (triplet.length !== SLOT_LENGTH) return null;
  return tripletStarts(table).find((start) => triplet.every((byte, at) => table[start + at] === byte)) ?? null;
}

const actions = (Object.entries(codeValues) as [CodeName, readonly string[]][])
  .filter(([, texts]) => texts.length === SLOT_LENGTH)
  .map(([name, texts]) => ({ name, triplet: texts.map(toByte) as unknown as Triplet }));

const actionOf = new Map(actions.map(({ name, triplet }) => [name, triplet]));

/** The first name of each key wins. */
const firstNames = <Key>(keyOf: (triplet: Triplet) => Key): ReadonlyMap<Key, CodeName> =>
  new Map(actions.toReversed().map(({ name, triplet }) => [keyOf(triplet), name]));

/** By the three bytes, in decimal with commas between them. */
export const TRIPLET_TO_CODE_VALUE_KEY: ReadonlyMap<string, CodeName> = new Map([
  ...firstNames(String),
  // The - and = of the main block zoom, too.
  ['112,1,45', 'OFFICE_DEC'],
  ['112,1,46', 'OFFICE_ADD'],
]);
export const THIRD_BYTE_TO_CODE_VALUE_KEY = firstNames(([, , usage]) => usage);

/** What a key does that gets this action; nothing for a name that no key can have alone. */
export const tripletOfCode = (name: string): Triplet | undefined => actionOf.get(name as CodeName);

export const resolveKeyCodeFromTripletStart = (start: number, table: Bytes): CodeName | undefined =>
  holdsTriplet(table, start)
    ? TRIPLET_TO_CODE_VALUE_KEY.get(String(tripletAt(table, start)))
    : undefined;

/** The whole printed legend of the key whose action stands there. */
export const findKeyByIndex = (start: number, table: Bytes): string =>
  allkeys[resolveKeyCodeFromTripletStart(start, table) ?? '']?.key.join('') ?? '';

/** How the records of macros and advanced keys name a key: a kind before the code. */
type KeyPair = readonly [kind: number, code: number];

enum PairKind {
  USAGE = 1,
  MODIFIER = 2,
  MOUSE = 3,
}

const pairMeans: Readonly<Record<number, (triplet: Triplet, code: number) => boolean>> = {
  [PairKind.USAGE]: ([, modifiers, usage], code) => modifiers === 0 && usage === code,
  [PairKind.MODIFIER]: ([, modifiers, usage], code) => modifiers === code && usage === 0,
  [PairKind.MOUSE]: ([type, button, rest], code) => type === KeyType.MS_BASIC && button === code && rest === 0,
};

const codeNameOf = (kind: number, code: number): CodeName | undefined =>
  actions.find(({ triplet }) => pairMeans[kind]?.(triplet, code))?.name;

/** The name of the key that a record has at these two places. */
export const findKeyCode = (record: Bytes, typeIndex: number, codeIndex: number) =>
  codeNameOf(record[typeIndex], record[codeIndex]);

/** The same as a text to show: the main legend, else the name, else the code in hex. */
export function findKeyByCode(typeIndex: number, data: Bytes | undefined, codeIndex: number): string {
  const kind = data?.[typeIndex];
  const code = data?.[codeIndex];
  if (kind === undefined || code === undefined) return '';
  const name = codeNameOf(kind in pairMeans ? kind : PairKind.MODIFIER, code);
  return name ? allkeys[name]?.key[0] ?? name : formatToHex(code);
}

/** How records name this key. One that has no such name keeps what `findKeyCode` read it from. */
export function pairOfCode(name: string): KeyPair | undefined {
  const triplet = tripletOfCode(name);
  if (!triplet) return undefined;
  const [type, first, second] = triplet;
  if (type === KeyType.MS_BASIC) return [PairKind.MOUSE, first];
  return second ? [PairKind.USAGE, second] : [PairKind.MODIFIER, first];
}
