import { keyboardLayout_12700 } from '@/data/deviceConfig/12700/layout';
import { keyboardLayout_12737_Ardley } from '@/data/deviceConfig/12737_Ardley/layout';
import { keyboardLayout_12913 } from '@/data/deviceConfig/12913/layout';
import { keyboardLayout_12924 } from '@/data/deviceConfig/12924/layout';
import type { KeyboardLayoutConfig } from '@/data/deviceConfig/types';
import type { CodeName } from '@shared/keyboard/codes';

export interface Product {
  name: string;
  /** What USB tells, where it is not the keyboard's own product id. */
  usbProductId?: number;
  /** The info block in hex, without the zeros at its end. Its own product id is put into it. */
  info: string;
  layout: KeyboardLayoutConfig;
  /** Actions in the factory table that no drawn key has. */
  undrawn?: readonly CodeName[];
  profiles?: number;
  macLayers?: false;
  /** Bytes of the settings area that differ from the common ones, by position. */
  settings: Readonly<Record<number, number>>;
  /** What the travel area holds for each slot, in hex. */
  travelRecord?: string;
  /** Its raw readings come in halves of 6 bits. */
  shortReadings?: true;
  /** How it takes a new firmware, where it does. */
  upgrade?: 'bootloader' | 'upgrade-mode';
}

const merrow87: Product = {
  name: 'Merrow 87',
  info: '00 00 7C 32 57 01 57 57 04 03 21 01 04 04 00 00 01 90 01 7C 01 0A 00 FA 00 01 00 64 00 C8 00 64 '
    + '00 01 00 00 00 1E 00 1E 00 14 00 00 0C 0A 00 46 00 00 00',
  layout: keyboardLayout_12924,
  settings: { 45: 3 },
  travelRecord: 'C8 00 64 00 1E 40 1E 00 14 00 0A 00',
};

/** The same board with several lights under its keys; the application knows it by the USB id of its plain sister. */
const withLights = (name: string, deviceType: number, lights: number, bytesPerLight: number) => {
  const info = merrow87.info.split(' ');
  const put = (at: number, byte: number) => {
    info[at] = byte.toString(16).padStart(2, '0');
  };
  put(9, deviceType);
  [bytesPerLight, lights & 0xff, lights >> 8].forEach((byte, at) => put(48 + at, byte));
  return { ...merrow87, name, usbProductId: 12924, info: info.join(' ') };
};

export const PRODUCTS: Readonly<Record<number, Product | undefined>> = {
  12913: {
    name: 'Merrow 80 8K',
    info: '00 00 71 32 54 01 50 54 04 03 05 01 04 04 00 00 81 AC 0D 48 0D 64 00 C4 09 01 00 E8 03 B0 04 4C '
      + '04 00 00 00 00 64 00 64 00 C8 00 00 0C 64 00 40 00 00 00',
    layout: keyboardLayout_12913,
    undrawn: ['End', 'ControlRight', 'WakeUp'],
    profiles: 3,
    settings: { 45: 0, 63: 3 },
    travelRecord: 'B0 04 4C 04 64 00 64 00 C8 00 64 00',
    upgrade: 'bootloader',
  },
  12700: {
    name: 'Corran 87',
    info: '00 00 9C 31 5A 01 57 00 00 03 05 01 04 04 00 00 00',
    layout: keyboardLayout_12700,
    settings: { 45: 3 },
    upgrade: 'upgrade-mode',
  },
  12737: {
    name: 'Ardley 68',
    info: '00 00 C1 31 48 01 44 48 04 03 05 01 04 04 00 00 01 90 01 7C 01 0A 00 FA 00 01 00 64 00 C8 00 64 '
      + '00 01 00 00 00 1E 00 1E 00 14 00 00 0A 00 00 40 00 00 00',
    layout: keyboardLayout_12737_Ardley,
    macLayers: false,
    settings: { 45: 3 },
    travelRecord: 'C8 00 64 00 1E 40 1E 00 14 00',
    shortReadings: true,
  },
  12924: merrow87,
  12819: withLights('Merrow 87 with 104 lights', 4, 104, 4),
  12932: withLights('Merrow 87 with 261 lights', 5, 261, 0),
};
