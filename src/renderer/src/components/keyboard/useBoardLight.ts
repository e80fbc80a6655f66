import { useMemo } from 'react';
import type { LayoutRow, LightEffectEntry } from '@/data/deviceConfig';
import { useDeviceConfig } from '@/hooks/useActiveKeyboard';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardSetting, useLightStore } from '@/store/device';
import { customColour, isMultiLight, LightEffect } from '@shared/keyboard';
import { type LightColours } from './lightPicture';
import { softSpectrum } from './softSpectrum';

const dark: LightColours = [];

const lit = (colour: string | undefined) => (colour === '#000000' ? null : colour);

function effectColours(rows: readonly LayoutRow[], { effect }: LightEffectEntry, own: string | null): LightColours {
  return effect.includes('light_RGB') && own !== null ? rows.flat().map(() => lit(own)) : softSpectrum(rows);
}

/** The light of the connected keyboard as its board shows it beside other work: still, from its settings. */
export function useBoardLight(rows: readonly LayoutRow[]): LightColours {
  const effects = useDeviceConfig()?.lighting.effects.backLightEffect;
  const value = useKeyboardSetting('effect');
  const isLit = useKeyboardSetting('brightness') > 0;
  const colour = useKeyboardSetting('colour');
  const own = useKeyboardSetting('isRainbow') ? null : colour;
  const painted = useLightStore((state) => state.customLightData);
  const info = useDeviceInfoStore((state) => state.deviceInfoData);
  return useMemo(() => {
    const effect = effects?.find((entry) => entry.value === value);
    if (!effect?.effect.length || !isLit) return dark;
    if (value !== LightEffect.CUSTOM) return effectColours(rows, effect, own);
    // Where keys have several lights, none of them is the key's own.
    if (isMultiLight(info.deviceType)) return dark;
    return rows.flat().map(({ index }) => lit(customColour(painted, info, index)));
  }, [rows, effects, value, isLit, own, painted, info]);
}
