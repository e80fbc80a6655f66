/*
 * Maps the slots of the model's custom keys to a cover and a caption, and returns a lookup from
 * triplet to face. The middle part of a triplet is the slot; the other two must match the custom
 * key bytes, otherwise there is no face and `useCapLook` falls back on text.
 */
import { useMemo } from 'react';
import type { KeyFace } from '@/components/keyboard';
import { useActiveProductId } from '@/hooks/useActiveKeyboard';
import { useCustomKeys } from '@/hooks/useCustomKeys';
import { isHostEnvironment } from '@/lib/environment';
import { CUSTOM_KEY_HIGH_BYTE, CUSTOM_KEY_TYPE_BYTE } from '@/store/customKeys';
import type { Triplet } from '@shared/keyboard';

/** The picture and the name of the custom key that a triplet stands for, if it does. */
export function useCustomKeyFaces(): (triplet: Triplet) => KeyFace | undefined {
  const productId = useActiveProductId();
  const items = useCustomKeys(isHostEnvironment() ? productId : 0);
  const faces = useMemo(
    () =>
      new Map(
        items?.map((
          { slot, name, coverImage },
        ): [number, KeyFace] => [slot, { cover: coverImage ?? null, caption: name }]),
      ),
    [items],
  );
  return (
    [type, slot, high],
  ) => (type === CUSTOM_KEY_TYPE_BYTE && high === CUSTOM_KEY_HIGH_BYTE ? faces.get(slot) : undefined);
}
