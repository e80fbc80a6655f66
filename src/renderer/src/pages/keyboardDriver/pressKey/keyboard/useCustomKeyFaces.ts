import { useLiveQuery } from 'dexie-react-hooks';
import { useMemo } from 'react';
import type { CapLook } from '@/components/keyboard';
import { useActiveProductId } from '@/hooks/useActiveKeyboard';
import { IS_HOST } from '@/lib/environment';
import { CUSTOM_KEY_HIGH_BYTE, CUSTOM_KEY_TYPE_BYTE } from '@/store/customKeys';
import { db } from '@/store/database';
import type { Triplet } from '@/store/keymap';

type CapFace = Pick<CapLook, 'cover' | 'caption'>;

/** The picture and the name of the custom key that a triplet stands for, if it does. */
export function useCustomKeyFaces(): (triplet: Triplet) => CapFace | undefined {
  const productId = useActiveProductId();
  const known = IS_HOST && productId;
  const row = useLiveQuery(async () => (known ? db.customKeysSettings.get(productId) : undefined), [known]);
  const faces = useMemo(() => new Map(row?.items.map(({ slot, name, coverImage }): [number, CapFace] =>
    [slot, { cover: coverImage ?? null, caption: name }])), [row]);
  return ([type, slot, high]) =>
    (type === CUSTOM_KEY_TYPE_BYTE && high === CUSTOM_KEY_HIGH_BYTE ? faces.get(slot) : undefined);
}
