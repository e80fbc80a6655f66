import { listInterfaces, transport } from '@/apis/hid';
import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import { pause } from '@shared/promises';
import { listBootloaderCandidates } from './bootloaders';
import type { UpgradeTarget } from './upgradeSession';

const TOAST_ID = 'firmware-replug';

/** From the plug until the system shows a keyboard, in ms. */
const SHOWN_AFTER = 1000;

/** Products that an upgrade has left without their firmware. */
const waiting = new Set<number>();

/**
 * For the message that asks for this keyboard, as nothing else tells how to save it: it stands until all that wait are
 * back, or the user puts it away.
 */
export function untilReplugged({ vendorId, productId }: UpgradeTarget) {
  waiting.add(productId);
  const stopListening = transport().onDeviceConnect(async (info) => {
    if (info.vendorId !== vendorId || info.productId !== productId) return;
    await pause(SHOWN_AFTER);
    const [shown, inBootloader] = await Promise.all([
      listInterfaces({ vendorId, productId }).catch(() => []),
      listBootloaderCandidates(vendorId, productId).catch(() => undefined),
    ]);
    // Its cable may have been touched only.
    if (shown.length === 0 || inBootloader?.length !== 0) return;
    stopListening();
    endWaiting(productId);
  });
  return { id: TOAST_ID, duration: Infinity, cancel: { label: translate('common.close'), onClick: () => {} } };
}

/** It has its firmware, or gets it now. */
export function endWaiting(productId: number): void {
  waiting.delete(productId);
  if (waiting.size === 0) appToast.dismiss(TOAST_ID);
}
