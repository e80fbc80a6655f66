import { useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import { useStore } from 'zustand';
import { usesMouse } from '@/components/shell';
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

const halt = (event: Event) => {
  event.preventDefault();
  event.stopPropagation();
};

/** Whoever answers the question by keyboard needs no other. */
const ANSWERS = ['Tab', 'Shift', 'Enter', ' ', 'Escape'];

const dialogAround = ({ target }: Event) =>
  target instanceof Element ? target.closest('[role=dialog], [role=alertdialog]') : null;

/**
 * Keys that are tried out may type: in the order of the board they would walk through the window and press what they find.
 * Who uses no mouse gets out by one, but is asked first: the key may be one of those that are tried.
 */
function useFreeHands(mode: MeasuringMode | 'idle', onAsk: (isAsked: boolean) => void) {
  const ask = useEffectEvent(onAsk);
  useEffect(() => {
    if (mode === 'idle') return undefined;
    const hear = (event: KeyboardEvent) => {
      const isTried = !ANSWERS.includes(event.key);
      // A dialog can be answered, but not by a key that was already down when it came.
      const isAnswer = dialogAround(event) && !event.repeat && !isTried;
      if (isAnswer || event.ctrlKey || event.altKey || event.metaKey) return;
      halt(event);
      if (isTried) ask(false);
      else if (!usesMouse() && !event.repeat && ['Enter', ' '].includes(event.key)) ask(true);
    };
    // A screen reader keeps the key to itself, and presses the button.
    const press = (event: MouseEvent) => {
      if ((event.detail > 0 && usesMouse()) || dialogAround(event)) return;
      halt(event);
      ask(true);
    };
    window.addEventListener('keydown', hear, true);
    window.addEventListener('click', press, true);
    return () => {
      window.removeEventListener('keydown', hear, true);
      window.removeEventListener('click', press, true);
    };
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
  useInstruction(state.isComplete || state.isChanging ? 'idle' : state.mode);
  const [isAsked, ask] = useState(false);
  useFreeHands(state.mode, ask);
  useEnd(modes);

  const begin = (wanted: MeasuringMode) => void modes.start(wanted, stopLightUsers);
  const start = (wanted: MeasuringMode) => {
    ask(false);
    const labels = buildAxisLightConflictLabels(t('keyboardDriver.axis.conflict.labels', { returnObjects: true }));
    if (labels.length) conflict.show({ wanted, labels });
    else begin(wanted);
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
    goOn() {
      // What was asked before all keys were calibrated is answered by this.
      ask(false);
      modes.goOn();
    },
    leaving: { open: isAsked && state.mode !== 'idle' && !state.isComplete, onOpenChange: ask, onAct: modes.leave },
    conflict: {
      ...conflict,
      accept: () => begin(conflict.about!.wanted),
    },
  };
}
