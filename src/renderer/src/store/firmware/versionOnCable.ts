import { readStored, store } from '@/lib/storage';
import { useOnBoardStore } from '@/store/device';
import { isInvalidSnCode } from '@/store/profiles';

/** Of the keyboard in use, as soon as its opening has read it: that comes last. */
async function serialNumber(): Promise<string> {
  const { snCode } = useOnBoardStore.getState();
  return snCode || new Promise((resolve) => {
    const stop = useOnBoardStore.subscribe((now) => {
      if (!now.snCode) return;
      stop();
      resolve(now.snCode);
    });
  });
}

const nameOf = (productId: number, serial: string) => `firmware-version-${productId}-${serial}`;

/** What the keyboard in use said of its version when it last hung on its cable. */
export const versionOnCable = async (productId: number) => readStored(nameOf(productId, await serialNumber()));

/** Keyboards without a serial number would be taken for each other. */
export async function keepVersion(productId: number, version: string, isOver: () => boolean): Promise<void> {
  const serial = await serialNumber();
  if (version && !isInvalidSnCode(serial) && !isOver()) store(nameOf(productId, serial), version);
}
