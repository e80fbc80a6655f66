/*
 * Draws the same mode, parameter and colour controls for the logo light and for the side light.
 * One component does the work, and a Zone record tells it which catalogue list and which keyboard
 * settings to use. The chosen effect is looked up in that list, and its parameters decide which
 * controls can be used.
 */
import { useTranslation } from 'react-i18next';
import { useChoice } from '@/components/ui';
import type { DeviceConfigEntry, LightEffectEntry, LightParameter } from '@/data/deviceConfig';
import { useDeviceConfig } from '@/hooks/useActiveKeyboard';
import { useHasKeyboardSetting, useKeyboardSetting } from '@/store/device';
import { useLightPage } from './lightPage';
import { EffectParamsPanel, type LightSettings } from './panels/EffectParamsPanel';
import { LightColour, whyNoColour } from './panels/LightColour';
import { ModeSelector } from './panels/ModeSelector';
import { saveSetting } from './saving';

/**
 * The names must belong to the same light: effects picks the catalogue list, the others are
 * setting keys that are read and saved.
 */
interface Zone extends LightSettings {
  effects: Exclude<keyof DeviceConfigEntry['lighting']['effects'], 'backLightEffect'>;
  effect: 'logoEffect' | 'sideEffect';
  colour: 'logoColour' | 'sideColour';
}

const logo: Zone = {
  effects: 'logoLightEffect',
  effect: 'logoEffect',
  colour: 'logoColour',
  level: 'logoBrightness',
  speed: 'logoSpeed',
  isRainbow: 'logoIsRainbow',
};
const side: Zone = {
  effects: 'sideLightEffect',
  effect: 'sideEffect',
  colour: 'sideColour',
  level: 'sideBrightness',
  speed: 'sideSpeed',
  isRainbow: 'sideIsRainbow',
};

/**
 * Kept outside the component so that the fallback is the same array on each render.
 */
const noEffects: readonly LightEffectEntry[] = [];
/**
 * Parameters the panel lists, disabled, while the light is off, so that it does not stand empty.
 */
const whenOff: readonly LightParameter[] = ['light_level', 'light_speed'];

/** One of the keyboard's lights beside the keys. An effect without parameters, or that nobody knows, is off. */
function ZoneLightEffect({ zone }: { zone: Zone }) {
  const { t } = useTranslation();
  const { waiting } = useLightPage();
  const effects = useDeviceConfig()?.lighting.effects[zone.effects] ?? noEffects;
  // The lookup below uses the shown value, so the parameters and the colour control follow the
  // mode selector.
  const { shown: value, choose } = useChoice(
    useKeyboardSetting(zone.effect),
    (effect) => waiting.zoneEffect.run(() => saveSetting(zone.effect, effect)),
  );
  // A value missing from the list gives an empty array, just as an effect without parameters does.
  // Both therefore count as off, and without light_RGB the colour is disabled too.
  const parameters = effects.find((entry) => entry.value === value)?.effect ?? [];
  const isOff = parameters.length === 0;
  const hasColour = parameters.includes('light_RGB');
  const isRainbow = useKeyboardSetting(zone.isRainbow);
  const colour = useKeyboardSetting(zone.colour);
  const isRead = useHasKeyboardSetting(zone.colour);
  return (
    <>
      <ModeSelector effects={effects} value={value} waiting={value} onModeClick={choose} arriving />
      <EffectParamsPanel settings={zone} disabled={isOff} currentModeEffect={isOff ? whenOff : parameters} />
      <LightColour
        lights={[zone.colour]}
        stored={isRead ? colour : undefined}
        disabled={isRainbow || !hasColour}
        why={whyNoColour(t, hasColour, isRainbow)}
        save={(next) => saveSetting(zone.colour, next)}
      />
    </>
  );
}

/**
 * Each export fixes its zone, so the setting keys passed to the hooks stay the same for the life
 * of the component.
 */
export const LogoLightEffect = () => <ZoneLightEffect zone={logo} />;
export const SideLightEffect = () => <ZoneLightEffect zone={side} />;
