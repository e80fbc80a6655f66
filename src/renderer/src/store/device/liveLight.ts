import { readArea } from '@/apis/areas';
import { deviceManager } from '@/apis/hid';
import { useDeviceInfoStore, withHighPriorityBatch } from '@/store/activeDevice';
import { isMultiLight } from '@shared/keyboard';

/**
 * What live light has to know of an open keyboard: its description, and the table that tells where its lights stand in a
 * frame. No frame of light is on its way meanwhile.
 */
export const readLights = (id: string) => withHighPriorityBatch(id, async () => {
  const device = deviceManager.getDevice(id);
  if (!device) throw new Error('The keyboard is not open');
  const info = await useDeviceInfoStore.getState().getDeviceInfoData(device);
  // Whoever asked a silent one further would hold up the light of all others for longer.
  if (!info) throw new Error('The keyboard does not describe itself');
  try {
    await window.lightEngine?.pauseDeviceSync(id);
    const area = isMultiLight(info.deviceType) ? 'lightRectData' : 'defaultKeyRect';
    const { bytes, unreadable } = await readArea(area, device, info);
    if (unreadable.length) throw new Error('The keyboard does not tell all its lights');
    return { info, table: bytes };
  } finally {
    await window.lightEngine?.resumeDeviceSync(id);
  }
});
