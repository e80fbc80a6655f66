import { readStored, store } from '@/lib/storage';

const NAME = 'preset-being-started';

/** The preset that the page before this one was starting when it ended. */
let left = readStored(NAME);

/** Whether its last start never came to an end: then it waits for somebody to choose it. */
export const neverStarted = (presetId: string): boolean => presetId === left;

export function noteStart(presetId: string): void {
  left = null;
  store(NAME, presetId);
}

export const noteStarted = () => store(NAME, '');
