import { readArea } from '@/apis/areas';
import { deviceManager } from '@/apis/hid';
import { useDeviceInfoStore, withHighPriorityBatch } from '@/store/activeDevice';
import { useLightStore } from './light';

/**
 * What live light has to know of an open keyboard: its description, its light matrix and its factory table. No frame of
 * light is on its way meanwhile.
 */
export const readLights = (id: string) => withHighPriorityBatch(id, async () => {
  const device = deviceManager.getDevice(id);
  if (!device) throw new Error('The keyboard is not open');
  const info = await useDeviceInfoStore.getState().getDeviceInfoData(device);
  // One that is silent would hold up the light of all others for as long again.
  if (!info) throw new Error('The keyboard does not describe itself');
  try {
    await window.lightEngine?.pauseDeviceSync(id);
    const matrix = await useLightStore.getState().getLightRectData(device, info, id);
    return { info, matrix, factoryTable: (await readArea('defaultKeyRect', device, info)).bytes };
  } finally {
    await window.lightEngine?.resumeDeviceSync(id);
  }
});
