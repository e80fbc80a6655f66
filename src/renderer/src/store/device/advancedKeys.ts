import { create } from 'zustand';
import { readArea } from './reading';

/** The records behind keys with an advanced function. */
export const useAdvancedKeyStore = create(() => ({
  advancedKeyMatrix: [] as number[],
  getAdvancedKeyMatrix: () => readArea('advancedKeyMatrix'),
}));
