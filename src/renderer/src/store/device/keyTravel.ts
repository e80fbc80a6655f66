import { create } from 'zustand';
import { combine } from 'zustand/middleware';
import { readArea } from './reading';

/** One travel record for each key of a magnetic keyboard. */
export const useKeyTravelStore = create(combine({
  keyTravelArea: [] as number[],
  defaultKeyTravelArea: [] as number[],
}, (set) => ({
  setDefaultKeyTravelArea: (defaultKeyTravelArea: number[]) => set({ defaultKeyTravelArea }),
  getKeyTravelArea: () => readArea('keyTravelArea'),
})));
