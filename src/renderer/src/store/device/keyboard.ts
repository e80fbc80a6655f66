import { create } from 'zustand';
import { combine } from 'zustand/middleware';
import { getKeyboardVoltage } from '@/apis/areas';
import { withActiveDeviceBatch } from '@/store/deviceBatch';
import { onAreaRead } from '@/store/edits';
import { readArea } from './reading';

export type Layer = 'default' | 'fn' | 'mac' | 'macFn';

const empty = {
  defaultKeyRect: [] as number[],
  defaultFnKeyRect: [] as number[],
  currentKeyRect: [] as number[],
  currentFnKeyRect: [] as number[],
  macDefaultKeyRect: [] as number[],
  macCurrentKeyRect: [] as number[],
  macFnDefaultKeyRect: [] as number[],
  macCurrentFnKeyRect: [] as number[],
  fnLockList: [] as number[],
  currentLayer: 'default' as Layer,
  showFnLayer: false,
  showMacFnLayer: false,
  showMacLayer: false,
  keyboardVoltage: 0,
};

/** The key tables of every layer, as the keyboard last told them. They are changed through `edit`. */
export const useKeyboardStore = create(combine(empty, (set) => ({
  setCurrentLayer: (currentLayer: Layer) => set({ currentLayer }),
  getDefaultKeyRect: () => readArea('defaultKeyRect'),
  getCurrentKeyRect: () => readArea('currentKeyRect'),
  getMacDefaultKeyRect: () => readArea('macDefaultKeyRect'),
  getMacFnDefaultKeyRect: () => readArea('macFnDefaultKeyRect'),
  getMacCurrentKeyRect: () => readArea('macCurrentKeyRect'),
  getDefaultFnKeyRect: () => readArea('defaultFnKeyRect'),
  getCurrentFnKeyRect: () => readArea('currentFnKeyRect'),
  getCurrentMacFnKeyRect: () => readArea('macCurrentFnKeyRect'),
  getFnLockList: () => readArea('fnLockList'),
  /** Reads as many bytes as `data` has; the first is the state. */
  getKeyboardVoltage: async (data: readonly number[]) => {
    const { bytes } = await withActiveDeviceBatch(() => getKeyboardVoltage(data));
    set({ keyboardVoltage: bytes[0] });
    return bytes[0];
  },
})));

/** A keyboard has a layer when its table holds anything. */
const layerFlags = {
  macCurrentKeyRect: 'showMacLayer', currentFnKeyRect: 'showFnLayer', macCurrentFnKeyRect: 'showMacFnLayer',
} as const;

export const clearKeyboard = () => useKeyboardStore.setState(empty);

onAreaRead((area, bytes) => {
  if (!(area in empty)) return;
  const flag = area in layerFlags ? { [layerFlags[area as keyof typeof layerFlags]]: bytes.some(Boolean) } : {};
  useKeyboardStore.setState({ [area]: bytes, ...flag });
});
