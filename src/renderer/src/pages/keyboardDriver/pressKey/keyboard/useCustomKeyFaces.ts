import { useMemo } from 'react';
import type { CapLook } from '@/components/keyboard';
import { useActiveProductId } from '@/hooks/useActiveKeyboard';
import { useCustomKeys } from '@/hooks/useCustomKeys';
import { IS_HOST } from '@/lib/environment';
import { CUSTOM_KEY_HIGH_BYTE, CUSTOM_KEY_TYPE_BYTE } from '@/store/customKeys';
import type { Triplet } from '@shared/keyboard';

type CapFace = Pick<CapLook, 'cover' | 'caption'>;

/** The picture and the name of the custom key that a triplet stands for, if it does. */
export function useCustomKeyFaces(): (triplet: Triplet) => CapFace | undefined {
  const productId = useActiveProductId();
  const items = useCustomKeys(IS_HOST ? productId : 0);
  const faces = useMemo(() => new Map(items?.map(({ slot, name, coverImage }): [number, CapFace] =>
    [slot, { cover: coverImage ?? null, caption: name }])), [items]);
  return ([type, slot, high]) =>
    (type === CUSTOM_KEY_TYPE_BYTE && high === CUSTOM_KEY_HIGH_BYTE ? faces.get(slot) : undefined);
}
