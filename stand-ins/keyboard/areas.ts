/** One area of the keyboard's memory: the commands that reach it, and its size by the keyboard's own info block. */
export interface Area {
  read: number;
  write?: number;
  /** Reads the copy that the factory made. */
  factory?: number;
  size(info: Uint8Array): number;
}

const word = (info: Uint8Array, at: number) => info[at]! | info[at + 1]! << 8;
const keyTable = (info: Uint8Array) => info[4]! * 3;
/** Whether keys have several lights, which are painted one by one. */
export const severalLights = (info: Uint8Array) => info[9] === 4 || info[9] === 5;

/** How many lights shine on their own: one a slot, unless the keyboard has several under a key. */
export const lightCount = (info: Uint8Array) => severalLights(info) ? word(info, 49) : info[4]!;

function customLight(info: Uint8Array): number {
  if (info[9] === 4) return word(info, 49) * info[48]!;
  return info[9] === 5 ? keyTable(info) * 3 : keyTable(info);
}

export const AREA = {
  info: 0x12,
  serial: 0x22,
  profile: 0x30,
  windows: 0x17,
  fn: 0x33,
  mac: 0x26,
  macFn: 0x29,
  settings: 0x14,
  travel: 0x38,
  advanced: 0x3a,
  lightMatrix: 0x21,
  customLight: 0x19,
  macros: 0x1b,
  fnLocks: 0x35,
  voltage: 0x3c,
} as const;

export const AREAS: readonly Area[] = [
  { read: AREA.info, size: () => 64 },
  { read: AREA.serial, size: () => 64 },
  { read: AREA.profile, size: () => 64 },
  { read: AREA.windows, write: 0x18, factory: 0x16, size: keyTable },
  { read: AREA.fn, write: 0x34, factory: 0x32, size: keyTable },
  { read: AREA.mac, write: 0x27, factory: 0x25, size: keyTable },
  { read: AREA.macFn, write: 0x2a, factory: 0x28, size: keyTable },
  { read: AREA.settings, write: 0x15, factory: 0x23, size: (info) => info[47] || 64 },
  { read: AREA.travel, write: 0x39, size: (info) => info[7]! * (info[44] || 10) },
  { read: AREA.advanced, write: 0x3b, size: (info) => info[8]! * 64 },
  { read: AREA.lightMatrix, size: (info) => severalLights(info) ? word(info, 49) * 3 : keyTable(info) },
  { read: AREA.customLight, write: 0x1a, factory: 0x24, size: customLight },
  { read: AREA.macros, write: 0x1c, size: (info) => info[5]! * 256 },
  { read: AREA.fnLocks, size: () => 256 },
  { read: AREA.voltage, size: () => 56 },
];
