import { hslToRgb } from '@/lib/colors';
import { rgbToHex } from '@shared/keyboard';

/** One counter for the whole run of the program. */
let last = 0;

export const generateId = () => `obj_${++last}`;

export function resetIdCounter(maxId = 0): void {
  last = maxId;
}

/** 0 for an id without a number. */
export const numberOfId = (id: string): number => Number.parseInt(id.replace('obj_', ''), 10) || 0;

/** Bright and pure: as light, anything else looks grey. */
export const randomColor = (): string => rgbToHex(...hslToRgb(Math.random() * 360, 90, 60));
