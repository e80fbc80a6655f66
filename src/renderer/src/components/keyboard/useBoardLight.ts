import { useMemo } from 'react';
import type { LayoutRow, LightEffectEntry } from '@/data/deviceConfig';
import { useDeviceConfig } from '@/hooks/useActiveKeyboard';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useFunctionalAreaStore, useLightStore } from '@/store/device';
import { type LightColours } from './lightPicture';
import { softSpectrum } from './softSpectrum';

type Bytes = readonly number[];

/** The effect whose colours the user paints key by key. */
const CUSTOM_EFFECT = 17;
const EFFECT = 1;
const BRIGHTNESS = 2;
const IS_RAINBOW = 5;
const COLOUR = 6;

const dark: LightColours = [];

const colourAt = (bytes: Bytes, at = -1): string | null => {
  const colour = bytes.slice(at, at + 3);
  return at >= 0 && colour.some(Boolean) ? `rgb(${colour.join(' ')})` : null;
};

/** A keyboard with several lights a key keeps its colours elsewhere: they are not drawn here. */
const hasSeveralLights = (deviceType: number) => deviceType === 4 || deviceType === 5;

function effectColours(rows: readonly LayoutRow[], effect: LightEffectEntry, area: Bytes): LightColours {
  if (!effect.effect.includes('light_RGB') || area[IS_RAINBOW]) return softSpectrum(rows);
  return rows.flat().map(() => colourAt(area, COLOUR));
}

/** The light of the connected keyboard as its board shows it beside other work: still, from its settings. */
export function useBoardLight(rows: readonly LayoutRow[]): LightColours {
  const effects = useDeviceConfig()?.lighting?.effects.backLightEffect;
  const area = useFunctionalAreaStore((state) => state.currentFunctionalAreaData);
  const painted = useLightStore((state) => state.customLightData);
  const deviceType = useDeviceInfoStore((state) => state.deviceInfoData.deviceType);
  return useMemo(() => {
    const effect = effects?.find(({ value }) => value === area[EFFECT]);
    if (!effect?.effect.length || !area[BRIGHTNESS]) return dark;
    if (effect.value !== CUSTOM_EFFECT) return effectColours(rows, effect, area);
    return hasSeveralLights(deviceType) ? dark : rows.flat().map(({ index }) => colourAt(painted, index));
  }, [rows, effects, area, painted, deviceType]);
}
