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
  /** Places of values that the user chose, also where they stood there before. */
  chosen?: Bytes;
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
 * Two changes of an area as one. What the keyboard changed by itself in between belongs to neither. The second can be shorter,
 * where the keyboard would not tell the end.
 */
export function joined(first: Change | undefined, { before, after, moment, chosen = [], notes = [] }: Change): Change {
  const end = (bytes: Bytes = []) => bytes.slice(before.length);
  return {
    before: [
      ...before.map((byte, at) => (first && byte === first.after[at] ? first.before[at] : byte)),
      ...end(first?.before),
    ],
    after: [...after, ...end(first?.after)],
    moment,
    chosen: [...first?.chosen ?? [], ...chosen],
    notes: [...new Set([...first?.notes ?? [], ...notes])],
  };
}

/** Whether an area holds it. */
export const isMade = ({ after }: Change, now: Bytes) => after.every((byte, at) => byte === now[at]);

/**
 * Whether an area can still be the one that had these contents: each byte is from one of them. One that ends sooner, as the
 * keyboard would not tell the rest, says nothing about that.
 */
export const isMixtureOf = (now: Bytes, contents: readonly Bytes[]) =>
  now.every((byte, at) => contents.some((bytes) => (bytes[at] ?? byte) === byte));

/** What an area held before each of these changes, and after it. */
export const contentsOf = (changes: readonly Change[]) => changes.flatMap(({ before, after }) => [before, after]);

/** An area as it would be without these changes, the newest of which comes last. The keyboard's own ones stay. */
export const without = (changes: readonly Change[], now: Bytes): Bytes =>
  changes.reduceRight(
    (bytes, { before, after }) => bytes.map((byte, at) => (byte === after[at] ? before[at] : byte)),
    now,
  );
