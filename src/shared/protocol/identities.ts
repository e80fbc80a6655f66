/** By these numbers the keyboards' HID interfaces and reports are recognised. */
export const standardVendorId = { STANDARD: 0x28e9, VESSA: 0x056d } as const;
export const standardUsagePage = { STANDARD: 0xff87, SYNC: 0xff88 } as const;
export const standardUsage = { STANDARD: 0x20, SYNC: 0x21 } as const;
export const BOOTLOADER_USAGE = 0x30;

/** Carries every command and its answer. */
export const COMMAND_REPORT_ID = 6;

/** Bytes of one report after its id: a cabled keyboard's, and the 2.4 GHz receiver's. */
export const ApiConstants = { DEFAULT_DATA_LENGTH: 63, VESSA_DATA_LENGTH: 31 } as const;
