import { useMemo, useState } from 'react';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardSetting, useLightStore } from '@/store/device';
import { breathingLights, isMultiLight, LightEffect, type LightSelection } from '@shared/keyboard';
import { saveSelection } from './saving';

export const selectedIds = (selection: LightSelection): string[] =>
  Object.keys(selection).filter((id) => selection[id]);

/** What was selected before and is not any more stays known as such. */
export const selectionOf = (ids: readonly string[], before: LightSelection = {}): LightSelection =>
  Object.fromEntries([...Object.keys(before).map((id) => [id, false]), ...ids.map((id) => [id, true])]);

/** While the keyboard breathes, the lights that do it; otherwise nothing. A new record after each reading. */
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
 * The selected keys, or lights where a key has several. In breathing mode it follows what the keyboard holds, but never
 * while the user is changing it.
 */
export function useLightSelection() {
  const [customSelectedKey, setCustomSelectedKey] = useState<LightSelection>({});
  const [changes, setChanges] = useState(0);
  const [followed, setFollowed] = useState<LightSelection | null>(null);
  const breathing = useBreathingSelection();
  if (changes === 0 && breathing !== followed) {
    setFollowed(breathing);
    if (breathing) setCustomSelectedKey(breathing);
  }
  const actions = useMemo(() => {
    /** What the keyboard holds counts again when this has ended. */
    const keepDuring = (change: Promise<unknown>) => {
      setChanges((count) => count + 1);
      void change.finally(() => {
        setChanges((count) => count - 1);
        setFollowed(null);
      });
    };
    return {
      setCustomSelectedKey,
      keepDuring,
      commit: (selection: LightSelection) => keepDuring(saveSelection(selection)),
    };
  }, []);
  return { customSelectedKey, ...actions };
}

export type LightSelecting = ReturnType<typeof useLightSelection>;
