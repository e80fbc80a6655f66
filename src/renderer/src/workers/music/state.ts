import type { Rgb } from '@/data/musicThemes';
import { type Beat, type PerBand, perBand } from './beatDetector';

/** One ring of the mode "soundWave". Lengths are cells of the grid, rows count from the bottom. */
export interface SoundWave {
  x: number;
  y: number;
  startTime: number;
  intensity: number;
  color: Rgb;
  maxRadius: number;
  currentRadius: number;
  /** Cells in a ms. */
  speed: number;
  /** The share of the light that is left a cell further. */
  decay: number;
  waveCount: number;
  phase: number;
}

const still = () => ({ expansion: 0, targetExpansion: 0 });

/** What the drawings of one mode remember from frame to frame. */
const createModeState = () => ({
  multiDirectionalState: { horizontal: still(), vertical: still(), diagonal: still(), ripple: still() },
  soundWaves: [] as SoundWave[],
  /** When the animation of the silence began. */
  sequentialStartTime: null as number | null,
  currentBeatColor: null as Rgb | null,
  /** The height of each column, for "waveform". */
  spectrumHeightHistory: new Map<number, number>(),
  heartJumpingHistory: new Map<string, number>(),
  /** Newest first. */
  sLineHistoryBuffer: [] as number[],
});

export const createInitialState = () => ({
  ...createModeState(),
  beatData: perBand(() => ({ is_beat: false, bpm: 0, confidence: 0 })) as PerBand<Beat & { bpm: number }>,
  beatSync: { beatInterval: 500, inBeatTransition: false, transitionStartTime: 0, transitionDuration: 100 },
  volumeState: { currentVolume: 0.5, averageVolume: 0.5 },
  averageBPM: 0,
  lastBeatColorChangeTime: -Infinity,
  /** When the present run of silent frames began. */
  silenceStartTime: null as number | null,
});

export type MusicState = ReturnType<typeof createInitialState>;

/** No mode takes over what another one has drawn. */
export function forgetMode(state: MusicState): void {
  Object.assign(state, createModeState());
}
