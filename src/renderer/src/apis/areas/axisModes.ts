import type { IHIDDevice } from '@/apis/hid';
import { PACKET_HEADER_LENGTH, REFUSED } from '@shared/protocol';
import { writeChunks } from './transfer';

/** Calibration of the switches, and the travel test. */
const commands = {
  calibration: 'magneticAxisEnterOrExitButtonCalibrationMode',
  simulation: 'magneticAxisEnterOrExitButtonSimulationTest',
} as const;

/** A keyboard may well refuse to end what does not run, but a mode that it refuses to begin is none. */
export async function sendAxisCalibrationOrTestModeV2(
  command: keyof typeof commands,
  enter: boolean,
  device: IHIDDevice,
): Promise<void> {
  if (device.getDataLength() <= PACKET_HEADER_LENGTH) throw new Error('Invalid HID data length for axis calibration');
  const tag = `axis ${command} ${enter ? 'enter' : 'exit'} `;
  const { unconfirmed } = await writeChunks(device, commands[command], [enter ? 1 : 0], tag);
  if (enter && unconfirmed.includes(REFUSED)) throw new Error(`The keyboard refused: ${command}`);
}

export const startButtonCalibrationModeV2 = (device: IHIDDevice) =>
  sendAxisCalibrationOrTestModeV2('calibration', true, device);
export const stopButtonCalibrationModeV2 = (device: IHIDDevice) =>
  sendAxisCalibrationOrTestModeV2('calibration', false, device);
export const startButtonSimulationTestV2 = (device: IHIDDevice) =>
  sendAxisCalibrationOrTestModeV2('simulation', true, device);
export const stopButtonSimulationTestV2 = (device: IHIDDevice) =>
  sendAxisCalibrationOrTestModeV2('simulation', false, device);
