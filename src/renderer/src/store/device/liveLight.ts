import { deviceManager } from '@/apis/hid';
import { useDeviceInfoStore, withHighPriorityBatch } from '@/store/activeDevice';
import { useLightStore } from './light';

/**
 * What live light has to know of an open keyboard: its description, null when it did not tell it, and its light matrix.
 * No frame of light is on its way meanwhile.
 */
export const readLights = (id: string) => withHighPriorityBatch(id, async () => {
  const device = deviceManager.getDevice(id);
  if (!device) throw new Error('The keyboard is not open');
  const info = await useDeviceInfoStore.getState().getDeviceInfoData(device);
  try {
    await window.lightEngine?.pauseDeviceSync(id);
    return { info, matrix: await useLightStore.getState().getLightRectData(device, info ?? undefined, id) };
  } finally {
    await window.lightEngine?.resumeDeviceSync(id);
  }
});
