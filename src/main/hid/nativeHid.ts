import type { HIDAsync } from 'node-hid';
import type { Device } from 'usb';
import { HID_ACCESS_DENIED, type HidDeviceEntry } from '@shared/channels';
import { messageOf } from '@shared/messageOf';
import type { HidFacility, HidHandle, UsbIds } from './facility';

/** How Linux, Windows and macOS say that this user may not open the device. */
const denied = /permission denied|\(0x00000005\)|\(0xE00002(C1|E2)\)/i;

/** The machine's real HID devices and USB notices. The native libraries are loaded at the first call only. */
export function nativeHid(): HidFacility {
  return {
    list,
    open,
    onAttach(listener) {
      // On a computer that has just started, loading it takes longer than a list may.
      import('node-hid').catch(() => {});
      return watchUsb('attach', listener);
    },
    onDetach: (listener) => watchUsb('detach', listener),
  };
}

async function list(): Promise<HidDeviceEntry[]> {
  try {
    const { devicesAsync } = await import('node-hid');
    return (await devicesAsync()).flatMap((device) => (device.path ? [{ ...device, path: device.path }] : []));
  } catch (error) {
    throw new Error(`This machine offers no HID access: ${messageOf(error)}`, { cause: error });
  }
}

async function open(path: string): Promise<HidHandle> {
  const { HIDAsync } = await import('node-hid');
  // macOS would else take the keyboard's media keys from the system for as long as the program runs.
  const device = await HIDAsync.open(path, { nonExclusive: true }).catch((error: unknown) => {
    const message = messageOf(error);
    throw denied.test(message) ? new Error(`${HID_ACCESS_DENIED}: ${message}`, { cause: error }) : error;
  });
  return wrap(device);
}

function wrap(device: HIDAsync): HidHandle {
  // An error without a listener would end the process.
  device.on('error', () => {});
  return {
    write: (report) => device.write([...report]),
    close: () => device.close(),
    onData: (listener) => void device.on('data', listener),
    onError: (listener) => void device.on('error', (error) => listener(new Error(messageOf(error)))),
  };
}

function watchUsb(event: 'attach' | 'detach', listener: (device: UsbIds) => void): () => void {
  const report = ({ deviceDescriptor }: Device) =>
    listener({ vendorId: deviceDescriptor.idVendor, productId: deviceDescriptor.idProduct });
  const watching = import('usb').then(({ usb }) => {
    usb.on(event, report);
    usb.unrefHotplugEvents();
    return usb;
  });
  watching.catch((error) => console.warn('USB devices are not watched:', error));
  return () => void watching.then((usb) => usb.off(event, report), () => {});
}
