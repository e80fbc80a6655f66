import { useMemo, useState } from 'react';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyTravelStore } from '@/store/device';
import { applyPreset, buildDefaultKeyTravelTemplate } from '@shared/keyboard';
import { useKeyTravelData } from '../state/KeyTravelData';

/** Shows a preset on the keyboard before it is applied; while none is tried, the one in force. */
export function usePresetPreview(inForce: number) {
  const { typed } = useKeyTravelData();
  const info = useDeviceInfoStore((state) => state.deviceInfoData);
  const keyTravels = useKeyTravelStore((state) => state.keyTravelArea);
  const [tried, tryOut] = useState<number | null>(null);
  const shown = tried ?? inForce;
  const preview = useMemo(() => applyPreset(shown, {
    ...info,
    productId: info._productId,
    keys: typed,
    keyTravels,
    defaultKeyTravels: buildDefaultKeyTravelTemplate(info),
  }), [shown, info, typed, keyTravels]);
  // Of the one in force the keyboard itself tells: since it was applied, keys may have got other functions.
  return { preview: tried === null ? { ...preview, travels: [] } : preview, tryOut };
}
