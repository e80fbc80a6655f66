import { stopButtonCalibrationModeV2, stopButtonSimulationTestV2, syncLedColorCalibration } from '@/apis/areas';
import type { DeviceInfo, IHIDDevice } from '@/apis/hid';
import { samePhysicalDevice } from './selection';

/** What a keyboard goes on doing until it is told to stop. */
type LastingMode = 'measuring' | 'showing-test-colours';

const nameOf = (mode: LastingMode) => `keyboard-${mode}`;

/**
 * Notes which keyboard is in a mode, or that none is. A page that is reloaded while that keyboard still answers something
 * else, or that crashes, can't end the mode, nor can a program that is killed: the next page does.
 */
export function noteMode(mode: LastingMode, device?: IHIDDevice): void {
  try {
    if (device) localStorage.setItem(nameOf(mode), JSON.stringify(device.getDeviceInfo()));
    else localStorage.removeItem(nameOf(mode));
  } catch {
    // Without storage the mode ends when the keyboard is plugged in again.
  }
}

function noted(mode: LastingMode): DeviceInfo | null {
  try {
    return JSON.parse(localStorage.getItem(nameOf(mode)) ?? 'null') as DeviceInfo | null;
  } catch {
    return null;
  }
}

const ends: Record<LastingMode, (device: IHIDDevice) => Promise<unknown>> = {
  async measuring(device) {
    await stopButtonSimulationTestV2(device);
    // The user may have begun a new one meanwhile, which has ended the old one.
    if (!noted('measuring')) await stopButtonCalibrationModeV2(device);
  },
  'showing-test-colours': (device) => syncLedColorCalibration([0, 0, 0, 0], device),
};

async function endLeftMode(mode: LastingMode, device: IHIDDevice) {
  const left = noted(mode);
  const info = device.getDeviceInfo();
  if (!left || !info || !samePhysicalDevice(left, info)) return;
  noteMode(mode);
  try {
    await ends[mode](device);
  } catch (error) {
    // It is tried again when the keyboard is opened next.
    if (!noted(mode)) noteMode(mode, device);
    throw error;
  }
}

/** For a keyboard that was just opened. */
export const endLeftModes = (device: IHIDDevice) =>
  Promise.all([endLeftMode('measuring', device), endLeftMode('showing-test-colours', device)]);
