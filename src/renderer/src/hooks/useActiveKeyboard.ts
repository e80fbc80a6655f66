import { useMemo } from 'react';
import { deviceManager } from '@/apis/hid';
import { deviceConfigManager } from '@/data/deviceConfig';
import { ownProductId, resolveConfigProductId, useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardDriverSyncStore } from '@/store/device';

const useReportedProductId = () => useDeviceInfoStore((state) => state.deviceInfoData._productId);
const useListedProductId = () => useActiveDeviceStore((state) => state.activeDeviceInfo?.productId ?? 0);

export function useDevice() {
  const id = useActiveDeviceStore((state) => state.connectedDeviceId);
  return useMemo(() => (id ? deviceManager.getDevice(id) : undefined), [id]);
}

export function useActiveConfigProductId(): number {
  const device = useDevice();
  const reported = useReportedProductId();
  const listed = useListedProductId();
  return useMemo(
    () => resolveConfigProductId(reported, device?.getDeviceInfo()?.productId, listed),
    [device, reported, listed],
  );
}

/** The catalogue's entry of the active keyboard. */
export function useDeviceConfig() {
  const productId = useActiveConfigProductId();
  return productId ? deviceConfigManager.getConfig(productId) : undefined;
}

/** Whether a receiver has yet to tell which keyboard stands behind it. Until then nobody knows what to offer. */
export function useIsKeyboardUntold(): boolean {
  const isSelected = useActiveDeviceStore((state) => state.activeDeviceInfo !== null);
  const isShown = useKeyboardDriverSyncStore((state) => state.isShown);
  return useActiveConfigProductId() === 0 && isSelected && !isShown;
}

export function useIsMagneticAxisKeyboard(): boolean {
  const productId = useActiveConfigProductId();
  return productId > 0
    && deviceConfigManager.getCapabilities(productId).keyboard?.keyboardType === 'magneticAxis';
}

/** The product id under which a keyboard's own things are kept; 0 while a receiver hides it. */
export const useActiveProductId = () => ownProductId(useReportedProductId(), useListedProductId());
