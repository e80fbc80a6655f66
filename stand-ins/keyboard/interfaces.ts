export const KEYBOARD_VENDOR = 0x28e9;
export const RECEIVER = { vendorId: 0x056d, productId: 49271 };

export type Role = 'typing' | 'sync' | 'consumer' | 'command' | 'bootloader';

export interface HidInterface {
  role: Role;
  usagePage: number;
  usage: number;
}

/** In the order of enumeration. The command interface comes last, so that taking the first one fails. */
export const INTERFACES: readonly HidInterface[] = [
  { role: 'typing', usagePage: 0x01, usage: 6 },
  { role: 'sync', usagePage: 0xff88, usage: 0x21 },
  { role: 'consumer', usagePage: 0x0c, usage: 1 },
  { role: 'command', usagePage: 0xff87, usage: 0x20 },
];

/** An 8K keyboard in its bootloader shows one interface, on some systems under two usages. */
export const BOOTLOADER: HidInterface = { role: 'bootloader', usagePage: 0xff87, usage: 0x30 };
export const BOOTLOADER_WITH_TWO_USAGES: readonly HidInterface[] = [{ ...BOOTLOADER, usage: 0x20 }, BOOTLOADER];
