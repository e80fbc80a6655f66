import { useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import { useStore } from 'zustand';
import { useOpening } from '@/hooks/useOpening';
import { isHostEnvironment } from '@/lib/environment';
import { appToast } from '@/locales/appToast';
import { stopLightUsers } from '@/store/device';
import { type AxisModes, createAxisModes, type MeasuringMode } from './axisModes';
import { buildAxisLightConflictLabels } from './lightConflict';
import { useLiveReadings } from './useLiveReadings';

const instructions = { calibration: 'axis.calibrationInstruction', travelTest: 'axis.travelTestInProgress' } as const;

/** What to do stands above the page as long as a mode runs. */
function useInstruction(mode: MeasuringMode | 'idle') {
  const { i18n } = useTranslation();
  useEffect(() => (mode === 'idle' ? undefined : appToast.lasting(instructions[mode])), [mode, i18n.language]);
}

/** Keys that are tried out may type: in the order of the board they would walk through the window and press what they find. */
function useFreeHands(mode: MeasuringMode | 'idle') {
  useEffect(() => {
    const focused = document.activeElement;
    // Who began by the keyboard needs it to get out.
    if (mode === 'idle' || focused?.matches(':focus-visible')) return undefined;
    if (focused instanceof HTMLElement) focused.blur();
    const ignore = (event: KeyboardEvent) => {
      // A dialog can be answered, but not by a key that was already down when it came.
      const isAnswer = !event.repeat && event.target instanceof Element
        && event.target.closest('[role=dialog], [role=alertdialog]');
      if (isAnswer || event.ctrlKey || event.altKey || event.metaKey) return;
      event.preventDefault();
      event.stopPropagation();
    };
    window.addEventListener('keydown', ignore, true);
    return () => window.removeEventListener('keydown', ignore, true);
  }, [mode]);
}

/** Whatever takes the page away ends its mode. A window closes behind that: its host asks again. */
function useEnd(modes: AxisModes) {
  useEffect(() => {
    const unload = (event: BeforeUnloadEvent) => {
      if (!modes.isBusy()) return;
      void modes.leave();
      if (isHostEnvironment()) event.preventDefault();
    };
    window.addEventListener('beforeunload', unload);
    return () => {
      window.removeEventListener('beforeunload', unload);
      void modes.leave();
    };
  }, [modes]);
}

/** An address with "isExpired" asks for a calibration, once. */
function useRequestByAddress(calibrate: () => void) {
  const [query, setQuery] = useSearchParams();
  const isAsked = Boolean(query.get('isExpired'));
  const answer = useEffectEvent(() => {
    setQuery((now) => {
      now.delete('isExpired');
      return now;
    }, { replace: true });
    calibrate();
  });
  useEffect(() => {
    if (isAsked) answer();
  }, [isAsked]);
}

interface Conflict {
  wanted: MeasuringMode;
  labels: readonly string[];
}

/** The measuring mode of the page. Whoever else plays light on the keyboard gives way first, if the user wants it. */
export function useMeasuring() {
  const { t } = useTranslation();
  const [modes] = useState(createAxisModes);
  const state = useStore(modes.store);
  const conflict = useOpening<Conflict>();
  const live = useLiveReadings(modes, state.mode);
  useInstruction(state.mode);
  useFreeHands(state.mode);
  useEnd(modes);

  const start = (wanted: MeasuringMode) => {
    const labels = buildAxisLightConflictLabels(t('keyboardDriver.axis.conflict.labels', { returnObjects: true }));
    if (labels.length) conflict.show({ wanted, labels });
    else void modes.start(wanted);
  };
  const enterCalibration = () => start('calibration');
  useRequestByAddress(enterCalibration);

  return {
    ...state,
    live,
    enterCalibration,
    isSelectionLocked: state.mode !== 'idle',
    exitCalibration: () => void modes.stop('calibration'),
    setTravelTestEnabled: (isOn: boolean) => (isOn ? start('travelTest') : void modes.stop('travelTest')),
    goOn: modes.goOn,
    conflict: {
      ...conflict,
      accept: () => void modes.start(conflict.about!.wanted, stopLightUsers),
    },
  };
}
