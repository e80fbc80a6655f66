/*
 * Turns macro actions into the four-byte records that a keyboard stores, and back. A record holds
 * the time as two bytes, low one first, then a code and a byte that joins the kind of code with
 * the press flag. Encoding and decoding both go through codeOfKey, so an action carries its own
 * `code` just where its key name would not lead back to the same bytes. isPlayable runs a value
 * through both directions and compares.
 */
import { findKeyCode, tripletOfCode } from '@/store/keymap/codeNames';
import { combineHighLowBytes } from '@shared/protocol';
import type { HongMacroAction, RecordCode } from './types';

export const RECORD_LENGTH = 4;
const PRESS = 0x80;
/** The kinds of codes: keys by their usage, modifiers by their bit. */
const USAGE = 1;
const MODIFIER = 2;

/**
 * 300 gives [44, 1]. Nothing is cut off above 65535: 65536 gives [0, 256].
 */
export const toWord = (value: number): [low: number, high: number] => [value & 0xff, value >> 8];
export const wordAt = (bytes: readonly number[], at: number) => combineHighLowBytes(bytes[at], bytes[at + 1]);

function codeOfKey(key: string): RecordCode | undefined {
  const triplet = tripletOfCode(key);
  // A third entry of 0 marks a modifier, whose code is the second entry.
  return triplet && (triplet[2] ? [triplet[2], USAGE] : [triplet[1], MODIFIER]);
}

export function encodeAction({ key, option, time, code = codeOfKey(key) }: HongMacroAction): number[] {
  if (!code) throw new RangeError(`A macro can't press "${key}"`);
  // Time 300 and code [4, 1] with 'down' give [44, 1, 4, 129].
  return [...toWord(time), code[0], code[1] | (option === 'down' ? PRESS : 0)];
}

function decodeAction(record: readonly number[]): HongMacroAction {
  const [code, flags] = record.slice(2);
  const kind = flags & ~PRESS;
  const key = findKeyCode([kind === USAGE ? USAGE : MODIFIER, code], 0, 1) ?? '';
  const action: HongMacroAction = { key, option: flags & PRESS ? 'down' : 'up', time: wordAt(record, 0) };
  // Compared as texts, "4,1" with "4,1"; a key without a code gives "undefined", so the raw pair
  // is kept.
  return String(codeOfKey(key)) === String([code, kind]) ? action : { ...action, code: [code, kind] };
}

export const formatHongActionData = (bytes: readonly number[]): HongMacroAction[] =>
  Array.from({ length: Math.floor(bytes.length / RECORD_LENGTH) }, (_, at) =>
    decodeAction(bytes.slice(at * RECORD_LENGTH, (at + 1) * RECORD_LENGTH)));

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
    // Uint8Array wraps as a byte store would: time 65536 comes back as 0 and fails the comparison.
    const [kept] = formatHongActionData([...Uint8Array.from(encodeAction(value))]);
    return essence(kept) === essence(value);
  } catch {
    return false;
  }
}
