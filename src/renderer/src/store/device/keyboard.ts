/*
 * Holds the key tables, the layer in work and the battery reading of the active keyboard. The
 * getters for tables only ask for a read and set nothing here; the bytes arrive through
 * `showWhatIsRead`, which fills the field named like the area, so these names must stay equal. It
 * also sets the three layer flags.
 */
import { create } from 'zustand';
import { combine } from 'zustand/middleware';
import { getKeyboardVoltage } from '@/apis/areas';
import type { IHIDDevice } from '@/apis/hid';
import { readActive, readArea } from './reading';

export type Layer = 'default' | 'fn' | 'mac' | 'macFn';

/** The key tables of every layer, as the keyboard last told them. They are changed through `edit`. */
export const useKeyboardStore = create(combine({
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
}, (set) => ({
  // Does not check that the keyboard has the layer. `showWhatIsRead` goes back to 'default' or
  // 'mac' when the Fn table in work turns out empty.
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
    const read = (device: IHIDDevice) => getKeyboardVoltage(data, device);
    // The first byte goes to the store and also to the caller, who gets undefined if the answer is
    // empty.
    const { bytes } = await readActive(read, ({ bytes: [keyboardVoltage] }) => set({ keyboardVoltage }));
    return bytes[0];
  },
})));
