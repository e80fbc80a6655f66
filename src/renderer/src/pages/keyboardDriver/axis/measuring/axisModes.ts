import { createStore } from 'zustand';
import {
  startButtonCalibrationModeV2,
  startButtonSimulationTestV2,
  stopButtonCalibrationModeV2,
  stopButtonSimulationTestV2,
} from '@/apis/areas';
import { deviceManager, type IHIDDevice } from '@/apis/hid';
import type { TextKey } from '@/locales';
import {
  endBeforeClosing,
  getActiveDevice,
  noteMode,
  useActiveDeviceStore,
  useDeviceInfoStore,
} from '@/store/activeDevice';
import { tell } from '@/store/edits';
import { inLine } from '@shared/promises';
import {
  createHalfPacketState,
  feedCalibrationAdc,
  feedTravelTestSample,
  isCalibrationSuccessReport,
  readAxisStream,
} from '@shared/protocol';

/** In both the keyboard streams what its sensors feel. */
export type MeasuringMode = 'calibration' | 'travelTest';

interface Shown {
  mode: MeasuringMode | 'idle';
  /** On its way to another mode. */
  isChanging: boolean;
  /** The slots of the keys that are calibrated. */
  calibrated: ReadonlySet<number>;
  /** All keys are calibrated, and the user has not said yet whether to go on. */
  isComplete: boolean;
}

/** What a sensor feels: a raw reading, or how many millimetres deep its key is. */
export type Reading = (slot: number, value: number) => void;

interface Command {
  start(device: IHIDDevice): Promise<void>;
  stop(device: IHIDDevice): Promise<void>;
  startFailed: TextKey;
  stopFailed: TextKey;
}

const commands: Record<MeasuringMode, Command> = {
  calibration: {
    start: startButtonCalibrationModeV2,
    stop: stopButtonCalibrationModeV2,
    startFailed: 'toast.axisCalibrationEnterFailed',
    stopFailed: 'toast.axisCalibrationExitFailed',
  },
  travelTest: {
    start: startButtonSimulationTestV2,
    stop: stopButtonSimulationTestV2,
    startFailed: 'toast.axisTravelTestOpenFailed',
    stopFailed: 'toast.axisTravelTestCloseFailed',
  },
};

const idle: Shown = { mode: 'idle', isChanging: false, calibrated: new Set(), isComplete: false };

/** Hands on what one keyboard streams in a mode. Returns what ends it. */
function listen(id: string, mode: MeasuringMode, onReading: Reading, onCalibrated: (slot: number) => void) {
  const half = createHalfPacketState();
  return deviceManager.onDeviceData((from, report) => {
    if (from !== id) return;
    // The keyboard may still be read when the mode begins.
    const step = useDeviceInfoStore.getState().deviceInfoData.keyStepMarker || 1;
    for (const chunk of readAxisStream(report)) {
      if (mode === 'travelTest') {
        const sample = feedTravelTestSample(half, chunk, step);
        if (sample) onReading(sample.keyIndex, sample.travelMm);
        continue;
      }
      const reading = feedCalibrationAdc(half, chunk);
      const slot = isCalibrationSuccessReport(chunk);
      if (reading) onReading(reading.keyIndex, reading.adc);
      if (slot !== undefined) onCalibrated(slot);
    }
  });
}

/**
 * Puts the keyboard in use into one of its measuring modes and out of it, one act after another: so never into both,
 * and what was asked for last holds. A mode ends on the keyboard on which it began.
 */
export function createAxisModes() {
  const store = createStore<Shown>()(() => idle);
  const step = inLine();
  const followers = new Set<Reading>();
  let running: { mode: MeasuringMode; device: IHIDDevice; forget(): void } | undefined;
  let marks = new Set<number>();
  let frame = 0;
  let goesOn = false;

  /** Marks may come faster than frames. */
  const showMarks = () => {
    frame = 0;
    const calibrated = marks;
    marks = new Set(marks);
    const isComplete = calibrated.size === useDeviceInfoStore.getState().deviceInfoData.keySize && !goesOn;
    store.setState((shown) => ({ calibrated, isComplete: shown.isComplete || isComplete }));
  };
  const mark = (slot: number) => {
    if (marks.has(slot)) return;
    marks.add(slot);
    frame ||= requestAnimationFrame(showMarks);
  };

  const rest = () => {
    running?.forget();
    running = undefined;
    noteMode('measuring');
    cancelAnimationFrame(frame);
    frame = 0;
    marks = new Set();
    goesOn = false;
    store.setState(({ isChanging }) => ({ ...idle, isChanging }));
  };
  const change = (act: () => Promise<unknown>) => {
    store.setState({ isChanging: true });
    return step(() => {
      store.setState({ isChanging: true });
      return act().finally(() => store.setState({ isChanging: false }));
    });
  };

  /** The keyboard counts as out of the mode also when it did not say so. */
  const end = async (isQuiet = false) => {
    if (!running) return;
    const { mode, device } = running;
    const { stop, stopFailed } = commands[mode];
    await tell(stop(device), { log: `[Axis] ${mode} 退出失败:`, failure: stopFailed, isQuiet });
    rest();
  };

  const handOn: Reading = (slot, value) => followers.forEach((follow) => follow(slot, value));

  const begin = async (mode: MeasuringMode, id: string | null, device?: IHIDDevice) => {
    if (!id || !device) throw new Error('No active device');
    // A test begins with the end of a calibration, whether or not the program knows of one.
    if (mode === 'travelTest') await stopButtonCalibrationModeV2(device);
    else if (running) await commands[running.mode].stop(running.device);
    rest();
    const forgetEnd = endBeforeClosing(id, () => change(() => end(true)));
    noteMode('measuring', device);
    try {
      await commands[mode].start(device);
    } catch (error) {
      forgetEnd();
      noteMode('measuring');
      // It may have heard, and only its answer was lost.
      commands[mode].stop(device).catch(() => {});
      throw error;
    }
    const stopListening = listen(id, mode, handOn, mark);
    running = {
      mode,
      device,
      forget() {
        forgetEnd();
        stopListening();
      },
    };
    store.setState({ mode });
  };

  /** The user has seen that all keys are calibrated. */
  const goOn = () => {
    goesOn = true;
    store.setState({ isComplete: false });
  };

  return {
    store,
    /** Hears every reading of a mode. Returns the remover. */
    follow(follower: Reading) {
      followers.add(follower);
      return () => void followers.delete(follower);
    },
    /** For the keyboard in use at this moment. What must end before it belongs to the act: a page may be left meanwhile. */
    start(mode: MeasuringMode, endOthers?: () => Promise<void>) {
      const keyboard = [useActiveDeviceStore.getState().connectedDeviceId, getActiveDevice()] as const;
      return change(async () => {
        if (running?.mode === mode) return;
        await endOthers?.();
        const telling = { log: `[Axis] ${mode} 进入失败:`, failure: commands[mode].startFailed };
        if (!await tell(begin(mode, ...keyboard), telling) && mode === 'travelTest') rest();
      });
    },
    stop(mode: MeasuringMode) {
      goOn();
      return change(async () => {
        if (running?.mode === mode) await end();
      });
    },
    /** The page is left. A keyboard that is gone needs no word about it. */
    leave: () => change(() => end(!running?.device.getConnectionStatus())),
    /** Whether a keyboard is in a mode, or may be soon. */
    isBusy: () => running !== undefined || store.getState().isChanging,
    goOn,
  };
}

export type AxisModes = ReturnType<typeof createAxisModes>;
