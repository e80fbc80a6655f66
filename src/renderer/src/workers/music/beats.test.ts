/*
 * Checks the beat detector and the tempo taken from beat times with exact numbers. Fake timers
 * drive performance.now, so the spacing of the frames, and with it the rest between two beats, is
 * the same in every run.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { calculateAdaptiveThreshold, createBeatDetector, updateEMA } from './beatDetector';
import { calculateBPMFromBeats } from './tempo';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** Frames 16 ms apart with these levels of the low, middle and high band. */
function hear(levels: [number, number, number][]) {
  const detector = createBeatDetector();
  const heard = levels.map(([low, mid, high]) => {
    const beats = detector.detectBeatFromSpectrum({ low: [low, low], mid: [mid], high: [high] });
    vi.advanceTimersByTime(16);
    return beats;
  });
  return { heard, detector };
}

const near = (value: number) => expect.closeTo(value, 3);

test('a steady sound is one beat, which fades', () => {
  const { heard, detector } = hear(new Array(20).fill([100, 100, 100]));
  // The tenth frame is the first with enough history. The mean has reached 80.3 by then, so the
  // ratio is 1.245; times 1.15 for shared bands that is 1.432, against a threshold of 1.125.
  expect(heard.map(({ high }) => high.is_beat).indexOf(true)).toBe(9);
  expect(heard.flatMap(({ low }) => (low.is_beat ? [low] : []))).toHaveLength(1);
  expect(heard.map(({ mid }) => mid.confidence)).toEqual(
    [...new Array(9).fill(0), 0.696, 0.4, 0.4, 0.4, 0.323, 0.229, 0.151, 0.087, 0.033, 0, 0].map(near),
  );
  // Nine frames of 16 ms have passed before the tenth is heard.
  expect(detector.getBeatTimeHistory().low).toEqual([9 * 16]);
  detector.reset();
  expect(detector.getBeatTimeHistory().low).toEqual([]);
});

test('one band alone beats more weakly, and the others stay silent', () => {
  const { heard } = hear(new Array(10).fill([100, 0, 0]));
  const silent = { is_beat: false, confidence: 0 };
  // Without the help of other bands: (1.245 - 1.125) / 0.5625 = 0.214.
  expect(heard[9]).toEqual({ low: { is_beat: true, confidence: near(0.214) }, mid: silent, high: silent });
});

test('a band whose energy varies needs less for a beat', () => {
  const state = { mean: 0, variance: 0 };
  updateEMA(state, 100);
  expect(state).toEqual({ mean: 15, variance: near(1083.75) });
  // The second pair would fall to 0.79 of the base but is held at 0.9; without variance or without
  // a mean the base itself counts.
  const thresholds = [[100, 900], [100, 5000], [100, 0], [0, 5]].map(([mean, variance]) =>
    calculateAdaptiveThreshold({ mean: mean!, variance: variance! })
  );
  expect(thresholds).toEqual([1.1375, 1.125, 1.25, 1.25].map(near));
});

test.each<[number[], number]>([
  [[], 0],
  [[1000], 60],
  [[500, 500], 120],
  [[500, 1000, 500, 1000, 500, 1000], 120],
  [[500, 1000, 1000], 60],
  [[500, 1000, 1000, 1000], 120],
  [[500, 505, 510, 495, 500, 1400], 120],
  [[300, 1500], 0],
  [[301], 199],
])('the tempo of intervals %j is %i', (intervals, tempo) => {
  let time = 5000;
  // Turns intervals into beat times, the first at 5000, so there is one more beat than intervals:
  // no interval means a single beat and the tempo 0.
  expect(calculateBPMFromBeats([time, ...intervals.map((interval) => (time += interval))])).toBe(tempo);
});
