import { useMemo } from 'react';
import {
  applyLayoutIndices,
  type LayoutRow,
  resolveKeyboardLayoutConfig,
  resolveMusicLayout,
} from '@/data/deviceConfig';
import { useDeviceConfig } from '@/hooks/useActiveKeyboard';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardLayoutIndexStore, useKeyboardStore } from '@/store/device';
import { type Legends, legendsOf } from './legend';

/** The board of the connected keyboard, in the variant that its factory table tells, and its music grid. */
export function useResolvedDeviceKeyboardLayout() {
  const layouts = useDeviceConfig()?.layout;
  const factoryTable = useKeyboardStore((state) => state.defaultKeyRect);
  return useMemo(() => ({
    keyboard: resolveKeyboardLayoutConfig(layouts, factoryTable),
    music: resolveMusicLayout(layouts, factoryTable),
  }), [layouts, factoryTable]);
}

/** What the keys of the connected keyboard are called, wherever one is named. */
export function useLegends(): Legends {
  const board = useResolvedDeviceKeyboardLayout().keyboard?.layout;
  return useMemo(() => legendsOf(board), [board]);
}

/** These rows with the place of each key in the keyboard's tables. Keys that stay where they are stay the same. */
export function useResolvedKeyboardLayout(rows?: readonly LayoutRow[] | null): readonly LayoutRow[] {
  const indices = useKeyboardLayoutIndexStore((state) => state.indices);
  return useMemo(() => (rows ?? []).map((row) => applyLayoutIndices(row, indices)), [rows, indices]);
}

/** All keys of the connected keyboard, with their places. */
export function useGetKeys() {
  const productId = useDeviceInfoStore((state) => state.deviceInfoData._productId);
  const rows = useResolvedKeyboardLayout(useResolvedDeviceKeyboardLayout().keyboard?.layout);
  return useMemo(() => ({ keys: productId ? rows.flat() : [], productId }), [rows, productId]);
}
