import type { AreaRead } from '@/apis/areas';
import type { Connection } from '@/apis/hid';
import type { Area } from '@shared/keyboard';
import { pause } from '@shared/promises';
import { UnreadError } from './errors';

/** What is known of an area, and of what happens to it. */
export interface AreaState {
  /** What was last read or accepted; missing while it may be out of date. */
  copy?: AreaRead;
  /** What screens show where the keyboard will not tell: what it last told there, under the same profile. */
  told?: readonly number[];
  /** Through which the keyboard would have told that it changed the copy's area by itself. */
  ear?: Connection;
  /** How often the user had left this window when it was last read. */
  departures?: number;
  /** It could have done so unheard. */
  isDoubtful?: boolean;
  /** Grows with everything that can make a read that is under way worthless. */
  changes: number;
  writing?: Promise<unknown>;
  /** What the keyboard's own profiles held when they were last in use. */
  left: Map<number, readonly number[]>;
}

const REST_MS = 100;
const RESTS_AT_MOST = 20;

/** A hand may still be at a knob of the keyboard: waits until an area has not changed for a moment. */
export async function untilQuiet(state: AreaState) {
  for (let looks = 0, seen = -1; seen !== state.changes && looks < RESTS_AT_MOST; looks++) {
    seen = state.changes;
    await pause(REST_MS);
  }
}

/** All that can be written back: the bytes before the end that the keyboard would not tell. */
export function knownPart(area: Area, { bytes, unread }: AreaRead): number[] {
  if (unread.length === 0) return [...bytes];
  const start = unread[0][0];
  const unreadBytes = unread.reduce((sum, [from, to]) => sum + to - from, 0);
  if (start + unreadBytes !== bytes.length) throw new UnreadError(`A part of ${area} could not be read`);
  return bytes.slice(0, start);
}
