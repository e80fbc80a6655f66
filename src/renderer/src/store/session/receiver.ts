import { deviceManager, type IHIDDevice } from '@/apis/hid';
import { isDonglePid } from '@/data/deviceConfig';
import { resolveDevice, useActiveDeviceStore, usePreviewDeviceStore } from '@/store/activeDevice';
import { buildPacket, COMMAND_REPORT_ID, parseResponse } from '@shared/protocol';

const TIMEOUT_MS = 3000;

/** The receiver answers, but no keyboard is linked to it. */
export class DongleKeyboardNotConnectedError extends Error {
  override name = 'DongleKeyboardNotConnectedError';
  constructor() {
    super('DongleKeyboardNotConnected');
  }
}

/** Whether a keyboard is linked to this receiver. The answer's result byte says nothing about that. */
export async function getDongleAndKeyboardStatus(device?: IHIDDevice): Promise<boolean> {
  const receiver = resolveDevice(device);
  const command = receiver.getProtocol().getDongleAndKeyboardStatus;
  if (command === undefined) return false;
  try {
    const isAnswer = (report: DataView) => report.byteLength > 1 && report.getUint8(1) === command;
    const packet = buildPacket(command, [], [0, 0], 1);
    const answer = await receiver.sendDataAndWaitResponse(packet, COMMAND_REPORT_ID, TIMEOUT_MS, isAnswer, 'high');
    return parseResponse(answer).data[0] === 1;
  } catch (error) {
    console.warn('[dongleStatus] getDongleAndKeyboardStatus failed', error);
    return false;
  }
}

/** Refuses a receiver without its keyboard and closes it again, unless the preview needs it. */
export async function ensureDongleKeyboardConnected(productId: number, deviceId: string): Promise<void> {
  if (!isDonglePid(productId)) return;
  const device = deviceManager.getDevice(deviceId);
  if (device && (await getDongleAndKeyboardStatus(device))) return;
  if (!usePreviewDeviceStore.getState().isDeviceInPreview(deviceId)) await close(deviceId);
  throw new DongleKeyboardNotConnectedError();
}

async function close(deviceId: string) {
  const { connectedDeviceId, setConnectedDeviceId } = useActiveDeviceStore.getState();
  if (connectedDeviceId === deviceId) setConnectedDeviceId(null);
  try {
    await deviceManager.disconnectDevice(deviceId);
  } catch (error) {
    console.warn('[dongleStatus] disconnect rejected dongle failed', error);
  }
}
