import { listInterfaces, transport } from '@/apis/hid';
import { isBootloader } from './bootloaders';

/**
 * In milliseconds. Its interfaces appear one after another, some time after the keyboard itself, and the system may list
 * its devices twice until then, each time for ten seconds.
 */
export const rebootWait = { limit: 60_000, short: 25_000, glance: 200 };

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
      const interfaces = await listInterfaces({ vendorId, productId }).catch(() => []);
      if (interfaces.filter((one) => !isBootloader(one)).length > 1 || !isAlive()) settle('rebooted');
      else glance = setTimeout(look, rebootWait.glance);
    };
    const stopListening = transport().onDeviceConnect((info) => {
      if (info.vendorId !== vendorId || info.productId !== productId) return;
      clearTimeout(glance);
      void look();
    });
    const limit = setTimeout(() => settle('timeout'), limitMs);
  });
}
