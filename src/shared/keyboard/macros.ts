import { type Bytes, toWord, wordAt } from './bytes';
import { findKeyCode, pairOfCode } from './keys';

/** What a record calls a key: a code, and the list of codes that it belongs to. */
type RecordCode = readonly [code: number, kind: number];

/** One key that a macro presses or releases. */
export interface HongMacroAction {
  /** A name of `codeValues`, empty when that list does not have the key. */
  key: string;
  option: 'down' | 'up';
  /** Milliseconds until the next action. */
  time: number;
  /** Only where the name alone would not lead back to the same record. */
  code?: RecordCode;
}

export interface HongMacroItem {
  key: string;
  name: string;
  /** Nothing for a macro that is not recorded. */
  option: HongMacroAction[];
  /** The two places in the macro area where the keyboard looks up the macro's actions. */
  indexArray: number[];
  index: number;
  /** Has no tile, but keeps its place. */
  isDelete: boolean;
}

const MAGIC = [0xaa, 0x55];
const COUNT_AT = 4;
const TABLE_AT = 8;
/** Before the records of a macro: how many there are, and two bytes that are 0. */
const BLOCK_HEAD = 4;
const MACROS = 20;

export const RECORD_LENGTH = 4;
const PRESS = 0x80;
/** The kinds of codes: keys by their usage, modifiers by their bit. */
const USAGE = 1;
const MODIFIER = 2;

function codeOfKey(key: string): RecordCode | undefined {
  const pair = pairOfCode(key);
  return pair && [pair[1], pair[0]];
}

function encodeAction({ key, option, time, code = codeOfKey(key) }: HongMacroAction): number[] {
  if (!code) throw new RangeError(`A macro can't press "${key}"`);
  return [...toWord(time), code[0], code[1] | (option === 'down' ? PRESS : 0)];
}

function decodeAction(record: Bytes): HongMacroAction {
  const [code, flags] = record.slice(2);
  const kind = flags & ~PRESS;
  const key = findKeyCode([kind === USAGE ? USAGE : MODIFIER, code], 0, 1) ?? '';
  const action: HongMacroAction = { key, option: flags & PRESS ? 'down' : 'up', time: wordAt(record, 0) };
  return String(codeOfKey(key)) === String([code, kind]) ? action : { ...action, code: [code, kind] };
}

const formatHongActionData = (bytes: Bytes): HongMacroAction[] =>
  Array.from(
    { length: Math.floor(bytes.length / RECORD_LENGTH) },
    (_, at) => decodeAction(bytes.slice(at * RECORD_LENGTH, (at + 1) * RECORD_LENGTH)),
  );

const isText = (value: unknown) => typeof value === 'string';

/** Whether it has the form of an action, whatever its values. */
export const isHongMacroOptionItem = (value: unknown): value is HongMacroAction => {
  const { key, option, time } = (value ?? {}) as Partial<HongMacroAction>;
  return isText(key) && isText(option) && typeof time === 'number';
};

/** Whether a keyboard would give it back as it is: a known key, and nothing out of its range. */
export function isPlayable(value: unknown): value is HongMacroAction {
  if (!isHongMacroOptionItem(value)) return false;
  const essence = ({ key, option, time, code }: HongMacroAction) => JSON.stringify([key, option, time, code]);
  try {
    const [kept] = formatHongActionData([...Uint8Array.from(encodeAction(value))]);
    return essence(kept) === essence(value);
  } catch {
    return false;
  }
}

/** Whether a keyboard plays the same. It plays nothing that has no code. */
export function isSameMacro(one: readonly HongMacroAction[], other: readonly HongMacroAction[]): boolean {
  try {
    return String(one.flatMap(encodeAction)) === String(other.flatMap(encodeAction));
  } catch {
    return false;
  }
}

const placesOf = (slot: number) => [TABLE_AT + 2 * slot, TABLE_AT + 2 * slot + 1];

/** The number by which keys name a macro: its place in the table of the macro area. */
export function macroSlotFromItem({ indexArray }: HongMacroItem): number | undefined {
  const slot = indexArray.length < 2 ? NaN : (indexArray[0] - TABLE_AT) / 2;
  return Number.isInteger(slot) && slot >= 0 && slot <= 255 ? slot : undefined;
}

/** The keyboard has no room for the last of these macros. */
export class TooManyActionsError extends RangeError {
  constructor(readonly count: number) {
    super(`The keyboard has no room for ${count} actions`);
  }
}

/** The whole macro area. Throws when the keyboard has no room for these macros. */
export function formatHongRect(macros: readonly HongMacroItem[], size: number): number[] {
  const blocks = macros.map(({ option }) =>
    option.length ? [...toWord(option.length), 0, 0, ...option.flatMap(encodeAction)] : []
  );
  let end = TABLE_AT + 2 * macros.length;
  const table = blocks.flatMap(({ length }) => {
    const start = end;
    end += length;
    return toWord(length ? start : 0);
  });
  if (end > size) throw new TooManyActionsError(Math.ceil((end - size) / RECORD_LENGTH));
  const used = [...MAGIC, ...toWord(size), ...toWord(macros.length), 0, 0, ...table, ...blocks.flat()];
  return [...used, ...new Array<number>(size - end).fill(0)];
}

/** A macro whose place makes no sense has no actions. */
function actionsAt(area: Bytes, slot: number) {
  const count = wordAt(area, COUNT_AT);
  const start = slot < count ? wordAt(area, placesOf(slot)[0]) : 0;
  const end = start + BLOCK_HEAD + RECORD_LENGTH * wordAt(area, start);
  const isBlock = start >= TABLE_AT + 2 * count && end <= area.length;
  return isBlock ? formatHongActionData(area.slice(start + BLOCK_HEAD, end)) : [];
}

export const parseHongRect = (area: Bytes, productId: number): HongMacroItem[] =>
  Array.from({ length: MACROS }, (_, slot) => ({
    key: `${productId}-hong-slot-${slot}`,
    name: `M${slot + 1}`,
    option: actionsAt(area, slot),
    indexArray: placesOf(slot),
    index: slot,
    isDelete: false,
  }));

/** The list as it stands in this area: each macro knows where its actions begin. */
export const placedIn = (area: Bytes, macros: readonly HongMacroItem[]): HongMacroItem[] =>
  macros.map((macro) => ({ ...macro, index: wordAt(area, macro.indexArray[0]) }));
