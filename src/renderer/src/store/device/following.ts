import type { Area } from '@/apis/areas';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { onAreaRead } from '@/store/edits';
import { useAdvancedKeyStore } from './advancedKeys';
import { useFunctionalAreaStore } from './functionalArea';
import { useKeyboardStore } from './keyboard';
import { useKeyTravelStore } from './keyTravel';
import { useKeyboardLayoutIndexStore } from './layoutIndex';
import { noLight, useLightStore } from './light';
import { useOnBoardStore } from './onBoard';

interface Store {
  getState(): object;
  getInitialState(): object;
  setState(part: object): void;
}

const tables: readonly Store[] = [useKeyboardStore, useFunctionalAreaStore, useKeyTravelStore, useAdvancedKeyStore];

/** A keyboard has a layer when its table holds anything. */
const layerFlags: Partial<Record<Area, string>> = {
  macCurrentKeyRect: 'showMacLayer', currentFnKeyRect: 'showFnLayer', macCurrentFnKeyRect: 'showMacFnLayer',
};

/** From now on the stores show what is read. An area has the name of the field that shows it. */
export const showWhatIsRead = () => onAreaRead((area, bytes) => {
  for (const store of [...tables, useLightStore]) if (area in store.getState()) store.setState({ [area]: bytes });
  const flag = layerFlags[area];
  if (flag) useKeyboardStore.setState({ [flag]: bytes.some(Boolean) });
});

/** Nothing of the last keyboard may be taken for the next one's. */
export function emptyDeviceStores() {
  const others: readonly Store[] = [useDeviceInfoStore, useOnBoardStore, useKeyboardLayoutIndexStore];
  for (const store of [...tables, ...others]) store.setState(store.getInitialState());
  useLightStore.setState(noLight);
}
