import { type Connection, deviceManager, type IHIDDevice } from '@/apis/hid';
import { isDonglePid } from '@/data/deviceConfig';
import { getActiveDevice } from '@/store/activeDevice';
import type { DeviceInfoData } from '@shared/keyboard';

let focusLosses = 0;

/** How often the user has left this window: another program may have changed keyboards meanwhile, and told nobody. */
export const countFocusLosses = () => focusLosses;

/** Begins to count how often the window is left. */
export const followFocus = () => window.addEventListener('blur', () => void (focusLosses += 1));

/** A keyboard from one opening until it is closed: who it is, whether it is still open, and how it reports. */
export class OpenedKeyboard {
  /** What the keyboard tells of itself, such as the sizes of its areas; missing until it was read. */
  info?: DeviceInfoData;
  serial?: string;

  /** Each opening of a keyboard makes a new `device`. */
  constructor(readonly id: string, readonly device: IHIDDevice) {}

  isOpen() {
    return this.device.getConnection() !== undefined;
  }

  isBehindReceiver() {
    return isDonglePid(this.device.getDeviceInfo()?.productId ?? 0);
  }

  /** Whether the device pages show and change this keyboard. */
  isInUse() {
    return getActiveDevice() === this.device;
  }

  /** By which connection it reports what it changes itself. None behind a receiver, or without its companion interface. */
  reportConnection(): Connection | undefined {
    return this.isBehindReceiver() ? undefined : deviceManager.getSyncConnection(this.id);
  }

  /** The same as `info`; throws while that is missing. */
  described(): DeviceInfoData {
    if (!this.info) throw new Error('The keyboard has not described itself yet');
    return this.info;
  }
}
