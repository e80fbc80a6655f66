import { useEffect, useMemo } from 'react';
import { useResolvedDeviceKeyboardLayout } from '@/components/keyboard/useResolvedKeyboardLayout';
import { useActiveDeviceStore, useDeviceInfoStore, usePreviewDeviceStore } from '@/store/activeDevice';
import { refreshAreas, useKeyboardStore, useLightStore } from '@/store/device';
import type { Area } from '@shared/keyboard';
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

async function readWhatIsMissing(): Promise<void> {
  const missing: Area[] = [];
  if (!useLightStore.getState().lightRectData.length) missing.push('lightRectData');
  if (!useKeyboardStore.getState().defaultKeyRect.length) missing.push('defaultKeyRect');
  if (missing.length) await refreshAreas(missing);
}

/** Nobody may have read them yet, or the keyboard's description, which comes with them. */
export function useWhatIsMissing(): void {
  const id = useActiveDeviceStore((state) => state.connectedDeviceId);
  useEffect(() => {
    if (id) readWhatIsMissing().catch((error) => console.error('[Music] 键盘数据读取失败:', error));
  }, [id]);
}

/** The keyboard in use shows the music, unless the preview lights it. */
export function useMusicKeyboard(): string | null {
  const id = useActiveDeviceStore((state) => state.connectedDeviceId);
  const isTaken = usePreviewDeviceStore((state) => id !== null && state.litDeviceIds.has(id));
  return isTaken ? null : id;
}
