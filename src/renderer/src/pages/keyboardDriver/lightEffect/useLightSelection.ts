import { useMemo, useState } from 'react';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardSetting, useLightStore } from '@/store/device';
import { breathingLights, isMultiLight, LightEffect, type LightSelection } from '@shared/keyboard';
import { saveSelection } from './saving';

export const selectedIds = (selection: LightSelection): string[] =>
  Object.keys(selection).filter((id) => selection[id]);

export const selectionOf = (ids: readonly string[]): LightSelection => Object.fromEntries(ids.map((id) => [id, true]));
const nothing = selectionOf([]);

/** While the keyboard breathes, the lights that do it. */
function useBreathingSelection(): LightSelection | null {
  const lights = useLightStore((state) => state.customLightData);
  const info = useDeviceInfoStore((state) => state.deviceInfoData);
  const isCustom = useKeyboardSetting('effect') === LightEffect.CUSTOM;
  const breathes = useKeyboardSetting('breathingMarks');
  const isLocked = useKeyboardSetting('windowsDynamicLighting');
  const canBreathe = isMultiLight(info.deviceType) && info.customLightDataLength > 0 && lights.length > 0;
  const isShown = isCustom && breathes && !isLocked && canBreathe;
  return useMemo(() => (isShown ? selectionOf(breathingLights(lights, info).map(String)) : null), [
    isShown,
    lights,
    info,
  ]);
}

/**
 * The selected keys, or lights where a key has several. In breathing mode those that breathe are selected, whatever was
 * chosen before, but never while the user is changing it.
 */
export function useLightSelection() {
  const [chosen, setCustomSelectedKey] = useState(nothing);
  const [changes, setChanges] = useState(0);
  const breathing = useBreathingSelection();
  const followed = changes === 0 ? breathing : null;
  if (followed && chosen !== nothing) setCustomSelectedKey(nothing);
  const actions = useMemo(() => {
    /** What the keyboard holds counts again when this has ended. */
    const keepDuring = (change: Promise<unknown>) => {
      setChanges((count) => count + 1);
      void change.finally(() => setChanges((count) => count - 1));
    };
    return {
      setCustomSelectedKey,
      keepDuring,
      commit: (selection: LightSelection) => keepDuring(saveSelection(selection)),
    };
  }, []);
  return { customSelectedKey: followed ?? chosen, ...actions };
}

export type LightSelecting = ReturnType<typeof useLightSelection>;
