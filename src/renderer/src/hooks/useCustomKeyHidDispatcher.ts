import { liveQuery } from 'dexie';
import { useEffect, useRef, useState } from 'react';
import { useActiveProductId } from '@/hooks/useActiveKeyboard';
import { IS_HOST } from '@/lib/environment';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { attachConsumerKeys, type CustomKeyItem, CustomKeyPresses } from '@/store/customKeys';
import { db } from '@/store/database';

/** Opens the address or the program behind a custom key when it is pressed on the keyboard. */
export function useCustomKeyHidDispatcher() {
  const productId = useActiveProductId();
  const items = useRef<ReadonlyMap<number, CustomKeyItem>>(new Map());
  const [presses] = useState(() =>
    window.appsBridge && new CustomKeyPresses(window.appsBridge, (slot) => items.current.get(slot)));
  const connectedDeviceId = useActiveDeviceStore((state) => state.connectedDeviceId);
  const vendor = useActiveDeviceStore((state) => state.activeDeviceInfo?.vendorId);
  const product = useActiveDeviceStore((state) => state.activeDeviceInfo?.productId);

  useEffect(() => {
    items.current = new Map();
    if (!IS_HOST || !productId) return undefined;
    const watching = liveQuery(() => db.customKeysSettings.get(productId)).subscribe((row) => {
      items.current = new Map(row?.items.map((item) => [item.slot, item]));
    });
    return () => watching.unsubscribe();
  }, [productId]);

  useEffect(() => {
    if (!presses || !window.hidBridge || !connectedDeviceId || !vendor || !product) return undefined;
    const keyboard = { vendorId: vendor, productId: product, path: connectedDeviceId };
    return attachConsumerKeys(window.hidBridge, keyboard, presses);
  }, [connectedDeviceId, vendor, product, presses]);
}
