import { type Area, type AreaRow, areas, type WritableArea } from '@shared/keyboard';
import type { Generation } from './onboardProfile';

type Bytes = readonly number[];

/** What a job has seen of an area, and when the user asked for that job. */
export interface Seen {
  bytes: Bytes;
  generation: Generation;
}

/** What stood in an area, and what was written over it. */
export interface Change {
  before: Bytes;
  after: Bytes;
  generation: Generation;
  /** Places of values that the user chose, even where the area held the same before. */
  chosen?: readonly number[];
  /** The notes of the turns that made this change. */
  notes?: readonly { drop(area: string): void }[];
}

/** What a turn changed, and what the keyboard holds there now. */
export type Accepted = Partial<Record<WritableArea, Change>>;

/** Ends the notes of changes that were taken back, or that the active profile has. */
export function dropNotes(changes: Partial<Record<string, Change>>): void {
  for (const [area, change] of Object.entries(changes)) change?.notes?.forEach((note) => note.drop(area));
}

export const noChange = ({ bytes, generation }: Seen): Change => ({ before: bytes, after: bytes, generation });

const valueAround = (area: Area, at: number) => (areas[area] as AreaRow).valueAround?.(at) ?? [at];

/** Lays `data` over an area where it differs from what was `seen`: if that was 1 2 3, 1 9 3 makes 1 9 4 of 1 2 4. */
export function changeOf(area: WritableArea, data: Bytes, seen: Seen | undefined, { bytes, generation }: Seen): Change {
  const isNew = (at: number) => at < data.length && data[at] !== seen?.bytes[at];
  const isChanged = (at: number) => at < data.length && valueAround(area, at).some(isNew);
  return { before: bytes, after: bytes.map((byte, at) => (isChanged(at) ? data[at] : byte)), generation };
}

/**
 * Two changes of an area as one. What the keyboard changed by itself in between belongs to neither: 1 2 3 to 1 5 3, and then
 * 1 5 7 to 1 6 7, is 1 2 7 to 1 6 7. The second can be shorter, where the keyboard would not tell the end.
 */
export function joined(area: Area, first: Change | undefined, second: Change): Change {
  const { before, after, generation, chosen = [], notes = [] } = second;
  const end = (bytes: Bytes = []) => bytes.slice(before.length);
  return {
    before: [...without(area, first ? [first] : [], before), ...end(first?.before)],
    after: [...after, ...end(first?.after)],
    generation,
    chosen: [...first?.chosen ?? [], ...chosen],
    notes: [...new Set([...first?.notes ?? [], ...notes])],
  };
}

/** Whether an area begins with these bytes: 1 2 3 holds 1 2, and not 1 3. */
export const holds = (now: Bytes, bytes: Bytes) => bytes.every((byte, at) => byte === now[at]);

/**
 * Whether an area can be what these changes have left, whole or half. Where 1 2 3 was changed to 1 8 9, they can have left
 * 1 8 3, but not 1 5 3: that came later. Bytes that a change does not know, or that the keyboard does not tell, say nothing.
 */
export function isLeftBy(changes: readonly Change[], now: Bytes, places: Bytes = [...now.keys()]) {
  const isSame = (old: Bytes, at: number) => (old[at] ?? now[at]) === (now[at] ?? old[at]);
  return places.every((at) => changes.some(({ before, after }) => isSame(before, at) || isSame(after, at)));
}

/** An area without these changes, the newest last. The keyboard's own ones stay: 1 9 4 without "1 2 3 to 1 9 3" is 1 2 4. */
export const without = (area: Area, changes: readonly Change[], now: Bytes): Bytes =>
  now.map((found, at) => {
    if (!isLeftBy(changes, now, valueAround(area, at))) return found;
    return changes.reduceRight((byte, { before, after }) => (byte === after[at] ? before[at] : byte), found);
  });
