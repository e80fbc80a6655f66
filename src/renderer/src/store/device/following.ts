import { useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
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

/** An area has the name of the field that shows it. */
onAreaRead((area, bytes) => {
  for (const store of [...tables, useLightStore]) if (area in store.getState()) store.setState({ [area]: bytes });
});

/** Nothing of the last keyboard may be taken for the next one's. */
useActiveDeviceStore.subscribe(({ connectedDeviceId }, before) => {
  if (!connectedDeviceId || connectedDeviceId === before.connectedDeviceId) return;
  const others: readonly Store[] = [useDeviceInfoStore, useOnBoardStore, useKeyboardLayoutIndexStore];
  for (const store of [...tables, ...others]) store.setState(store.getInitialState());
  useLightStore.setState(noLight);
});
