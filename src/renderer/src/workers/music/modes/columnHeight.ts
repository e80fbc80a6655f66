import type { PerBand } from '../beatDetector';

/** Nine bands, mixed out of the three that are heard: [low, mid, high] shares. */
const MIXES = [
  { intensity: [1, 0, 0], confidence: [1, 0, 0], base: 1.35, cap: 0.40, slope: 0.50 },
  { intensity: [0.9, 0.1, 0], confidence: [0.95, 0.05, 0], base: 1.28, cap: 0.38, slope: 0.48 },
  { intensity: [0.6, 0.4, 0], confidence: [0.7, 0.3, 0], base: 1.22, cap: 0.35, slope: 0.45 },
  { intensity: [0.3, 0.7, 0], confidence: [0.4, 0.6, 0], base: 1.18, cap: 0.30, slope: 0.40 },
  { intensity: [0, 1, 0], confidence: [0, 1, 0], base: 1.15, cap: 0.28, slope: 0.38 },
  { intensity: [0, 0.7, 0.3], confidence: [0, 0.6, 0.4], base: 1.10, cap: 0.25, slope: 0.35 },
  { intensity: [0, 0.4, 0.6], confidence: [0, 0.3, 0.7], base: 1.05, cap: 0.22, slope: 0.32 },
  { intensity: [0, 0.1, 0.9], confidence: [0, 0.05, 0.95], base: 0.98, cap: 0.18, slope: 0.28 },
  { intensity: [0, 0, 1], confidence: [0, 0, 1], base: 0.92, cap: 0.15, slope: 0.25 },
] as const;

/** Where one band ends and the next begins: it shifts with the band that leads, within its limits. */
const BOUNDARIES = [
  { base: 0.08, low: -0.5, mid: 0, high: 0, least: 0.06, most: 0.12 },
  { base: 0.18, low: -0.7, mid: 0, high: 0, least: 0.14, most: 0.24 },
  { base: 0.30, low: -1, mid: 0.5, high: 0, least: 0.26, most: 0.36 },
  { base: 0.42, low: 0, mid: 0.6, high: 0, least: 0.38, most: 0.48 },
  { base: 0.55, low: 0, mid: 0.7, high: 0, least: 0.50, most: 0.60 },
  { base: 0.68, low: 0, mid: -0.5, high: 1, least: 0.62, most: 0.74 },
  { base: 0.80, low: 0, mid: 0, high: 0.7, least: 0.76, most: 0.86 },
  { base: 0.90, low: 0, mid: 0, high: 0.5, least: 0.88, most: 0.94 },
] as const;

const smoothStep = (t: number) => 6 * t ** 5 - 15 * t ** 4 + 10 * t ** 3;
const dip = (height: number, depth: number, s: number) => height - depth * Math.abs(s - 0.5);

/** The first band that has a weight in each segment, and the weights from there on. */
const SEGMENTS: readonly [first: number, weights: (s: number, midLead: number) => number[]][] = [
  [0, (s) => [1 - 0.4 * s, 0.7 * s, 0.2 * s ** 2]],
  [0, (s) => [0.3 * (1 - s), dip(0.95, 0.2, s), 0.5 * s]],
  [1, (s) => [0.4 * (1 - s), dip(0.95, 0.25, s), 0.5 * s]],
  [2, (s) => [0.35 * (1 - s), dip(0.92, 0.2, s), 0.55 * s]],
  [3, (s, midLead) => [0.3 * (1 - s), dip(0.98, 0.15, s) + Math.min(0.25, 0.4 * Math.max(0, midLead)), 0.55 * s]],
  [4, (s) => [0.55 * (1 - s), dip(0.92, 0.2, s), 0.35 * s]],
  [5, (s) => [0.5 * (1 - s), dip(0.95, 0.25, s), 0.4 * s]],
  [6, (s) => [0.5 * (1 - s), dip(0.95, 0.2, s), 0.7 * s]],
  [6, (s) => [0.15 * (1 - s) ** 2, 0.4 * (1 - s), 1 - 0.3 * (1 - s)]],
];

const mix = ([low, mid, high]: readonly [number, number, number], of: PerBand<number>) =>
  low * of.low + mid * of.mid + high * of.high;

/** How much each of the nine bands counts at this place of the row, 0 to 1. */
function weightsAt(place: number, { low, mid, high }: PerBand<number>): number[] {
  const midLead = mid - Math.max(low, high);
  const lead = {
    low: 0.08 * Math.max(0, low - Math.max(mid, high)),
    mid: 0.05 * Math.max(0, midLead),
    high: 0.08 * Math.max(0, high - Math.max(low, mid)),
  };
  const ends = BOUNDARIES.map(({ base, least, most, ...shift }) =>
    Math.min(most, Math.max(least, base + mix([shift.low, shift.mid, shift.high], lead)))
  );
  const found = ends.findIndex((end) => place <= end);
  const segment = found < 0 ? ends.length : found;
  const [start, end] = [ends[segment - 1] ?? 0, ends[segment] ?? 1];
  const [first, weigh] = SEGMENTS[segment];
  const weights = new Array<number>(MIXES.length).fill(0);
  weigh(smoothStep((place - start) / (end - start)), midLead).forEach((weight, at) => {
    weights[first + at] = weight;
  });
  const sum = weights.reduce((total, weight) => total + weight, 0);
  return sum > 0 ? weights.map((weight) => weight / sum) : weights;
}

/**
 * How high a column stands at a place of the row, 0 to 1. `confidences` are weighted by their amplitudes, `beatData` are
 * not.
 */
export function calculateDynamicSpectrumHeight(
  place: number,
  confidences: PerBand<number>,
  totalRows: number,
  beatData: PerBand<number>,
): number {
  const { low, mid, high } = beatData;
  const strongest = Math.max(low, mid, high);
  if (strongest === 0) return 0;
  const intensities = MIXES.map(({ intensity }) => mix(intensity, beatData));
  const weakest = Math.min(...intensities);
  const balance = (low + mid + high) / (3 * strongest);
  const weights = weightsAt(place, beatData);
  return totalRows * MIXES.reduce((height, { confidence, base, cap, slope }, at) => {
    // Where one band leads, the weakest are lifted a little.
    const lift = balance < 0.4 && intensities[at] === weakest ? (0.4 - balance) * 0.25 : 0;
    const weight = lift ? Math.min(1, weights[at] + lift) : weights[at];
    return height + mix(confidence, confidences) * weight * (base + Math.min(cap, slope * intensities[at]));
  }, 0);
}
