import { create } from 'zustand';
import { onAreaRead } from '@/store/edits';
import { readArea } from './reading';

const empty = { advancedKeyMatrix: [] as number[] };

/** The records behind keys with an advanced function. */
export const useAdvancedKeyStore = create(() => ({
  ...empty,
  getAdvancedKeyMatrix: () => readArea('advancedKeyMatrix'),
}));

export const clearAdvancedKeys = () => useAdvancedKeyStore.setState(empty);

onAreaRead((area, advancedKeyMatrix) => {
  if (area === 'advancedKeyMatrix') useAdvancedKeyStore.setState({ advancedKeyMatrix });
});
