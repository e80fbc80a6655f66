import { useSyncExternalStore } from 'react';
import { type CustomKeyItem, customKeysOf } from '@/store/customKeys';

const none: readonly CustomKeyItem[] = [];
const followNothing = () => () => {};

/** The custom keys of a keyboard model; nothing until they are read. Without a model there are none. */
export function useCustomKeys(productId: number): readonly CustomKeyItem[] | undefined {
  const list = productId ? customKeysOf(productId) : undefined;
  return useSyncExternalStore(list?.follow ?? followNothing, () => (list ? list.items : none));
}
