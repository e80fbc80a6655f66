/**
 * Decides for each frame of a spectrum whether the low, middle and high bands have a beat, and how
 * surely. A band's energy goes into a short history and a running mean; the beat is judged by how
 * far the energy stands above that mean. All bands are judged before any is decided, because bands
 * that are loud together strengthen one another. The state lives in the detector between frames,
 * so frames must come in order of time.
 */
export const bands = ['low', 'mid', 'high'] as const;
export type Band = (typeof bands)[number];
export type PerBand<T> = Record<Band, T>;

export const perBand = <T>(make: (band: Band) => T): PerBand<T> => ({
  low: make('low'),
  mid: make('mid'),
  high: make('high'),
});

export interface Beat {
  is_beat: boolean;
  /** 0 to 1. */
  confidence: number;
}

const MAX_HISTORY_LENGTH = 50;
const MIN_HISTORY_FOR_ADAPTIVE = 10;
const EMA_ALPHA = 0.15;
const BASE_BEAT_THRESHOLD = 1.25;
const MIN_BEAT_INTERVAL = 80;
const MAX_BEAT_HISTORY = 30;

interface BandState {
  /** Oldest first, as the beat times. */
  spectrumEnergyHistory: number[];
  /**
   * Starts at zero, so the mean climbs towards a steady level from below and the ratio is above 1
   * at first.
   */
  emaState: { mean: number; variance: number };
  lastBeatTime?: number;
  beatTimeHistory: number[];
}

const newBand = (): BandState => ({
  spectrumEnergyHistory: [],
  emaState: { mean: 0, variance: 0 },
  beatTimeHistory: [],
});

/**
 * Drops at most one value, which is enough as long as the list grows only through here.
 */
function pushWithin(list: number[], value: number, longest: number): void {
  list.push(value);
  if (list.length > longest) list.shift();
}

export function calculateSpectrumEnergy(bins: ArrayLike<number>): number {
  let sum = 0;
  for (let at = 0; at < bins.length; at++) sum += bins[at] ** 2;
  // The root of the mean square; an empty band gives 0 instead of dividing by zero.
  return bins.length && Math.sqrt(sum / bins.length);
}

export function updateEMA(state: BandState['emaState'], energy: number): void {
  state.mean = EMA_ALPHA * energy + (1 - EMA_ALPHA) * state.mean;
  // Uses the mean just updated, so the order matters: from zero, an energy of 100 gives mean 15
  // and variance 0.15 * 85² = 1083.75.
  state.variance = EMA_ALPHA * (energy - state.mean) ** 2 + (1 - EMA_ALPHA) * state.variance;
}

/** Lower for a band whose energy varies more. */
export function calculateAdaptiveThreshold({ mean, variance }: BandState['emaState']): number {
  // Also keeps the division below from a mean of zero.
  if (variance <= 0 || mean <= 0) return BASE_BEAT_THRESHOLD;
  // Mean 100 and variance 900 give 1.25 * 0.91 = 1.1375. The factor stops at 0.9, so the threshold
  // never falls below 1.125.
  return BASE_BEAT_THRESHOLD * Math.max(0.9, 1 - (0.3 * Math.sqrt(variance)) / mean);
}

/** How a band's energy stands to its mean; nothing while too little of it was heard. */
function judge({ spectrumEnergyHistory: energies, emaState }: BandState) {
  if (energies.length < MIN_HISTORY_FOR_ADAPTIVE || emaState.mean <= 0) return undefined;
  const [before, previous, energy] = energies.slice(-3);
  // The acceleration is the change of the change: energies 100, 100, 130 give 30, and an even
  // climb gives 0.
  return { ratio: energy / emaState.mean, acceleration: energy - previous - (previous - before) };
}

type Judgement = NonNullable<ReturnType<typeof judge>>;

function decide(state: BandState, { ratio, acceleration }: Judgement, isShared: boolean, now: number): Beat {
  const rise = Math.max(0, acceleration);
  const threshold = calculateAdaptiveThreshold(state.emaState);
  const adjusted = ratio * Math.min(1.2, 1 + 0.1 * rise) * (isShared ? 1.15 : 1);
  const rested = state.lastBeatTime === undefined || now - state.lastBeatTime >= MIN_BEAT_INTERVAL;
  if (adjusted < threshold || !rested) {
    // A miss can still have some confidence, at most 0.4: a ratio of 1.1 gives 0.25. It comes from
    // the plain ratio, without the boosts.
    return { is_beat: false, confidence: ratio > 1.05 ? Math.min(0.4, (ratio - 1.05) / 0.2) : 0 };
  }
  state.lastBeatTime = now;
  pushWithin(state.beatTimeHistory, now, MAX_BEAT_HISTORY);
  const base = Math.min(1, (adjusted - threshold) / (0.5 * threshold));
  return { is_beat: true, confidence: Math.min(1, base + Math.min(0.3, 0.05 * rise) + (isShared ? 0.15 : 0)) };
}

export type BeatDetector = ReturnType<typeof createBeatDetector>;

/** Hears the beats in the spectrum, each band for itself. */
export function createBeatDetector() {
  let states = perBand(newBand);
  return {
    /** One frame of the three bands' bins, 0 to 255 each. */
    detectBeatFromSpectrum(spectrum: PerBand<ArrayLike<number>>): PerBand<Beat> {
      const now = performance.now();
      const judged = perBand((band) => {
        const state = states[band];
        const energy = calculateSpectrumEnergy(spectrum[band]);
        pushWithin(state.spectrumEnergyHistory, energy, MAX_HISTORY_LENGTH);
        updateEMA(state.emaState, energy);
        return judge(state);
      });
      // Needs two bands more than a tenth above their means; a band without a judgement counts as
      // 0.
      const isShared = bands.filter((band) => (judged[band]?.ratio ?? 0) > 1.1).length >= 2;
      return perBand((band) => {
        const judgement = judged[band];
        return judgement ? decide(states[band], judgement, isShared, now) : { is_beat: false, confidence: 0 };
      });
    },
    // Hands out the detector's own lists, not copies: they go on growing until a reset replaces
    // them.
    getBeatTimeHistory: (): PerBand<readonly number[]> => perBand((band) => states[band].beatTimeHistory),
    reset(): void {
      states = perBand(newBand);
    },
  };
}
