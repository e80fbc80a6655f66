import { useMemo, useState } from 'react';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardSetting, useLightStore, useOnBoardStore } from '@/store/device';
import { isOnboardSupported, useProfileStore } from '@/store/profiles';
import { breathingLights, isMultiLight, LightEffect, type LightSelection } from '@shared/keyboard';
import { type LightChoice, selectionOf, unpressed } from './lightSelection';
import { saveSelection } from './saving';

/** While the keyboard breathes, the lights that do it. */
function useBreathingLights(): LightSelection | null {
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
 * The selected keys, or lights where a key has several, and which lights breathe. What was selected counts in one profile;
 * what was selected while the keyboard breathed ends with that.
 */
export function useLightSelection() {
  const [pressed, setPressed] = useState<LightChoice | null>(null);
  /** What breathes by the user's choice, until the keyboard has been told. */
  const [chosen, letBreathe] = useState<LightSelection | null>(null);
  const [changes, setChanges] = useState(0);
  const held = useBreathingLights();
  const profile = useProfileInUse();
  const [last, setLast] = useState(profile);
  if (profile !== null && profile !== last) {
    setLast(profile);
    if (last !== null) setPressed(null);
  }
  const actions = useMemo(() => {
    /** What the keyboard holds counts again when this has ended. */
    const keepDuring = (change: Promise<unknown>) => {
      setChanges((count) => count + 1);
      void change.finally(() => setChanges((count) => count - 1));
    };
    const choose = (next: LightChoice) => {
      setPressed(next);
      letBreathe(next.breathing);
    };
    return {
      choose,
      deselect: () => setPressed(null),
      /** The next press begins anew. */
      finish: () => setPressed((now) => (now && !now.isFinished ? { ...now, isFinished: true } : now)),
      letBreathe,
      keepDuring,
      /** In breathing mode the keyboard is told. */
      commit: (next: LightChoice) => {
        choose(next);
        if (next.breathing) keepDuring(saveSelection(next.breathing));
      },
    };
  }, []);
  const breathing = changes === 0 ? held : chosen;
  const isOver = pressed?.breathing && !breathing;
  const now: LightChoice = pressed && !isOver ? { ...pressed, breathing } : unpressed(breathing);
  return { ...actions, now };
}

export type LightSelecting = ReturnType<typeof useLightSelection>;
