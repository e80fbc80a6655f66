/*
 * Turns one spectrum into the levels of one light frame, in steps that build on one another. Beats
 * are heard first and stored in the shared state; tempo and volume are derived from them, and then
 * the renderer of the chosen mode, or that for silence, fills a map of lights. Last, the map is
 * spread over a flat array and scaled by the brightness. State and detector carry over from frame
 * to frame, so the caller has to pass the same ones again.
 */
import type { MusicMode } from '@/data/musicModes';
import { type BeatDetector, bands, perBand } from './beatDetector';
import { getAverageBeatIntensity, type KeyLights } from './lights';
import { renderMultiDirectionalExpansion, renderRowBeatColumns } from './modes/expansion';
import { renderSequentialKeyLighting } from './modes/silence';
import { renderHeartJumping, renderSLineJump } from './modes/sLine';
import { renderSoundWaves, updateSoundWaves } from './modes/soundWave';
import { renderWaveformJumping } from './modes/waveform';
import type { MusicWorkerConfig } from './protocol';
import type { MusicState } from './state';
import { calculateBPMFromBeats } from './tempo';

/** First and last bin of each band; between the low and the middle one some belong to none. */
const RANGES = { low: [0, 100], mid: [111, 500], high: [501, 1023] } as const;
/**
 * In milliseconds, as performance.now counts.
 */
const SILENCE = 5000;

type Render = (lights: KeyLights, state: MusicState, config: MusicWorkerConfig) => void;

const renderers: Readonly<Record<MusicMode, Render>> = {
  waveform: renderWaveformJumping,
  centralBeatBars: renderMultiDirectionalExpansion,
  rowBeatColumns: renderRowBeatColumns,
  // Wrapped because this renderer also takes the current time, which the others are not given.
  soundWave: (lights, state, config) => renderSoundWaves(lights, performance.now(), state, config),
  heartJumping: renderHeartJumping,
  sLineJump: renderSLineJump,
};

/**
 * A band with the value 0 counts too: 0.9, 0 and 0 give 0.3.
 */
const mean = (valueOf: (band: (typeof bands)[number]) => number) =>
  bands.reduce((sum, band) => sum + valueOf(band), 0) / bands.length;

function hearBeats(frequencyData: Uint8Array, state: MusicState, detector: BeatDetector): void {
  // The end of subarray is exclusive, hence the 1 added to the last bin. It gives views of the
  // data, not copies.
  const beats = detector.detectBeatFromSpectrum(
    perBand((band) => frequencyData.subarray(RANGES[band][0], RANGES[band][1] + 1)),
  );
  const times = detector.getBeatTimeHistory();
  state.beatData = perBand((band) => ({ ...beats[band], bpm: calculateBPMFromBeats(times[band]) }));
}

function updateBeatSync(state: MusicState, config: MusicWorkerConfig): void {
  const { beatData, beatSync } = state;
  state.averageBPM = mean((band) => beatData[band].bpm);
  // Without a tempo the interval would be a division by zero; beatSync keeps its former values.
  if (state.averageBPM === 0) return;
  beatSync.beatInterval = 60_000 / state.averageBPM;
  const isStrong = getAverageBeatIntensity(state, config) > 0.7;
  // Only the step from weak to strong sets the start, so a transition that lasts several frames
  // keeps its first time.
  if (isStrong && !beatSync.inBeatTransition) beatSync.transitionStartTime = performance.now();
  beatSync.inBeatTransition = isStrong;
}

function updateVolumeState({ beatData, volumeState }: MusicState): void {
  // The volume here is the mean confidence of the beats, not the loudness of the sound.
  volumeState.currentVolume = mean((band) => beatData[band].confidence);
  volumeState.averageVolume = 0.9 * volumeState.averageVolume + 0.1 * volumeState.currentVolume;
}

/** Whether nothing at all has been heard for a while. */
function isSilent(frequencyData: Uint8Array, state: MusicState): boolean {
  if (frequencyData.some((level) => level !== 0)) {
    state.silenceStartTime = null;
    return false;
  }
  // Set by the first silent frame only; a single level other than 0 starts the count anew.
  state.silenceStartTime ??= performance.now();
  return performance.now() - state.silenceStartTime >= SILENCE;
}

function render(lights: KeyLights, silent: boolean, state: MusicState, config: MusicWorkerConfig): void {
  if (silent) {
    state.sequentialStartTime ??= performance.now();
    renderSequentialKeyLighting(lights, performance.now() - state.sequentialStartTime, config);
  } else {
    // Cleared so that the next silence begins its sequence at 0.
    state.sequentialStartTime = null;
    // A mode that is not in the table draws nothing, and the frame stays dark.
    if (Object.hasOwn(renderers, config.musicMode)) renderers[config.musicMode](lights, state, config);
  }
}

/** Turns one spectrum into one light frame; there is none for a keyboard without lit keys. */
export function computeLightData(
  frequencyData: Uint8Array,
  state: MusicState,
  config: MusicWorkerConfig | null,
  detector: BeatDetector,
): number[] | undefined {
  // Returns before anything is heard, so state and detector stay untouched. Written as a negation,
  // the test also catches NaN.
  if (!config || !(config.keyPositionMaxIndex > 0)) return undefined;
  hearBeats(frequencyData, state, detector);
  const silent = isSilent(frequencyData, state);
  updateBeatSync(state, config);
  updateVolumeState(state);
  updateSoundWaves(state);

  const lights: KeyLights = new Map();
  render(lights, silent, state, config);
  const frame = new Array<number>(config.keyPositionMaxIndex).fill(0);
  const factor = config.lightParams.brightness / 100;
  for (const [index, { color }] of lights) {
    // Goes back to the first of the three values of a key: index 7 gives 6. A group that would
    // reach past the end is left out, so the frame keeps its length.
    const start = index - (index % 3);
    if (start + 2 < frame.length)
      color.forEach((level, at) => {
        // At a brightness of 50 a level of 200 becomes 100.
        frame[start + at] = level * factor;
      });
  }
  return frame;
}
