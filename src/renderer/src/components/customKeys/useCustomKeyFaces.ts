import { AppWindow } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { KeyFace } from '@/components/keyboard';
import { useActiveProductId } from '@/hooks/useActiveKeyboard';
import { useCustomKeys } from '@/hooks/useCustomKeys';
import { isHostEnvironment } from '@/lib/environment';
import { CUSTOM_KEY_HIGH_BYTE, CUSTOM_KEY_TYPE_BYTE, type CustomKeyItem } from '@/store/customKeys';
import type { Triplet } from '@shared/keyboard';

/**
 * The picture and the name of the custom key that a triplet stands for, if it does. One that this computer does not know
 * may belong to another.
 */
export function useCustomKeyFaces(): (triplet: Triplet) => KeyFace | undefined {
  const { t } = useTranslation();
  const productId = useActiveProductId();
  const items = useCustomKeys(isHostEnvironment() ? productId : 0);
  const faces = useMemo(() => {
    const faceOf = ({ name, coverImage }: CustomKeyItem): KeyFace => ({ cover: coverImage ?? null, caption: name });
    return new Map(items?.map((item) => [item.slot, faceOf(item)]));
  }, [items]);
  const unknown = items && { icon: AppWindow, caption: t('keyboardDriver.pressKey.unknownCustomKey') };
  return ([type, slot, high]) =>
    type === CUSTOM_KEY_TYPE_BYTE && high === CUSTOM_KEY_HIGH_BYTE ? faces.get(slot) ?? unknown : undefined;
}
