/*
 * Hands out the host's HID bridge, and throws outside the desktop application before the bridge is
 * read.
 */
import { isHostEnvironment } from '@/lib/environment';
import type { HidBridge } from '@shared/bridge';

export function requireHidBridge(): HidBridge {
  if (!isHostEnvironment()) throw new Error('HID devices of the host are reached only inside the desktop application');
  return window.hidBridge!;
}
