/*
 * Works out what the travel sliders may be set to on the connected keyboard. Device info, the
 * catalogue's performance modes and the mode in force give a step for normal travel and one for
 * rapid trigger; bounds and tick marks follow from these and are merged into one range per slider.
 * The result is memoised and is computed again when one of those three inputs changes.
 */
import { useMemo } from 'react';
import { getIs8kKeyboard } from '@/data/deviceConfig';
import { useDeviceConfig } from '@/hooks/useActiveKeyboard';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardSetting } from '@/store/device';
import { decimalsOf, hasTopDeadZone, performanceModes, travelLimits } from '@shared/keyboard';
import { computeAllTicks, type Scale } from '../panel/ticks';

/** What a travel slider can be set to, in millimetres. */
export interface SliderRange extends Scale {
  min: number;
  max: number;
  step: number;
  decimals: number;
  /** Typed values move to the nearest step. */
  isGrid: boolean;
}

export type SliderVariant = 'standard' | 'fast' | 'baseDeadZone' | 'topDeadZone';

/** What the connected keyboard can be set to. */
export function useTravelLimits() {
  const info = useDeviceInfoStore((state) => state.deviceInfoData);
  const catalogued = useDeviceConfig()?.behavior.performanceModeList;
  const performanceMode = useKeyboardSetting('performanceMode');

  return useMemo(() => {
    const { keyStepMarker: keyStep } = info;
    const is8kKeyboard = getIs8kKeyboard({ productId: info._productId });
    const modes = performanceModes(catalogued ?? [], keyStep);
    // Only an 8K keyboard takes its rapid trigger step from the performance mode; on others, or
    // when no mode matches, fastKeyStep falls back to keyStep.
    const precision = is8kKeyboard ? modes.find(({ value }) => value === performanceMode)?.step : undefined;
    const fastKeyStep = precision ?? keyStep;
    const bounds = travelLimits(info, fastKeyStep);
    const inputValueFixed = decimalsOf(keyStep);
    const rtInputValueFixed = decimalsOf(fastKeyStep);
    const ticks = computeAllTicks({
      ...bounds,
      inputValueFixed,
      rtInputValueFixed,
      keyStepMarker: keyStep,
      fastKeyStep,
    });

    const common = { step: keyStep, decimals: inputValueFixed, isGrid: is8kKeyboard };
    // Both dead zones run from 0 to the same maximum and differ in their ticks alone.
    const deadZone = { ...common, min: 0, max: bounds.baseDeadZoneMax };
    // Later spreads win: min and max stand after the ticks, and fast replaces the common step and
    // decimals with its own.
    const ranges: Record<SliderVariant, SliderRange> = {
      standard: { ...common, ...ticks.standard, min: bounds.prMin, max: bounds.prMax },
      fast: {
        ...common,
        ...ticks.fast,
        min: bounds.fastPrMin,
        max: bounds.fastPrMax,
        step: fastKeyStep,
        decimals: rtInputValueFixed,
      },
      baseDeadZone: { ...deadZone, ...ticks.baseDeadZone },
      topDeadZone: { ...deadZone, ...ticks.topDeadZone },
    };
    // ranges.topDeadZone is filled in even where hasTopDeadZone is false, so the flag has to be
    // asked before that slider is offered.
    return {
      keyStep,
      is8kKeyboard,
      modes,
      performanceMode,
      ranges,
      inputValueFixed,
      productId: info._productId,
      hasTopDeadZone: hasTopDeadZone(info.keyTravelStep),
    };
  }, [info, catalogued, performanceMode]);
}
