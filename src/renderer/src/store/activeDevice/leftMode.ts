import { stopButtonCalibrationModeV2, stopButtonSimulationTestV2 } from '@/apis/areas';
import type { DeviceInfo, IHIDDevice } from '@/apis/hid';
import { samePhysicalDevice } from './selection';

const NAME = 'keyboard-in-measuring-mode';

/**
 * Notes which keyboard is in a measuring mode, or that none is. A page that is reloaded while that keyboard still answers
 * something else, or that crashes, can't end the mode, nor can a program that is killed: the next page does.
 */
export function noteMeasuring(device?: IHIDDevice): void {
  try {
    if (device) localStorage.setItem(NAME, JSON.stringify(device.getDeviceInfo()));
    else localStorage.removeItem(NAME);
  } catch {
    // Without storage the mode ends when the keyboard is plugged in again.
  }
}

function noted(): DeviceInfo | null {
  try {
    return JSON.parse(localStorage.getItem(NAME) ?? 'null') as DeviceInfo | null;
  } catch {
    return null;
  }
}

/** For a keyboard that was just opened. */
export async function endLeftMode(device: IHIDDevice): Promise<void> {
  const left = noted();
  const info = device.getDeviceInfo();
  if (!left || !info || !samePhysicalDevice(left, info)) return;
  noteMeasuring();
  try {
    await stopButtonSimulationTestV2(device);
    // The user may have begun a new one meanwhile, which has ended the old one.
    if (!noted()) await stopButtonCalibrationModeV2(device);
  } catch (error) {
    // It is tried again when the keyboard is opened next.
    if (!noted()) noteMeasuring(device);
    throw error;
  }
}
