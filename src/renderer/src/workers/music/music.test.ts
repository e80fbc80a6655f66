/*
 * Pins down the renderers, their helpers and the worker on a made-up keyboard of 6 rows by 19
 * columns. The helpers build a configuration and a state, run a renderer for some frames and read
 * back the strengths of one row. Time stands still unless a case advances it, and chance is mocked
 * where the outcome hangs on it, so exact numbers can be expected.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_CUSTOM } from '@/data/musicThemes';
import { serializeThemeColor } from '@/lib/musicTheme';
import { createBeatDetector, perBand } from './beatDetector';
import { computeLightData } from './computeLightData';
import { createMusicWorker } from './createMusicWorker';
import { asymmetricSmoothTransitionWithParams, getBeatColor, type KeyLights } from './lights';
import { calculateDynamicSpectrumHeight } from './modes/columnHeight';
import { renderMultiDirectionalExpansion, renderRowBeatColumns } from './modes/expansion';
import { renderHeartJumping, renderSLineJump } from './modes/sLine';
import { createContinuousSoundWave, emissionInterval, renderSoundWaves, updateSoundWaves } from './modes/soundWave';
import { renderWaveformJumping } from './modes/waveform';
import type { MusicReply, MusicWorkerConfig } from './protocol';
import { createInitialState, type MusicState } from './state';

beforeEach(() => {
  // Wave ages, colour changes and ticks all depend on the clock, which now moves only when told.
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  // Gives `Math.random` back after the cases that fix its result.
  vi.restoreAllMocks();
});

const COLUMNS = 19;
const ROWS = 6;
/**
 * KeyH is where the centre pattern looks for its middle; KeyU is the one key here that belongs to
 * the heart.
 */
const names: Record<string, string> = { '3,7': 'KeyH', '2,8': 'KeyU' };
/**
 * Indexes go up in threes, one place for each colour channel: KeyU, in row 2 and column 8, has 3 *
 * (2 * 19 + 8) = 138. Amplitudes of 100 make every band factor 1.
 */
const config = (changes: Partial<MusicWorkerConfig> = {}): MusicWorkerConfig => ({
  keyPosition: Array.from(
    { length: ROWS },
    (_, row) =>
      Array.from({ length: COLUMNS }, (_, col) => ({
        col,
        index: 3 * (row * COLUMNS + col),
        code: names[`${row},${col}`] ?? 'x',
      })),
  ),
  totalColumns: COLUMNS,
  totalRows: ROWS,
  musicMode: 'waveform',
  themeColor: serializeThemeColor(DEFAULT_CUSTOM),
  heartColor: '#ff2d55',
  keyPositionMaxIndex: 3 * ROWS * COLUMNS,
  lightParams: { lowAmplitude: 100, midAmplitude: 100, highAmplitude: 100, brightness: 100, smoothness: 100 },
  ...changes,
});

/**
 * All bands get the same confidence, so with the default amplitudes the average beat intensity
 * equals it. Above 0.5 it also counts as a beat.
 */
const hearing = (confidence: number): MusicState => ({
  ...createInitialState(),
  beatData: perBand(() => ({ is_beat: confidence > 0.5, bpm: 0, confidence })),
});

type Render = (lights: KeyLights, state: MusicState, config: MusicWorkerConfig) => void;

/** How strongly each key of a row is lit after some frames. */
function rowAfter(frames: number, render: Render, state: MusicState, row: number, settings = config()) {
  let lights: KeyLights = new Map();
  // The lights are new in each frame but the state carries on, so only the last frame is read. The
  // state passed in is changed, which is why callers that need the same start twice clone it.
  for (let frame = 0; frame < frames; frame++) render(lights = new Map(), state, settings);
  return settings.keyPosition[row]!.map(({ index }) => lights.get(index)?.intensity ?? 0);
}

/**
 * Looks at column 9 only. The line moves one column a frame, so 60 frames let a settled height get
 * there.
 */
const rowsLit = (render: Render, state: MusicState) =>
  Array.from({ length: ROWS }, (_, row) => row).filter((row) =>
    rowAfter(60, render, structuredClone(state), row)[9]! > 0
  );

const near = (value: number) => expect.closeTo(value, 3);

test('the height of a column follows its place and the bands', () => {
  const all = { low: 1, mid: 1, high: 1 };
  const low = { low: 1, mid: 0, high: 0 };
  const heights = (bands: typeof all) =>
    [0, 0.5, 0.95].map((place) => calculateDynamicSpectrumHeight(place, bands, 6, bands));
  // At place 0 only the first band has weight: 6 rows * (1.35 + 0.40) = 10.5. Low sound alone
  // reaches the same height there, but next to nothing in the middle.
  expect(heights(all)).toEqual([10.5, 8.467, 6.561].map(near));
  expect(heights(low)).toEqual([10.5, 0.191, 0].map(near));
  expect(heights({ low: 0, mid: 0, high: 0 })).toEqual([0, 0, 0]);
});

test('heights move faster up than down, and not at all at smoothness 0', () => {
  const moves = [100, 50, 0].flatMap((smoothness) =>
    [[0, 10], [10, 0]].map(([from, to]) => asymmetricSmoothTransitionWithParams(from!, to!, smoothness))
  );
  // Up takes 0.3 of the way and down 0.15, so at smoothness 100 the moves end at 3 and 8.5; at 50
  // each step is half as long.
  expect(moves).toEqual([3, 8.5, 1.5, 9.25, 0, 10]);
});

test('wave rhythm: columns stand on the bottom row', () => {
  const state = hearing(0.25);
  const column = (row: number) => rowAfter(1, renderWaveformJumping, structuredClone(state), row)[0]!;
  const [bottom, above] = [column(5), column(4)];
  expect(bottom).toBeGreaterThan(1);
  // A new column starts at its target and does not move, so neighbouring rows differ by exactly
  // one row.
  expect(bottom - above).toBeCloseTo(1, 5);
  expect(rowAfter(1, renderWaveformJumping, hearing(0), 5)).toEqual(new Array(COLUMNS).fill(0));
});

test('row bars: light comes from both ends', () => {
  const state = hearing(0);
  // In silence a frame takes away 15% of the reach, so this start leaves exactly 4 when the row is
  // drawn.
  state.multiDirectionalState.ripple.expansion = 4 / 0.85;
  const row = rowAfter(1, renderRowBeatColumns, state, 0);
  expect(row.slice(0, 5)).toEqual([1, 0.811, 0.565, 0.292, 0].map(near));
  expect(row.toReversed()).toEqual(row);
  expect(rowAfter(1, renderRowBeatColumns, hearing(0), 0)).toEqual(new Array(COLUMNS).fill(0));
});

test('centre rhythm: a beat bursts out of the middle and runs to the edges', () => {
  const state = hearing(0.7);
  const burst = rowAfter(4, renderMultiDirectionalExpansion, state, 3);
  // While the beat lasts the ring restarts at radius 0 in each frame, so the key in the middle
  // stays the brightest.
  expect(burst.indexOf(Math.max(...burst))).toBe(7);
  state.beatData = hearing(0).beatData;
  // Without a beat the ring moves 0.4 columns a frame: after 22 frames it is at 8.8, next to
  // column 16, which is 9 away from the middle. Column 10 lies in its fading trail.
  const later = rowAfter(22, renderMultiDirectionalExpansion, state, 3);
  expect(later[16]).toBeGreaterThan(later[10]!);
  // By now ring and core have faded, and the steady glow of 0.1 is left.
  expect(rowAfter(200, renderMultiDirectionalExpansion, state, 3).every((light) => light > 0 && light < 0.2)).toBe(
    true,
  );
});

test('the colour of the beat changes with a beat, but not at once again', () => {
  const random = vi.spyOn(Math, 'random');
  const state = hearing(0);
  const colour = (chance: number, confidence: number, passed: number) => {
    vi.advanceTimersByTime(passed);
    random.mockReturnValue(chance);
    state.beatData = hearing(confidence).beatData;
    return DEFAULT_CUSTOM.indexOf(getBeatColor(DEFAULT_CUSTOM, state));
  };
  // The first call picks a colour even without a beat, and the second keeps it for lack of one.
  // Exactly 100 ms after a change is still too soon, 101 ms is enough.
  expect([colour(0, 0, 0), colour(0.99, 0, 200), colour(0.99, 1, 0), colour(0.5, 1, 100), colour(0.5, 1, 1)])
    .toEqual([0, 0, 6, 6, 3]);
});

test('the S-line lies lower the stronger the music, and the heart always shines', () => {
  // Row places run from 0 at the top to 1 at the bottom. Intensity 0.4 puts the line at 1, the
  // last row; 0.2 puts it at 1 - 0.56 = 0.44, near row 2 at 0.4; 0 puts it at -0.12, out of reach
  // above the top.
  expect([0.4, 0.2, 0].map((intensity) => rowsLit(renderSLineJump, hearing(intensity)))).toEqual([[5], [2], []]);
  const lights: KeyLights = new Map();
  renderHeartJumping(lights, hearing(0.4), config());
  const heart = config().keyPosition[2]![8]!.index;
  expect(lights.get(heart)).toEqual({ intensity: 1, color: [255, 45, 85] });
});

test('sound waves: when they come, how far they reach, when they end', () => {
  const intervals = [[0, 0], [120, 0], [120, 0.5], [200, 1]].map(([tempo, intensity]) =>
    emissionInterval(tempo!, intensity!)
  );
  // No tempo gives 800. The last pair is 120000 / 200 = 600, divided by the largest divisor, 3.
  expect(intervals).toEqual([800, 1000, 500, 200]);
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  const state = hearing(0.8);
  const draw = () => {
    const lights: KeyLights = new Map();
    renderSoundWaves(lights, performance.now(), state, config());
    return lights.size;
  };
  // Waves born in this frame have no radius yet. There are two because 0.8 is above the 0.7 that
  // doubles them.
  expect(draw()).toBe(0);
  expect(state.soundWaves).toHaveLength(2);
  vi.advanceTimersByTime(150);
  // Moving the wall clock must not matter, since waves age by `performance.now()`.
  vi.setSystemTime(0);
  expect(draw()).toBeGreaterThan(5);
  for (let wave = 0; wave < 9; wave++) createContinuousSoundWave(ROWS, COLUMNS, state, config());
  expect(state.soundWaves).toHaveLength(6);
  // One more than the lifetime, as a wave of exactly 2500 ms is still kept.
  vi.advanceTimersByTime(2501);
  updateSoundWaves(state);
  expect(state.soundWaves).toEqual([]);
});

test('silence: after five seconds the keys come up one after another, until one bin is heard', () => {
  const state = createInitialState();
  const detector = createBeatDetector();
  const settings = config({ lightParams: { ...config().lightParams, brightness: 50 } });
  const lit = (passed: number, bin = 0) => {
    vi.advanceTimersByTime(passed);
    const spectrum = new Uint8Array(1024);
    spectrum[105] = bin;
    return computeLightData(spectrum, state, settings, detector)!.filter((level) => level > 0).length;
  };
  // One millisecond short of five seconds the keys are still dark; the next call completes the
  // wait.
  expect([lit(0), lit(4999)]).toEqual([0, 0]);
  const [first, soon, later] = [lit(1), lit(500), lit(1500)];
  expect(first).toBeGreaterThan(0);
  expect(soon).toBeGreaterThan(first);
  expect(later).toBeGreaterThan(soon);
  // A single bin at the value 1 ends the silence and starts the wait anew, so 4000 ms later it is
  // still dark.
  expect([lit(16, 1), lit(4000)]).toEqual([0, 0]);
});

test('the worker waits for a whole configuration, ticks, and changes what it is told', () => {
  const replies: MusicReply[] = [];
  const tell = createMusicWorker((reply) => replies.push(reply));
  const frames = (count = 1) => {
    // Clears earlier replies, so each call returns only the frames of its own spectra.
    replies.length = 0;
    for (let frame = 0; frame < count; frame++)
      tell({ type: 'audio-data', frequencyData: new Uint8Array(1024).fill(100).buffer });
    return replies.flatMap((reply) => (reply.type === 'light-data' ? [reply.data] : []));
  };
  const { heartColor, ...incomplete } = config({ musicMode: 'heartJumping' });
  tell({ type: 'update-config', config: incomplete });
  expect(frames()).toEqual([]);
  // The whole configuration is sent again because nothing of the incomplete one was kept. From
  // here on partial updates are enough.
  tell({ type: 'update-config', config: { ...incomplete, heartColor } });
  const heart = config().keyPosition[2]![8]!.index;
  expect(frames()[0]!.slice(heart, heart + 3)).toEqual([255, 45, 85]);
  tell({ type: 'update-config', config: { heartColor: '#010203' } });
  expect(frames()[0]!.slice(heart, heart + 3)).toEqual([1, 2, 3]);
  tell({ type: 'update-config', config: { musicMode: 'nobody' as never } });
  // An unknown mode still yields a frame, with every channel at 0.
  expect(new Set(frames()[0])).toEqual(new Set([0]));
  tell({ type: 'update-config', config: { keyPositionMaxIndex: 0 } });
  expect(frames()).toEqual([]);

  tell({ type: 'start' });
  tell({ type: 'start' });
  vi.advanceTimersByTime(160);
  // 160 ms at 16 ms a tick make 10; if the first timer had survived the second start, there would
  // be 20.
  expect(replies).toEqual(new Array(10).fill({ type: 'tick' }));
  tell({ type: 'stop' });
  vi.advanceTimersByTime(160);
  expect(replies).toHaveLength(10);
});
