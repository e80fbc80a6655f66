import { allkeys, type CodeName, codeValues, KeyType } from '@/data/keys';
import { formatToHex, toByte } from '@shared/protocol';
import { type Bytes, holdsTriplet, type Triplet, tripletAt } from './triplets';

const actions = (Object.entries(codeValues) as [CodeName, readonly string[]][])
  .filter(([, texts]) => texts.length === 3)
  .map(([name, texts]) => ({ name, triplet: texts.map(toByte) as unknown as Triplet }));

const actionOf = new Map(actions.map(({ name, triplet }) => [name, triplet]));

/** The first name of each key wins. */
const firstNames = <Key>(keyOf: (triplet: Triplet) => Key): ReadonlyMap<Key, CodeName> =>
  new Map(actions.toReversed().map(({ name, triplet }) => [keyOf(triplet), name]));

/** By the three bytes, in decimal with commas between them. */
export const TRIPLET_TO_CODE_VALUE_KEY = firstNames(String);
export const THIRD_BYTE_TO_CODE_VALUE_KEY = firstNames(([, , usage]) => usage);

/** What a key does that gets this action; nothing for a name that no key can have alone. */
export const tripletOfCode = (name: string): Triplet | undefined => actionOf.get(name as CodeName);

/** How the records of advanced keys name a key: a kind before the code. */
const matches: Readonly<Record<number, (triplet: Triplet, code: number) => boolean>> = {
  1: ([, modifiers, usage], code) => modifiers === 0 && usage === code,
  2: ([, modifiers, usage], code) => modifiers === code && usage === 0,
  3: ([type, button, rest], code) => type === KeyType.MS_BASIC && button === code && rest === 0,
};

const codeNameOf = (codeType: number, code: number): CodeName | undefined =>
  actions.find(({ triplet }) => matches[codeType]?.(triplet, code))?.name;

/** The name of the key that a record has at these two places. */
export const findKeyCode = (record: Bytes, typeIndex: number, codeIndex: number) =>
  codeNameOf(record[typeIndex], record[codeIndex]);

/** The same as a text to show: the main legend, else the name, else the code in hex. */
export function findKeyByCode(typeIndex: number, data: Bytes | undefined, codeIndex: number): string {
  const codeType = data?.[typeIndex];
  const code = data?.[codeIndex];
  if (codeType === undefined || code === undefined) return '';
  const name = codeNameOf(codeType in matches ? codeType : 2, code);
  return name ? allkeys[name]?.key[0] ?? name : formatToHex(code);
}

export const resolveKeyCodeFromTripletStart = (start: number, table: Bytes): CodeName | undefined =>
  (holdsTriplet(table, start) ? TRIPLET_TO_CODE_VALUE_KEY.get(String(tripletAt(table, start))) : undefined);

/** The whole printed legend of the key whose action stands there. */
export const findKeyByIndex = (start: number, table: Bytes): string =>
  allkeys[resolveKeyCodeFromTripletStart(start, table) ?? '']?.key.join('') ?? '';
