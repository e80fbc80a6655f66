/*
 * Connects presses reported by the keyboard with the user's custom keys. One effect keeps the list
 * of the active product in a ref, the other attaches the press handler to the connected device.
 * The handler finds its item by slot in whatever list the ref holds at that moment.
 */
import { useEffect, useRef, useState } from 'react';
import { useActiveProductId } from '@/hooks/useActiveKeyboard';
import { IS_HOST } from '@/lib/environment';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { attachConsumerKeys, type CustomKeyList, customKeysOf, CustomKeyPresses } from '@/store/customKeys';

/** Opens the address or the program behind a custom key when it is pressed on the keyboard. */
export function useCustomKeyHidDispatcher() {
  const productId = useActiveProductId();
  const list = useRef<CustomKeyList>(undefined);
  // Made once per mount; without `appsBridge` it stays undefined and nothing is attached.
  const [presses] = useState(() => window.appsBridge
    && new CustomKeyPresses(window.appsBridge, (slot) => list.current?.items?.find((item) => item.slot === slot)));
  const connectedDeviceId = useActiveDeviceStore((state) => state.connectedDeviceId);
  const vendor = useActiveDeviceStore((state) => state.activeDeviceInfo?.vendorId);
  const product = useActiveDeviceStore((state) => state.activeDeviceInfo?.productId);

  useEffect(() => {
    list.current = IS_HOST && productId ? customKeysOf(productId) : undefined;
    // What `follow` returns serves as the cleanup when the product changes.
    return list.current?.follow(() => {});
  }, [productId]);

  useEffect(() => {
    // A vendor or product id of 0 counts as missing too.
    if (!presses || !window.hidBridge || !connectedDeviceId || !vendor || !product) return undefined;
    const keyboard = { vendorId: vendor, productId: product, path: connectedDeviceId };
    return attachConsumerKeys(window.hidBridge, keyboard, presses);
  }, [connectedDeviceId, vendor, product, presses]);
}
