import { readStored, store } from '@/lib/storage';

const NAME = 'preset-being-played';

/** The preset that played when the page before this one ended without leaving in order. */
let left = readStored(NAME);

/** Whether a page did not survive it, however long it had played: then it waits for somebody to choose it. */
export const hasEndedPage = (presetId: string): boolean => presetId === left;

export function notePlaying(presetId: string): void {
  left = null;
  store(NAME, presetId);
}

export const noteEnded = () => store(NAME, '');

addEventListener('pagehide', noteEnded);
