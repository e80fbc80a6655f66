import { type Connection, deviceManager, type IHIDDevice } from '@/apis/hid';
import { isDonglePid } from '@/data/deviceConfig';
import { getActiveDevice } from '@/store/activeDevice';
import type { DeviceInfoData } from '@shared/keyboard';

let focusLosses = 0;

/** How often the user has left this window: another program may have changed keyboards since, which tells nobody. */
export const countFocusLosses = () => focusLosses;

/** From now on. */
export const followFocus = () => window.addEventListener('blur', () => void (focusLosses += 1));

/** A keyboard from one opening to its end: who it is, whether it is still open, and how it reports. */
export class OpenedKeyboard {
  /** Sizes of its areas; missing until its description was read. */
  info?: DeviceInfoData;
  serial?: string;

  /** Each opening makes a new device. */
  constructor(readonly id: string, readonly device: IHIDDevice) {}

  isOpen() {
    return this.device.getConnection() !== undefined;
  }

  isBehindReceiver() {
    return isDonglePid(this.device.getDeviceInfo()?.productId ?? 0);
  }

  /** Whether the device pages work on it. */
  isInUse() {
    return getActiveDevice() === this.device;
  }

  /** By which it reports what it changes by itself. None without its companion, or behind a receiver. */
  reportConnection(): Connection | undefined {
    return this.isBehindReceiver() ? undefined : deviceManager.getSyncConnection(this.id);
  }

  /** The same as `info`, for those who can't do without. */
  described(): DeviceInfoData {
    if (!this.info) throw new Error('The keyboard has not described itself yet');
    return this.info;
  }
}
