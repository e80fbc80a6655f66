/*
 * Shows two layout switches, Mac mode and the WASD swap, which are applied together because they
 * move the same keys. The held state comes from the stores, and a press that is still under way is
 * laid over it. Each press sends its own new value along with whatever is pending for the other
 * switch.
 */
import { useTranslation } from 'react-i18next';
import { SettingCard } from '@/components/sections';
import { Setting, Switch, useChoices } from '@/components/ui';
import { useFactoryTables } from '@/hooks/useFactoryTables';
import { useFunctionalAreaStore, useKeyboardStore } from '@/store/device';
import { tell } from '@/store/edits';
import { applyKeyboardLayoutFeatures } from '@/store/keymap';
import { isMacLayoutInUse, type LayoutFeatures, readSetting } from '@shared/keyboard';
import { notSaved } from './save';

const texts = 'keyboardDriver.performance.layout';
/** By it Mac Mode differs from Win and Alt that were exchanged by hand. */
const factoryFnLayer = ['defaultFnKeyRect'] as const;

function useHeldFeatures(): LayoutFeatures {
  useFactoryTables(factoryFnLayer);
  const settings = useFunctionalAreaStore((state) => state.currentFunctionalAreaData);
  // Worked out from the settings and the keyboard's state together, whereas `wasd` is read
  // straight from one setting.
  const mac = useKeyboardStore((state) => isMacLayoutInUse(settings, state));
  return { mac, wasd: readSetting(settings, 'wasdSwap') };
}

/** A press takes along the one that is still on its way, since both move the same keys. */
export function KeyboardLayoutCard() {
  const { t } = useTranslation();
  const held = useHeldFeatures();
  const { chosen, choose, markOf } = useChoices<keyof LayoutFeatures, boolean>();
  // A feature without a pending press is `undefined` here. If Mac mode was just switched on and
  // WASD follows, the second call gets `{ mac: true, wasd: true }`.
  const pressed = { mac: chosen.get('mac')?.value, wasd: chosen.get('wasd')?.value };
  // `??` lets a pending `false` win over a held `true`; with `||` a switch being turned off would
  // jump back on.
  const row = (feature: keyof LayoutFeatures, id: string, name: 'macMode' | 'wasdSwap') => (
    <Setting id={id} label={t(`${texts}.${name}.title`)} help={t(`${texts}.${name}.description`)}>
      <Switch
        checked={pressed[feature] ?? held[feature]}
        {...markOf(feature)}
        onCheckedChange={(on) =>
          choose([feature], on, () => tell(applyKeyboardLayoutFeatures({ ...pressed, [feature]: on }), notSaved))}
      />
    </Setting>
  );
  return (
    <SettingCard titleId="performance-keyboard-layout-title" title={t(`${texts}.title`)}>
      {row('mac', 'performance-mac-mode', 'macMode')}
      {row('wasd', 'performance-wasd-swap', 'wasdSwap')}
    </SettingCard>
  );
}
