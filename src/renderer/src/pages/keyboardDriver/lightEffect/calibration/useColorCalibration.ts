import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { syncLedColorCalibration } from '@/apis/areas';
import type { IHIDDevice } from '@/apis/hid';
import { isHostEnvironment } from '@/lib/environment';
import {
  endBeforeClosing,
  getActiveDevice,
  isPreviewing,
  noteMode,
  useActiveDeviceStore,
  usePreviewDeviceStore,
} from '@/store/activeDevice';
import { useLightStore } from '@/store/device';
import { save, saveSetting } from '../saving';
import {
  advance,
  CALIBRATION_COLORS,
  type CalibrationBuffer,
  type CalibrationRun,
  correction,
  isLastStep,
  NO_CORRECTION,
  shownColour,
  startRun,
  withChoice,
  withoutCorrections,
  withValue,
} from './run';

type CalibrationScreen = 'conflict' | 'tips' | 'step' | 'complete';

const keyboardInUse = () => useActiveDeviceStore.getState().connectedDeviceId;

/** Who else plays light, in the order in which the user reads of them. */
export const useRunningServices = () =>
  [
    useLightStore((state) => state.openMusicService),
    usePreviewDeviceStore((preview) => isPreviewing(keyboardInUse(), preview)),
  ] as const;

/** Music that still waits for its sound ends too. */
function stopServices() {
  const id = keyboardInUse();
  useLightStore.getState().closeMusicService();
  if (id) usePreviewDeviceStore.getState().pausePreviewOn(id);
}

interface CalibrationLight {
  device?: IHIDDevice;
  shows: boolean;
  /** How many colours the keyboard has yet to answer. */
  onTheirWay: number;
  forgetEnd?: () => void;
}

/** Sends to the keyboard that was in use when the run began. It never stays on a colour of the calibration. */
function useCalibrationLight(onShow: (colour?: string) => void) {
  const light = useRef<CalibrationLight>({ shows: false, onTheirWay: 0 }).current;
  const send = async (buffer: CalibrationBuffer) => {
    light.shows = buffer[0] === 1;
    noteMode('showing-test-colours', light.shows ? light.device : undefined);
    // One that was pulled out shows nothing any more.
    if (!light.device?.getConnectionStatus()) return;
    light.onTheirWay += 1;
    try {
      await syncLedColorCalibration(buffer, light.device);
    } finally {
      light.onTheirWay -= 1;
    }
  };
  return {
    begin() {
      light.forgetEnd?.();
      light.device = getActiveDevice();
      const id = useActiveDeviceStore.getState().connectedDeviceId;
      if (id)
        light.forgetEnd = endBeforeClosing(id, async () => {
          if (light.shows) await send(NO_CORRECTION);
        });
    },
    show(run: CalibrationRun) {
      onShow(CALIBRATION_COLORS[run.step].color);
      send(shownColour(run)).catch((error) => console.error('[ColorCalibration] 颜色显示失败:', error));
    },
    end(buffer: CalibrationBuffer) {
      onShow();
      light.forgetEnd?.();
      // Once more when it fails, unless a new run shows its colours: all answers would be lost, and the last colour stay.
      void save(send(buffer).catch(() => (light.shows ? undefined : send(buffer))));
    },
    isShowing: () => light.shows,
    isSending: () => light.onTheirWay > 0,
    hasBegun: () => light.device !== undefined,
    forget() {
      light.device = undefined;
    },
  };
}

/** Leads through the calibration. Each screen goes before the next one comes. */
export function useColorCalibration(onShow: (colour?: string) => void) {
  const [screen, setScreen] = useState<CalibrationScreen | null>(null);
  const [run, setRun] = useState(startRun);
  const [isCorrecting, setCorrecting] = useState(false);
  const light = useCalibrationLight(onShow);
  const opening = useRef<ReturnType<typeof setTimeout>>(undefined);

  const open = (next: CalibrationScreen | null, delay = 0) => {
    clearTimeout(opening.current);
    setScreen(delay ? null : next);
    if (delay) opening.current = setTimeout(() => setScreen(next), delay);
  };
  const show = (next: CalibrationRun) => {
    setRun(next);
    light.show(next);
  };
  /** Back to the page. What was found for all colours counts, whichever way it is left. */
  const close = () => {
    open(null);
    if (light.isShowing()) light.end(screen === 'complete' ? correction(run) : NO_CORRECTION);
  };

  /** The window closes behind the last colour: its host asks again, and then there is nothing left to send. */
  const leaveWindow = useEffectEvent((event: BeforeUnloadEvent) => {
    const hasEnded = light.hasBegun() && !light.isShowing();
    close();
    if (hasEnded) light.end(NO_CORRECTION);
    light.forget();
    if (light.isSending() && isHostEnvironment()) event.preventDefault();
  });
  const leavePage = useEffectEvent(close);
  useEffect(() => {
    const leave = (event: BeforeUnloadEvent) => leaveWindow(event);
    window.addEventListener('beforeunload', leave);
    return () => {
      window.removeEventListener('beforeunload', leave);
      leavePage();
    };
  }, []);

  return {
    screen,
    run,
    isCorrecting,
    close,
    enter() {
      const isTaken = useLightStore.getState().openMusicService || isPreviewing(keyboardInUse());
      open(isTaken ? 'conflict' : 'tips');
    },
    resolveConflict() {
      stopServices();
      open('tips', 100);
    },
    start() {
      stopServices();
      light.begin();
      setCorrecting(false);
      open('step', 200);
      show(startRun());
    },
    correct() {
      setCorrecting(true);
      show(withoutCorrections(run));
    },
    back: () => setCorrecting(false),
    choose: (channel: number) => setRun(withChoice(run, channel)),
    change: (channel: number, value: number) => show(withValue(run, channel, value)),
    next() {
      const after = advance(run);
      setCorrecting(false);
      if (!isLastStep(run)) return show(after);
      setRun(after);
      void saveSetting('colourCalibration', true);
      open('complete', 200);
    },
    recalibrate() {
      close();
      open('tips');
    },
  };
}

export type ColorCalibrating = ReturnType<typeof useColorCalibration>;
