import { create } from 'zustand';
import { combine } from 'zustand/middleware';
import { onAreaRead } from '@/store/edits';
import { readArea } from './reading';

const empty = { keyTravelArea: [] as number[], defaultKeyTravelArea: [] as number[] };

/** One travel record for each key of a magnetic keyboard. */
export const useKeyTravelStore = create(combine(empty, (set) => ({
  setDefaultKeyTravelArea: (defaultKeyTravelArea: number[]) => set({ defaultKeyTravelArea }),
  getKeyTravelArea: () => readArea('keyTravelArea'),
})));

export const clearKeyTravel = () => useKeyTravelStore.setState(empty);

onAreaRead((area, keyTravelArea) => {
  if (area === 'keyTravelArea') useKeyTravelStore.setState({ keyTravelArea });
});
