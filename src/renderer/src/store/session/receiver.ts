import { getDongleAndKeyboardStatus } from '@/apis/areas';
import { deviceManager } from '@/apis/hid';
import { isDonglePid } from '@/data/deviceConfig';
import { useActiveDeviceStore, usePreviewDeviceStore } from '@/store/activeDevice';

/** The receiver answers, but no keyboard is linked to it. */
export class DongleKeyboardNotConnectedError extends Error {
  override name = 'DongleKeyboardNotConnectedError';
  constructor() {
    super('DongleKeyboardNotConnected');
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
