import { readStored, store } from '@/lib/storage';

const NAME = 'preset-being-played';
export const SEEN = 'seen whole ';
const SURVIVED = 'survived ';

/** What played last on the page before this one. `SEEN` stands before it, or `SURVIVED` if it was left in order. */
let left = readStored(NAME);
/** The mark of what was last seen whole, here or on that page. */
let seen = left;
let playing: string | null = null;

/** Whether a page did not survive it, however long it had played: then it waits for somebody to choose it. */
export const hasEndedPage = (id: string): boolean => id === left;

/**
 * Whether it is known to leave a page alive. A browser that is killed may have lost what was stored last, so no mark says
 * nothing. Older versions left an empty one.
 */
export const hasSurvived = (id: string): boolean => left === '' || left === SURVIVED + id || left === SEEN + id;

/** What was seen whole before may be cut short once. */
export function notePlaying(id: string): void {
  if (playing === id) return;
  store(NAME, seen === SEEN + id ? SURVIVED + id : id);
  left = '';
  playing = id;
}

export function noteEnded(how = SURVIVED): void {
  if (playing === null) return;
  const mark = how + playing;
  if (how === SEEN) seen = mark;
  store(NAME, mark);
  playing = null;
}

addEventListener('pagehide', () => noteEnded());
