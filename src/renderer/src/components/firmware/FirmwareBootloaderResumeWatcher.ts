import { useEffect } from 'react';
import { transport } from '@/apis/hid';
import { isFirmwareUpgradeSupportedProduct } from '@/lib/firmwareUpgrade';
import { resumeInBootloader } from '@/store/firmware';

/** Looks for a keyboard whose upgrade did not come to its end: when the program starts, and whenever one is plugged in. */
export function FirmwareBootloaderResumeWatcher() {
  useEffect(() => {
    void resumeInBootloader();
    return transport().onDeviceConnect(({ productId }) => {
      if (isFirmwareUpgradeSupportedProduct(productId)) void resumeInBootloader({ isAwaited: true });
    });
  }, []);
  return null;
}
