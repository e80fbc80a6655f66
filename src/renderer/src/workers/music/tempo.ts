/** 200 and 40 beats a minute. */
const SHORTEST = 300;
const LONGEST = 1500;

const MINUTE = 60_000;

function median(sorted: readonly number[]): number {
  const middle = sorted.length >> 1;
  return sorted.length % 2 ? sorted[middle] : (sorted[middle - 1] + sorted[middle]) / 2;
}

function withoutOutliers(sorted: readonly number[]): readonly number[] {
  if (sorted.length < 6) return sorted;
  const quartile = (share: number) => sorted[Math.floor(share * sorted.length)];
  const [q1, q3] = [quartile(0.25), quartile(0.75)];
  const margin = 1.5 * (q3 - q1);
  return sorted.filter((interval) => interval >= q1 - margin && interval <= q3 + margin);
}

/** The tempo of a list of beat times in ms: 40 to 200 a minute, or 0 when it has none. */
export function calculateBPMFromBeats(beatTimes: readonly number[]): number {
  const intervals = beatTimes.slice(-30).flatMap((time, at, times) => (at ? [time - times[at - 1]] : []))
    .filter((interval) => interval > SHORTEST && interval < LONGEST);
  if (intervals.length === 0) return 0;
  const kept = withoutOutliers(intervals.sort((a, b) => a - b));
  const stretch = kept.at(-1)! / kept[0];
  // Some beats were not heard: the shortest interval is the true one.
  const isHalved = kept.length >= 4 && stretch > 1.8 && stretch < 2.2;
  return Math.min(200, Math.max(40, Math.round(MINUTE / (isHalved ? kept[0] : median(kept)))));
}
