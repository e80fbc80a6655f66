import { unchanged } from '@/lib/unchanged';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { onAreaBytes } from '@/store/edits';
import type { Area } from '@shared/keyboard';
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
  setState(part: object | ((shown: Partial<Record<Area, unknown>>) => object)): void;
}

/** The store that shows each area, in a field of the area's name. Macros have a list of their own. */
const screens = {
  defaultKeyRect: useKeyboardStore,
  currentKeyRect: useKeyboardStore,
  defaultFnKeyRect: useKeyboardStore,
  currentFnKeyRect: useKeyboardStore,
  macDefaultKeyRect: useKeyboardStore,
  macCurrentKeyRect: useKeyboardStore,
  macFnDefaultKeyRect: useKeyboardStore,
  macCurrentFnKeyRect: useKeyboardStore,
  fnLockList: useKeyboardStore,
  currentFunctionalAreaData: useFunctionalAreaStore,
  defaultFunctionalAreaData: useFunctionalAreaStore,
  keyTravelArea: useKeyTravelStore,
  advancedKeyMatrix: useAdvancedKeyStore,
  lightRectData: useLightStore,
  customLightData: useLightStore,
  defaultCustomLightEffect: useLightStore,
  macroArea: undefined,
} satisfies { [A in Area]: { getState(): Record<A, number[]> } | undefined };

/** A keyboard has a layer when its table holds anything. */
const layerFlags: Partial<Record<Area, string>> = {
  macCurrentKeyRect: 'showMacLayer',
  currentFnKeyRect: 'showFnLayer',
  macCurrentFnKeyRect: 'showMacFnLayer',
};

/** From now on the stores show what is read. */
export const showWhatIsRead = () => onAreaBytes((area, bytes) => {
  (screens[area] as Store | undefined)?.setState((shown) => ({ [area]: unchanged(shown[area], bytes) }));
  const flag = layerFlags[area];
  if (!flag) return;
  const isThere = bytes.some(Boolean);
  const { currentLayer, setCurrentLayer } = useKeyboardStore.getState();
  useKeyboardStore.setState({ [flag]: isThere });
  // The last keyboard's layer may be one that this one lacks.
  if (!isThere && area === 'currentFnKeyRect' && currentLayer === 'fn') setCurrentLayer('default');
  if (!isThere && area === 'macCurrentFnKeyRect' && currentLayer === 'macFn') setCurrentLayer('mac');
});

/** Nothing of the last keyboard may be taken for the next one's. What is set for all stays, and the layer in work. */
export function emptyDeviceStores() {
  const { currentLayer } = useKeyboardStore.getState();
  const noKeys = { ...useKeyboardStore.getInitialState(), currentLayer };
  const kept = new Map<Store | undefined, object>([[useLightStore, noLight], [useKeyboardStore, noKeys]]);
  const others: readonly Store[] = [useDeviceInfoStore, useOnBoardStore, useKeyboardLayoutIndexStore];
  for (const store of new Set<Store | undefined>([...Object.values(screens), ...others]))
    store?.setState(kept.get(store) ?? store.getInitialState());
}
