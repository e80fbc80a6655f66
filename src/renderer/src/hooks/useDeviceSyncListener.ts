import { useEffect } from 'react';
import { deviceManager } from '@/apis/hid';
import { listenForDeviceSync } from '@/store/session/reports';

/** Reads again what the connected keyboard changed by itself. */
export function useDeviceSyncListener(connectedDeviceId: string | null) {
  useEffect(() => (connectedDeviceId ? listenForDeviceSync(deviceManager, connectedDeviceId) : undefined), [
    connectedDeviceId,
  ]);
}
