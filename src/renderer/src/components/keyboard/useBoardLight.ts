import { useMemo } from 'react';
import type { LayoutRow, LightEffectEntry } from '@/data/deviceConfig';
import { useDeviceConfig } from '@/hooks/useActiveKeyboard';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardSetting, useLightStore } from '@/store/device';
import { customColour, hexToRGB, isMultiLight, LightEffect, rgbToHex } from '@shared/keyboard';
import { computePositions, NO_POSITIONS, type LedPositions } from './lightCells';
import { type LightColours } from './lightPicture';
import { softSpectrum } from './softSpectrum';
import { useResolvedDeviceKeyboardLayout } from './useResolvedKeyboardLayout';

/** Colours that somebody has just chosen, by the number of the light. The keyboard does not hold them yet. */
export type ChosenColours = ReadonlyMap<string, { value: string }>;
/** Stands among them for the one colour of an effect. */
export const EFFECT_COLOUR = 'effect';

const dark: LightColours = [];
const nothingChosen: ChosenColours = new Map();

const lit = (colour: string | undefined) => (colour === '#000000' ? null : colour);

function effectColours(rows: readonly LayoutRow[], { effect }: LightEffectEntry, own: string | null): LightColours {
  return effect.includes('light_RGB') && own !== null ? rows.flat().map(() => lit(own)) : softSpectrum(rows);
}

function mixed(colours: readonly string[]): string | undefined {
  if (colours.length < 2) return colours[0];
  const parts = colours.map(hexToRGB);
  const mean = (channel: 'r' | 'g' | 'b') =>
    Math.round(parts.reduce((sum, part) => sum + part[channel], 0) / parts.length);
  return rgbToHex(mean('r'), mean('g'), mean('b'));
}

/** The lights under each key of a keyboard whose lights are painted one by one; of any other keyboard none. */
export function useLedPositions(rows: readonly LayoutRow[]): LedPositions {
  const { music } = useResolvedDeviceKeyboardLayout();
  const isMulti = useDeviceInfoStore((state) => isMultiLight(state.deviceInfoData.deviceType));
  return useMemo(() => (isMulti && music ? computePositions(music, rows) : NO_POSITIONS), [isMulti, music, rows]);
}

/** The colour that each light has in the custom effect, by its number. Nothing where there is none. */
export function useLightColour(chosen = nothingChosen) {
  const painted = useLightStore((state) => state.customLightData);
  const info = useDeviceInfoStore((state) => state.deviceInfoData);
  return useMemo(() => (light: number | undefined) => (light === undefined || light < 0
    ? undefined
    : chosen.get(String(light))?.value ?? customColour(painted, info, light)), [chosen, painted, info]);
}

/** The light of the connected keyboard as its board shows it: still, from its settings. */
export function useBoardLight(rows: readonly LayoutRow[], chosen = nothingChosen): LightColours {
  const effects = useDeviceConfig()?.lighting.effects.backLightEffect;
  const value = useKeyboardSetting('effect');
  const isLit = useKeyboardSetting('brightness') > 0;
  const colour = useKeyboardSetting('colour');
  const own = useKeyboardSetting('isRainbow') ? null : chosen.get(EFFECT_COLOUR)?.value ?? colour;
  const isMulti = useDeviceInfoStore((state) => isMultiLight(state.deviceInfoData.deviceType));
  const positions = useLedPositions(rows);
  const colourOf = useLightColour(chosen);
  return useMemo(() => {
    const effect = effects?.find((entry) => entry.value === value);
    if (!effect?.effect.length || !isLit) return dark;
    if (value !== LightEffect.CUSTOM) return effectColours(rows, effect, own);
    return rows.flat().map(({ index, code }) => {
      const lights = isMulti ? (positions.get(code ?? '') ?? []).map((cell) => cell.index) : [index];
      return lit(mixed(lights.flatMap((light) => colourOf(light) ?? [])));
    });
  }, [rows, effects, value, isLit, own, isMulti, positions, colourOf]);
}
