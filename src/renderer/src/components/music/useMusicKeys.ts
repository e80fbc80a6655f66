import { useEffect, useMemo } from 'react';
import { useResolvedDeviceKeyboardLayout } from '@/components/keyboard/useResolvedKeyboardLayout';
import { useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
import { refreshAreas, useFunctionalAreaStore, useKeyboardStore, useLightStore } from '@/store/device';
import { type MusicKeys, musicKeysOf } from './keyPositions';

/** Where the connected keyboard has its lights. Without a music grid there are none. */
export function useMusicKeys(): MusicKeys {
  const { music: grid } = useResolvedDeviceKeyboardLayout();
  const info = useDeviceInfoStore((state) => state.deviceInfoData);
  const lightMatrix = useLightStore((state) => state.lightRectData);
  const factoryTable = useKeyboardStore((state) => state.defaultKeyRect);
  return useMemo(() => musicKeysOf({ grid: grid ?? [], info, lightMatrix, factoryTable }), [
    grid,
    info,
    lightMatrix,
    factoryTable,
  ]);
}

/** Whether the connected keyboard stays as it is, whatever plays. */
export function useShowsNoMusic(): boolean {
  const id = useActiveDeviceStore((state) => state.connectedDeviceId);
  const isDescribed = useDeviceInfoStore((state) => state.deviceInfoData._productId > 0);
  const { music: grid } = useResolvedDeviceKeyboardLayout();
  return id !== null && isDescribed && !grid;
}

/** Where the lights are, and what they show without music. */
async function readWhatIsMissing(): Promise<void> {
  const { lightRectData, customLightData } = useLightStore.getState();
  const { defaultKeyRect } = useKeyboardStore.getState();
  const { currentFunctionalAreaData } = useFunctionalAreaStore.getState();
  const read = { lightRectData, defaultKeyRect, currentFunctionalAreaData, customLightData };
  const missing = (Object.keys(read) as (keyof typeof read)[]).filter((area) => !read[area].length);
  if (missing.length) await refreshAreas(missing);
}

/** Nobody may have read them yet, or the keyboard's description, which comes with them. */
export function useWhatIsMissing(): void {
  const id = useActiveDeviceStore((state) => state.connectedDeviceId);
  useEffect(() => {
    if (id) readWhatIsMissing().catch((error) => console.error('[Music] 键盘数据读取失败:', error));
  }, [id]);
}
