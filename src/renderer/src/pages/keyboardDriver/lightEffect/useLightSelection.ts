import { useMemo, useState } from 'react';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardSetting, useLightStore, useOnBoardStore } from '@/store/device';
import { isOnboardSupported, useProfileStore } from '@/store/profiles';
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

/** The keyboard's own or the local one, as it has them; null until those are read. */
function useProfileInUse() {
  const isOwn = useDeviceInfoStore((state) => isOnboardSupported(state.deviceInfoData._productId));
  const own = useOnBoardStore((state) => state.onboardIndex);
  const local = useProfileStore((state) => state.activeProfileId);
  return isOwn ? own : local;
}

/**
 * The selected keys, or lights where a key has several: they are for one colour in one profile. In breathing mode those
 * that breathe are selected, whatever was chosen before, but never while the user is changing it.
 */
export function useLightSelection() {
  const [chosen, setCustomSelectedKey] = useState(nothing);
  const [finished, finish] = useState(nothing);
  const [changes, setChanges] = useState(0);
  const breathing = useBreathingSelection();
  const followed = changes === 0 ? breathing : null;
  if (followed && chosen !== nothing) setCustomSelectedKey(nothing);
  const profile = useProfileInUse();
  const [last, setLast] = useState(profile);
  if (profile !== null && profile !== last) {
    setLast(profile);
    if (last !== null) setCustomSelectedKey(nothing);
  }
  const actions = useMemo(() => {
    /** What the keyboard holds counts again when this has ended. */
    const keepDuring = (change: Promise<unknown>) => {
      setChanges((count) => count + 1);
      void change.finally(() => setChanges((count) => count - 1));
    };
    return {
      setCustomSelectedKey,
      /** It has its colour now. */
      finish,
      keepDuring,
      commit: (selection: LightSelection) => keepDuring(saveSelection(selection)),
    };
  }, []);
  const customSelectedKey = followed ?? chosen;
  /** What a press on the board adds to: after a colour it begins anew, but another colour is for the same keys. */
  const begun = !breathing && chosen === finished ? nothing : customSelectedKey;
  return { customSelectedKey, begun, ...actions };
}

export type LightSelecting = ReturnType<typeof useLightSelection>;
