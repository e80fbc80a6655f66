import { create } from 'zustand';
import { fetchDeviceInfoData } from '@/apis/areas';
import type { IHIDDevice } from '@/apis/hid';
import { unchanged } from '@/lib/unchanged';
import { type DeviceInfoData, emptyDeviceInfo } from '@shared/keyboard';
import { getActiveDevice, resolveDevice } from './activeDevice';

interface DeviceInfoStore {
  deviceInfoData: DeviceInfoData;
  /** Never rejects. Another keyboard's record goes to the caller alone. */
  getDeviceInfoData(device?: IHIDDevice): Promise<DeviceInfoData | null>;
}

/** What the active keyboard tells of itself: the sizes of its areas, its limits and factory values. */
export const useDeviceInfoStore = create<DeviceInfoStore>()((set) => ({
  deviceInfoData: emptyDeviceInfo,
  getDeviceInfoData: async (device = getActiveDevice()) => {
    try {
      const deviceInfoData = await fetchDeviceInfoData(resolveDevice(device));
      if (device === getActiveDevice())
        set((shown) => ({ deviceInfoData: unchanged(shown.deviceInfoData, deviceInfoData) }));
      return deviceInfoData;
    } catch (error) {
      console.error('获取设备信息失败:', error);
      return null;
    }
  },
}));
