type Bytes = readonly number[];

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
}

/**
 * Lays `data` over what an area holds now, where it differs from what was `seen`. When a change is made again, `last`
 * tells which bytes are its own already.
 */
export function changeOf(data: Bytes, seen: Seen | undefined, now: Seen, last?: Change): Change {
  const isMeant = (at: number) => at < data.length && data[at] !== seen?.bytes[at];
  return {
    before: now.bytes.map((byte, at) => (byte === last?.after[at] ? last.before[at] : byte)),
    after: now.bytes.map((byte, at) => (isMeant(at) ? data[at] : byte)),
    alarms: now.alarms,
  };
}

/** Whether an area holds every byte that was to change. */
export const isMade = ({ before, after }: Change, now: Bytes) =>
  after.every((byte, at) => byte === before[at] || byte === now[at]);

/** Whether an area can still be the one that had these contents: each byte is from one of them. */
export const isMixtureOf = (now: Bytes, contents: readonly Bytes[]) =>
  now.every((byte, at) => contents.some((bytes) => bytes[at] === byte));
