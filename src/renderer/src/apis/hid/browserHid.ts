import type { HidFilter } from '@shared/channels';

/** As much of the browser's HID facility as this program uses. */
interface BrowserHid {
  requestDevice(options: { filters: readonly HidFilter[] }): Promise<BrowserHidDevice[]>;
  getDevices(): Promise<BrowserHidDevice[]>;
  addEventListener(type: 'connect' | 'disconnect', listener: (event: HidConnectionEvent) => void): void;
  removeEventListener(type: 'connect' | 'disconnect', listener: (event: HidConnectionEvent) => void): void;
}

export interface BrowserHidDevice {
  readonly vendorId: number;
  readonly productId: number;
  readonly productName: string;
  readonly opened: boolean;
  readonly collections: readonly HidCollection[];
  open(): Promise<void>;
  close(): Promise<void>;
  sendReport(reportId: number, data: ArrayBuffer | ArrayBufferView<ArrayBuffer>): Promise<void>;
  addEventListener(type: 'inputreport', listener: (event: HidInputEvent) => void): void;
  removeEventListener(type: 'inputreport', listener: (event: HidInputEvent) => void): void;
}

export interface HidCollection {
  readonly usagePage?: number;
  readonly usage?: number;
}

export interface HidConnectionEvent {
  readonly device: BrowserHidDevice;
}

/** The report's id stands apart from its body. */
export interface HidInputEvent {
  readonly reportId: number;
  readonly data: DataView;
}

declare global {
  interface Navigator {
    readonly hid?: BrowserHid;
  }
}

/** Missing in browsers without HID access. */
export const browserHid = () => globalThis.navigator?.hid;

export function requireBrowserHid(): BrowserHid {
  const hid = browserHid();
  if (!hid) throw new Error('This browser offers no access to HID devices');
  return hid;
}

export const hasCollection = (device: BrowserHidDevice, usagePage: number, usage: number) =>
  device.collections.some((collection) => collection.usagePage === usagePage && collection.usage === usage);

/** Device objects are shared by the whole page: who opens one that is open already must not close it for the others. */
const holders = new WeakMap<BrowserHidDevice, number>();

export async function holdOpen(device: BrowserHidDevice): Promise<void> {
  if (!device.opened) await device.open();
  holders.set(device, (holders.get(device) ?? 0) + 1);
}

/** The last holder closes it. */
export async function letGo(device: BrowserHidDevice): Promise<void> {
  const left = (holders.get(device) ?? 1) - 1;
  holders.set(device, left);
  if (left === 0 && device.opened) await device.close();
}
