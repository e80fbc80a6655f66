import { db } from '@/store/database';
import type { DevicePosition } from './types';

/** Where the keyboards lie on the preview's stage, each by its path. Every call fails with the storage's error. */
export const devicePositionService = {
  async getDevicePosition(deviceId: string): Promise<DevicePosition | null> {
    const row = await db.devicePositions.get(deviceId);
    if (!row) return null;
    const { x, y, scaleX, scaleY } = row;
    return { x, y, scaleX, scaleY };
  },

  async saveDevicePosition(deviceId: string, position: DevicePosition): Promise<void> {
    await db.devicePositions.put({ deviceId, ...position, updatedAt: Date.now() });
  },

  clearAllDevicePositions: () => db.devicePositions.clear(),
};
