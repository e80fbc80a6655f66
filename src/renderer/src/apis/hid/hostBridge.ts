import type { HidBridge } from '@shared/bridge';

export const isHostEnvironment = () => typeof window !== 'undefined' && Boolean(window.hidBridge);

export function requireHidBridge(): HidBridge {
  if (!isHostEnvironment()) throw new Error('HID devices of the host are reached only inside the desktop application');
  return window.hidBridge!;
}
