import { useChoice } from '@/components/ui';
import type { LightEffectEntry, LightParameter } from '@/data/deviceConfig';
import { useDeviceConfig } from '@/hooks/useActiveKeyboard';
import { useQuestion } from '@/hooks/useQuestion';
import {
  changeSettings,
  lightUsers,
  stopLightUsers,
  useHasKeyboardSetting,
  useKeyboardSetting,
  useLightStore,
} from '@/store/device';
import { LightEffect } from '@shared/keyboard';
import { useLightPage } from './lightPage';
import { save } from './saving';

/** Who else plays light on this keyboard. */
type Conflict = 'materialPreview' | 'musicReactive';

/** Until the keyboard has told its effect. */
const NO_EFFECT = -1;
const noEffects: readonly LightEffectEntry[] = [];
const noParameters: readonly LightParameter[] = [];
/** Off has none of its own: these are shown, and cannot be changed. */
const whenOff: readonly LightParameter[] = ['light_level', 'light_speed'];

function findConflict(): Conflict | null {
  const users = lightUsers();
  if (users.preview) return 'materialPreview';
  return users.music ? 'musicReactive' : null;
}

/** The custom effect shows colours that nobody may have read since they were changed. */
async function changeEffect(effect: number) {
  await changeSettings({ effect });
  if (effect === LightEffect.CUSTOM) await useLightStore.getState().getCustomLightData();
}

/** The back light effect of the connected keyboard, and the change to another one. */
export function useBackLightEffect(deselect: () => void) {
  const { waiting } = useLightPage();
  const effects = useDeviceConfig()?.lighting.effects.backLightEffect ?? noEffects;
  const isRead = useHasKeyboardSetting('effect');
  const effectByte = useKeyboardSetting('effect');
  const storedValue = isRead ? effectByte : NO_EFFECT;
  const breathes = useKeyboardSetting('breathingMarks');
  const { shown: selectedValue, choose } = useChoice(
    storedValue,
    (effect) => waiting.backEffect.run(() => save(changeEffect(effect))),
  );

  const applyModeSwitch = (value: number) => {
    // Also a film that is only on its way to the keyboard, which nobody was asked about.
    void stopLightUsers();
    // What breathes stays selected, also while the keyboard is still being told.
    if (value !== LightEffect.CUSTOM || !breathes) deselect();
    choose(value);
  };
  const question = useQuestion<{ value: number; conflict: Conflict }>(({ value }) => applyModeSwitch(value));
  const handleCurrentModeClick = (value: number) => {
    const conflict = findConflict();
    if (conflict) question.ask({ value, conflict });
    else applyModeSwitch(value);
  };

  const currentModeEffect = effects.find(({ value }) => value === selectedValue)?.effect ?? noParameters;
  const isLightOff = selectedValue === LightEffect.OFF;
  return {
    effects,
    storedValue,
    selectedValue,
    currentModeEffect,
    isLightOff,
    isCustom: selectedValue === LightEffect.CUSTOM,
    /** The place of the parameters stays free until they are known. */
    hasParams: currentModeEffect.length > 0 || isLightOff || !isRead,
    displayModeEffect: isLightOff ? whenOff : currentModeEffect,
    handleCurrentModeClick,
    question,
  };
}

export type BackLight = ReturnType<typeof useBackLightEffect>;
