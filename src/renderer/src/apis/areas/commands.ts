import type { IHIDDevice } from '@/apis/hid';
import type { Priority } from '@shared/channels';
import { decodeDeviceInfo, DESCRIPTION_SIZE, DESCRIPTION_USED_SIZE, type DeviceInfoData } from '@shared/keyboard';
import { buildPacket, COMMAND_REPORT_ID, parseResponse, REFUSED } from '@shared/protocol';
import { type AreaWrite, readChunks, writeChunks } from './transfer';

/** What the factory reset sends. */
export const FACTORY_RESET_PAYLOAD = [1];
const BLOCK_SIZE = 64;
const RECEIVER_TIMEOUT_MS = 3000;

/** A gap would give wrong sizes to everything that is read by them, so it counts as a failure. */
export async function fetchDeviceInfoData(device: IHIDDevice): Promise<DeviceInfoData> {
  const { bytes, unreadable } = await readChunks(device, 'getDeviceMessage', DESCRIPTION_SIZE);
  if (unreadable.some(([from]) => from < DESCRIPTION_USED_SIZE)) {
    throw new Error('The keyboard refused a part of its description');
  }
  return decodeDeviceInfo(bytes);
}

export const getSNCode = async (device: IHIDDevice): Promise<number[]> =>
  (await readChunks(device, 'getSNCode', BLOCK_SIZE)).bytes;

/** Byte 0 is the index of the active onboard profile. */
export const getCurrentOnboardIndex = async (device: IHIDDevice) => readChunks(device, 'getProFile', BLOCK_SIZE);

export const setOnboardIndex = async (data: readonly number[], device: IHIDDevice): Promise<AreaWrite> =>
  writeChunks(device, 'setProFile', data);

export const resetFactorySettings = async (data: readonly number[], device: IHIDDevice): Promise<AreaWrite> =>
  writeChunks(device, 'restKeyBoard', data);

/** As many bytes are read as `data` has. */
export const getKeyboardVoltage = async (data: readonly number[], device: IHIDDevice) =>
  readChunks(device, 'getKeyboardVoltage', data.length);

/** One frame of live light; what the keyboard refuses of it is only logged. */
export async function syncLight(data: readonly number[], device: IHIDDevice, priority: Priority = 'high') {
  await writeChunks(device, 'syncLightSetting', data, '', { priority });
}

export async function syncLedColorCalibration<T extends readonly number[]>(data: T, device: IHIDDevice): Promise<T> {
  const { unconfirmed } = await writeChunks(device, 'syncLedColorCalibration', data);
  if (unconfirmed.includes(REFUSED)) throw new Error('The keyboard refused a colour of the calibration');
  return data;
}

/** Whether a keyboard is linked to this receiver. The answer's result byte says nothing about that. */
export async function getDongleAndKeyboardStatus(receiver: IHIDDevice): Promise<boolean> {
  const command = receiver.getProtocol().getDongleAndKeyboardStatus;
  if (command === undefined) return false;
  try {
    const isAnswer = (report: DataView) => report.byteLength > 1 && report.getUint8(1) === command;
    const packet = buildPacket(command, [], [0, 0], 1);
    const answer = await receiver.sendDataAndWaitResponse(
      packet,
      COMMAND_REPORT_ID,
      RECEIVER_TIMEOUT_MS,
      isAnswer,
      'high',
    );
    return parseResponse(answer).data[0] === 1;
  } catch (error) {
    console.warn('[dongleStatus] getDongleAndKeyboardStatus failed', error);
    return false;
  }
}
