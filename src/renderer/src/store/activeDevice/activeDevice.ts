/*
 * Holds which keyboard is selected and, separately, the id under which it is open. A selection
 * starts without an id, and `setConnectedDeviceId` or `commitConnection` supplies it. Until then
 * `getActiveDevice` gives undefined and `resolveDevice` throws. Both functions read the store at
 * the moment of the call, so they also work outside components.
 */
import { create } from 'zustand';
import { type DeviceInfo, deviceManager, type IHIDDevice } from '@/apis/hid';

interface ActiveDevice {
  /** Position in the list of authorised devices, as a decimal text. */
  activeDeviceIndex: string | null;
  activeDeviceInfo: DeviceInfo | null;
  /** The device manager's id of the opened keyboard. */
  connectedDeviceId: string | null;
  isSwitchingDevice: boolean;
}

interface ActiveDeviceActions {
  selectDevice(index: string, info: DeviceInfo): void;
  setConnectedDeviceId(id: string | null): void;
  setSwitchingDevice(switching: boolean): void;
  commitConnection(index: string, info: DeviceInfo, connectedDeviceId: string): void;
  reset(): void;
}

const nothing: ActiveDevice = {
  activeDeviceIndex: null,
  activeDeviceInfo: null,
  connectedDeviceId: null,
  isSwitchingDevice: false,
};

/** The keyboard that the device pages work on. */
export const useActiveDeviceStore = create<ActiveDevice & ActiveDeviceActions>()((set) => ({
  ...nothing,
  // The old id has to go, or `getActiveDevice` would return the previous keyboard under the new
  // selection.
  selectDevice: (activeDeviceIndex, activeDeviceInfo) =>
    set({ activeDeviceIndex, activeDeviceInfo, connectedDeviceId: null }),
  setConnectedDeviceId: (connectedDeviceId) => set({ connectedDeviceId }),
  setSwitchingDevice: (isSwitchingDevice) => set({ isSwitchingDevice }),
  // One update for all three, so that no subscriber sees a new keyboard with an old id.
  commitConnection: (activeDeviceIndex, activeDeviceInfo, connectedDeviceId) =>
    set({ activeDeviceIndex, activeDeviceInfo, connectedDeviceId }),
  // Zustand merges this into the state, so the actions survive.
  reset: () => set(nothing),
}));

export function getActiveDevice(): IHIDDevice | undefined {
  const id = useActiveDeviceStore.getState().connectedDeviceId;
  return id === null ? undefined : deviceManager.getDevice(id);
}

export function resolveDevice(device: IHIDDevice | undefined = getActiveDevice()): IHIDDevice {
  if (!device) throw new Error('No active device');
  return device;
}
