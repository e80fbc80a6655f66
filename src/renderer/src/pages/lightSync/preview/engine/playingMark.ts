import { readStored, store } from '@/lib/storage';

const NAME = 'preset-being-played';
const SURVIVED = 'survived ';

/** What played last on the page before this one; `SURVIVED` stands before it if it was seen whole or left in order. */
let left = readStored(NAME);
let playing: string | null = null;

/** Whether a page did not survive it, however long it had played: then it waits for somebody to choose it. */
export const hasEndedPage = (id: string): boolean => id === left;

/**
 * Whether it is known to leave a page alive. A browser that is killed has not yet kept what was stored in the last minute,
 * so no mark says nothing. Older versions left an empty one.
 */
export const hasSurvived = (id: string): boolean => left === '' || left === SURVIVED + id;

export function notePlaying(id: string): void {
  left = '';
  playing = id;
  store(NAME, id);
}

export function noteEnded(): void {
  if (playing !== null) store(NAME, SURVIVED + playing);
  playing = null;
}

addEventListener('pagehide', noteEnded);
