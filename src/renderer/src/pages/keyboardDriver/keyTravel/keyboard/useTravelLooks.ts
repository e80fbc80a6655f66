/*
 * Turns a travel area into what each cap shows, says and explains in its tip. The area is decoded
 * into one travel per slot, `lookOf` words each of them in millimetres, and the function returned
 * by the hook picks the look for a cap by its index. Name and face come from the key itself, so
 * they are there even when the slot has no travel.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { type PlacedKey, type CapLook, getKeyLabel, type SensitivityTier } from '@/components/keyboard';
import { useKeyButtonText } from '@/components/keyboard/keyLabels';
import type { TextKey } from '@/locales';
import type { LayoutKey } from '@/data/deviceConfig';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardStore } from '@/store/device';
import { type Bytes, decimalsOf, type KeyTravel, slotFromTripletStart, travelsOf } from '@shared/keyboard';

/**
 * Only a missing code falls back to the label; an empty one is kept.
 */
const nameOf = (item: LayoutKey) => item.code ?? getKeyLabel(item);

/** How sensitive a key is, by how far it moves before it acts. In millimetres. */
const tierOf = (rapidPress: number): SensitivityTier =>
  rapidPress < 0.02 ? 'alarm' : rapidPress < 0.5 ? 'middle' : 'calm';

type Translate = (key: TextKey, values?: Record<string, string>) => string;
/**
 * `spoken` is no part of a cap's look: the hook takes it out again and appends it to the
 * accessible name.
 */
type TravelLook = Pick<CapLook, 'tip' | 'value' | 'rapidTrigger' | 'quick'> & { spoken: string };

function lookOf(travel: KeyTravel, keyStep: number, hasQuick: boolean, t: Translate): TravelLook {
  // Where `decimalsOf` gives 0, one decimal is still shown: 2 steps of 1 mm read 2.0.
  const decimals = decimalsOf(keyStep) || 1;
  const [value, press, release] = [travel.press, travel.rapidPress, travel.rapidRelease]
    .map((steps) => (steps * keyStep).toFixed(decimals));
  // Rounded first, so that the tier agrees with the number on the cap. With steps of 0.01 and two
  // decimals, 1 step is 0.01 and alarm, 2 steps are 0.02 and middle, 50 steps are 0.50 and calm.
  const tier = tierOf(Number((travel.rapidPress * keyStep).toFixed(decimals)));
  const status = t('keyboardDriver.keyTravel.keyStatus.travelPrefix') + value;
  const tip = t('keyboardDriver.keyTravel.keyStatus.tooltipTravel', { value });
  // Its values are kept while it is off, and would pass for what the key does.
  if (!travel.isRapidTrigger) return { value, spoken: status, tip };
  // `hasQuick` decides only about the values on the cap; the spoken text and the tip name press
  // and release either way.
  return {
    value,
    rapidTrigger: tier,
    quick: hasQuick
      ? {
        press,
        release,
        tier,
        pressTitle: t('keyboardDriver.keyTravel.keyStatus.quickPressTitle', { value: press }),
        releaseTitle: t('keyboardDriver.keyTravel.keyStatus.quickReleaseTitle', { value: release }),
      }
      : undefined,
    spoken: [
      status,
      t('keyboardDriver.keyTravel.keyStatus.quickPressPrefix'),
      press,
      t('keyboardDriver.keyTravel.keyStatus.quickReleasePrefix'),
      release,
      t('keyboardDriver.keyTravel.keyStatus.rtEnabled'),
    ].join(''),
    tip: [
      tip,
      t('keyboardDriver.keyTravel.keyStatus.tooltipRapidTrigger', { press, release }),
      t('keyboardDriver.keyTravel.keyStatus.tooltipRtEnabled'),
    ].join('\n'),
  };
}

/** What the caps show of a travel area; `hasQuick` adds press and release of those with rapid trigger. */
export function useTravelLooks(area: Bytes, hasQuick: boolean) {
  const { t } = useTranslation();
  const table = useKeyboardStore((state) => state.currentKeyRect);
  const faceOf = useKeyButtonText({ table });
  const { keyTravelStep, keyStepMarker } = useDeviceInfoStore((state) => state.deviceInfoData);
  // All looks are built once per change of the inputs, and drawing a cap is then a mere lookup.
  return useMemo(() => {
    const looks = travelsOf(area, keyTravelStep).map((travel) => lookOf(travel, keyStepMarker, hasQuick, t));
    return ({ item }: PlacedKey): CapLook => {
      const name = nameOf(item);
      if (item.index === undefined) return { name, passive: true, face: faceOf(item) };
      // A slot past the end of the travels gives an empty look; the default keeps "undefined" out
      // of the name.
      const { spoken = '', ...look } = looks[slotFromTripletStart(item.index)] ?? {};
      return { ...look, name: name + spoken, face: faceOf(item) };
    };
  }, [t, faceOf, area, keyTravelStep, keyStepMarker, hasQuick]);
}
