/*
 * Turns the slot and value pairs of a running mode into what the key caps display. One LiveCaps is
 * made for the life of the component, and the subscription writes straight into it, so a reading
 * causes no render of this hook. In the travel test a value is a depth in millimetres; otherwise
 * it is shown as the plain number.
 */
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getKeyLabel, type LiveCap, LiveCaps } from '@/components/keyboard';
import { useGetKeys } from '@/components/keyboard/useResolvedKeyboardLayout';
import { tripletStartFromSlot } from '@shared/keyboard';
import { TRAVEL_TEST_MAX_MM } from '@shared/protocol';
import type { AxisModes, MeasuringMode } from './axisModes';

/** What is not deeper is not shown, in millimetres. */
const TRAVEL_READOUT_VISIBLE_MIN_MM = 0.001;

/** What a mode's readings show on the caps. They go past React. */
export function useLiveReadings(modes: AxisModes, mode: MeasuringMode | 'idle'): LiveCaps {
  const { t } = useTranslation();
  const [live] = useState(() => new LiveCaps());
  const { keys } = useGetKeys();
  const names = useMemo(() => new Map(keys.map((item) => [item.index, item.code ?? getKeyLabel(item)])), [keys]);

  const depth = (travelMm: number, name?: string): LiveCap => {
    if (travelMm <= TRAVEL_READOUT_VISIBLE_MIN_MM) return {};
    const mm = travelMm.toFixed(3);
    return {
      depth: travelMm / TRAVEL_TEST_MAX_MM,
      value: mm,
      title: t('keyboardDriver.axis.travelTest.depthReadout', { mm }),
      name: `${name}，${t('keyboardDriver.axis.keyStatus.depthTemplate', { mm })}`,
    };
  };
  // Sees the latest names and translation, though the subscription below is not renewed when these
  // change.
  const show = useEffectEvent((slot: number, value: number) => {
    const index = tripletStartFromSlot(slot);
    live.set(String(index), mode === 'travelTest' ? depth(value, names.get(index)) : { value: String(value) });
  });
  useEffect(() => {
    // Wipes what the last mode left on the caps, also on the way to idle.
    live.clear();
    return mode === 'idle' ? undefined : modes.follow((slot, value) => show(slot, value));
  }, [modes, live, mode]);
  return live;
}
