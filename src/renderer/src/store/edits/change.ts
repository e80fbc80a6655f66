import type { Note } from './notes';

type Bytes = readonly number[];

/** In place of a number of alarms: whether the area is still the one that was changed, its contents must tell. */
export const UNSURE = -1;

/** What an area held after so many alarms of its keyboard. */
export interface Seen {
  bytes: Bytes;
  alarms: number;
}

/** What stood in an area, and what was written over it. */
export interface Change {
  before: Bytes;
  after: Bytes;
  alarms: number;
  /** Of the turns that made it. */
  notes?: readonly Note[];
}

/** Lays `data` over what an area holds now, where it differs from what was `seen`. */
export function changeOf(data: Bytes, seen: Seen | undefined, { bytes, alarms }: Seen): Change {
  const isMeant = (at: number) => at < data.length && data[at] !== seen?.bytes[at];
  return { before: bytes, after: bytes.map((byte, at) => (isMeant(at) ? data[at] : byte)), alarms };
}

/**
 * Two changes of an area as one. What the keyboard changed by itself in between belongs to neither. One is shorter when
 * the keyboard did not tell the area's end.
 */
export function joined(first: Change | undefined, second: Change): Change {
  if (!first) return second;
  const places = first.after.length > second.after.length ? first.after : second.after;
  const isKept = (at: number) => (second.before[at] ?? first.after[at]) === first.after[at];
  return {
    before: places.map((_, at) => (isKept(at) ? first.before[at] : second.before[at])),
    after: places.map((_, at) => second.after[at] ?? first.after[at]),
    alarms: second.alarms,
    notes: [...new Set([...first.notes ?? [], ...second.notes ?? []])],
  };
}

/** Whether an area holds every byte that was to change. */
export const isMade = ({ before, after }: Change, now: Bytes) =>
  after.every((byte, at) => byte === before[at] || byte === now[at]);

/** Whether an area can still be the one that had these contents: each byte is from one of them. */
export const isMixtureOf = (now: Bytes, contents: readonly Bytes[]) =>
  now.every((byte, at) => contents.some((bytes) => bytes[at] === byte));

/** What an area held before each of these changes, and after it. */
export const contentsOf = (changes: readonly Change[]) => changes.flatMap(({ before, after }) => [before, after]);

/** An area as it would be without these changes, the newest of which comes last. The keyboard's own ones stay. */
export const without = (changes: readonly Change[], now: Bytes): Bytes =>
  changes.reduceRight(
    (bytes, { before, after }) => bytes.map((byte, at) => (byte === after[at] ? before[at] : byte)),
    now,
  );
