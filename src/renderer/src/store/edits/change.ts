import type { WritableArea } from '@shared/keyboard';
import type { Moment } from './alarms';

type Bytes = readonly number[];

/** What an area held, and when. */
export interface Seen {
  bytes: Bytes;
  moment: Moment;
}

/** What stood in an area, and what was written over it. */
export interface Change {
  before: Bytes;
  after: Bytes;
  moment: Moment;
  /** Of the turns that made it. */
  notes?: readonly { strike(area: string): void }[];
}

/** What a turn changed, and what the keyboard holds there now. */
export type Accepted = Partial<Record<WritableArea, Change>>;

/** For changes that were taken back, and for those that the active profile has. */
export function strikeOut(changes: Partial<Record<string, Change>>): void {
  for (const [area, change] of Object.entries(changes)) change?.notes?.forEach((note) => note.strike(area));
}

/** Lays `data` over what an area holds now, where it differs from what was `seen`. */
export function changeOf(data: Bytes, seen: Seen | undefined, { bytes, moment }: Seen): Change {
  const isMeant = (at: number) => at < data.length && data[at] !== seen?.bytes[at];
  return { before: bytes, after: bytes.map((byte, at) => (isMeant(at) ? data[at] : byte)), moment };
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
    moment: second.moment,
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
