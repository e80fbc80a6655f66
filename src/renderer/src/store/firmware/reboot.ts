import { HostHIDAdapter, isHostEnvironment, WebHIDDevice } from '@/apis/hid';
import { browserHid } from '@/apis/hid/browserHid';
import { requireHidBridge } from '@/apis/hid/hostBridge';
import type { UpgradeTarget } from './upgradeSession';

/** In milliseconds. Its interfaces appear one after another, some time after the keyboard itself. */
export const rebootWait = { limit: 60_000, short: 5000, glance: 200 };

async function countInterfaces({ vendorId, productId }: UpgradeTarget): Promise<number> {
  if (isHostEnvironment()) return (await requireHidBridge().listDevices({ vendorId, productId })).length;
  const granted = (await browserHid()?.getDevices()) ?? [];
  return granted.filter((device) => device.vendorId === vendorId && device.productId === productId)
    .reduce((sum, { collections }) => sum + collections.length, 0);
}

/** Waits for a keyboard that restarts, until it has come back with all it had. Never fails. */
export function waitForDeviceReboot(
  vendorId: number,
  productId: number,
  isAlive: () => boolean,
  limitMs = rebootWait.limit,
): Promise<'rebooted' | 'timeout' | 'aborted'> {
  return new Promise((resolve) => {
    let glance: ReturnType<typeof setTimeout> | undefined;
    const settle = (result: 'rebooted' | 'timeout') => {
      stopListening();
      clearTimeout(glance);
      clearTimeout(limit);
      resolve(isAlive() ? result : 'aborted');
    };
    const look = async () => {
      const count = await countInterfaces({ vendorId, productId }).catch(() => 0);
      if (count > 1 || !isAlive()) settle('rebooted');
      else glance = setTimeout(look, rebootWait.glance);
    };
    const transport = isHostEnvironment() ? HostHIDAdapter : WebHIDDevice;
    const stopListening = transport.onDeviceConnect((info) => {
      if (info.vendorId !== vendorId || info.productId !== productId) return;
      clearTimeout(glance);
      void look();
    });
    const limit = setTimeout(() => settle('timeout'), limitMs);
  });
}
