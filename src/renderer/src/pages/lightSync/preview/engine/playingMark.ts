import { readStored, store } from '@/lib/storage';

const NAME = 'preset-being-played';
export const SEEN = 'seen whole ';
const SURVIVED = 'survived ';

/** What played last on the page before this one. `SEEN` stands before it, or `SURVIVED` if it was left in order. */
let left = readStored(NAME);
let playing: string | null = null;

/** Whether a page did not survive it, however long it had played: then it waits for somebody to choose it. */
export const hasEndedPage = (id: string): boolean => id === left;

/**
 * Whether it is known to leave a page alive. A browser that is killed has not yet kept what was stored in the last minute,
 * so no mark says nothing. Older versions left an empty one.
 */
export const hasSurvived = (id: string): boolean => left === '' || left === SURVIVED + id || left === SEEN + id;

/** What was seen whole before may be cut short once. */
export function notePlaying(id: string): void {
  if (playing === id) return;
  store(NAME, left === SEEN + id ? SURVIVED + id : id);
  left = '';
  playing = id;
}

export function noteEnded(how = SURVIVED): void {
  if (playing !== null) store(NAME, how + playing);
  playing = null;
}

addEventListener('pagehide', () => noteEnded());
