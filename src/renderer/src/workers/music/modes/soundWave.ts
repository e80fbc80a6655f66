/*
 * Keeps a short list of circular waves in the state and draws them on the keys. `renderSoundWaves`
 * first adds waves when the last one is old enough, then derives each radius from the wave's age
 * and draws those still within their limits. It does not remove old waves: `updateSoundWaves` does
 * that, by age alone. Both compare start times from `performance.now()`, so the `now` passed in
 * has to come from the same clock.
 */
import { getThemeGradientColor, parseStoredCustomColors } from '@/lib/musicTheme';
import { amplitudes, getAverageBeatIntensity, type KeyLights, lightKey, scaleColor } from '../lights';
import type { KeyPosition, MusicWorkerConfig } from '../protocol';
import type { MusicState, SoundWave } from '../state';

const SOUND_WAVE = {
  maxWaves: 6,
  baseSpeed: 0.012,
  baseDecay: 0.92,
  maxLifetime: 2500,
  intensityMultiplier: 1.4,
  waveCount: 3,
};
/**
 * Points at or below this strength light no key.
 */
const FAINT = 0.2;

const within = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

export function createContinuousSoundWave(
  totalRows: number,
  totalCols: number,
  state: MusicState,
  config: MusicWorkerConfig,
): void {
  const factors = amplitudes(config.lightParams);
  const drawn = Math.random() * (factors.low + factors.mid + factors.high);
  // The louder a band is set, the more often it is drawn. With factors 1, 0.5 and 0.5, a draw of
  // 1.2 out of 2 is past low but below 1.5, so it gives mid. If all are 0 the result is high with
  // factor 0, a wave that never grows and so is never drawn.
  const band = drawn < factors.low ? 'low' : drawn < factors.low + factors.mid ? 'mid' : 'high';
  const factor = factors[band];
  const start = { low: 0, mid: totalCols / 3, high: (2 * totalCols) / 3 }[band];
  // Each band has its own third of the columns: of 19, mid with a random 0.5 gives 6.33 + 3.17, so
  // column 9.
  const x = Math.floor(start + (Math.random() * totalCols) / 3);
  // 120 BPM is normal speed, and so is an unknown tempo.
  const tempo = state.averageBPM > 0 ? within(state.averageBPM / 120, 0.5, 2.5) : 1;
  state.soundWaves.push({
    x,
    y: Math.floor(Math.random() * totalRows),
    startTime: performance.now(),
    intensity: SOUND_WAVE.intensityMultiplier * within(1 + getAverageBeatIntensity(state, config), 0.8, 2) * factor,
    color: getThemeGradientColor(parseStoredCustomColors(config.themeColor), x / totalCols),
    maxRadius: Math.max(totalRows, totalCols) * 0.6 * factor,
    currentRadius: 0,
    speed: SOUND_WAVE.baseSpeed * tempo * factor,
    decay: SOUND_WAVE.baseDecay,
    waveCount: SOUND_WAVE.waveCount,
    phase: Math.random() * 2 * Math.PI,
  });
  // Waves are added one at a time at the end, so dropping a single one from the front keeps the
  // limit and removes the oldest.
  if (state.soundWaves.length > SOUND_WAVE.maxWaves) state.soundWaves.shift();
}

/** Lets go of the waves that have run out. */
export function updateSoundWaves(state: MusicState): void {
  const now = performance.now();
  const living = state.soundWaves.filter(({ startTime }) => now - startTime <= SOUND_WAVE.maxLifetime);
  if (living.length < state.soundWaves.length) state.soundWaves = living;
}

/** The time between two waves: by the tempo, and shorter the stronger the music beats. */
export function emissionInterval(averageBPM: number, intensity: number): number {
  // 120 BPM gives 1000 ms and anything above 300 BPM stays at 400. An intensity of 0.5 then halves
  // the result.
  const interval = averageBPM > 0 ? Math.max(400, 120_000 / averageBPM) : 800;
  return interval / within(1 + 2 * intensity, 0.5, 3);
}

/** 1, or more right after a beat. */
function boost(
  { inBeatTransition, transitionStartTime, transitionDuration }: MusicState['beatSync'],
  now: number,
  most: number,
) {
  // Falls in a straight line over the transition: with `most` 0.5 it is 1.5 at the start, 1.25
  // halfway and 1 at the end.
  return inBeatTransition ? 1 + (1 - (now - transitionStartTime) / transitionDuration) * most : 1;
}

/** The key that stands nearest to this column, if it is near enough. */
function keyNear(row: readonly KeyPosition[], column: number): KeyPosition | undefined {
  let nearest: KeyPosition | undefined;
  let least = 2;
  for (const key of row) {
    const distance = Math.abs(key.col - column);
    // Only keys less than two columns away count, and of two equally near the earlier in the row
    // wins.
    if (distance >= least) continue;
    nearest = key;
    least = distance;
  }
  return nearest;
}

function drawWave(
  lights: KeyLights,
  wave: SoundWave,
  current: number,
  texture: number,
  config: MusicWorkerConfig,
): void {
  const { keyPosition: rows, totalColumns } = config;
  const { x, y, currentRadius: radius, color, decay, phase, waveCount } = wave;
  // At the centre of a wave without a radius, the division below would be 0 / 0.
  if (radius === 0) return;
  const [top, bottom] = [Math.max(0, Math.floor(y - radius)), Math.min(rows.length - 1, Math.ceil(y + radius))];
  const [left, right] = [Math.max(0, Math.floor(x - radius)), Math.min(totalColumns - 1, Math.ceil(x + radius))];
  for (let atY = top; atY <= bottom; atY++) {
    for (let atX = left; atX <= right; atX++) {
      const distance = Math.hypot(atX - x, atY - y);
      // The box around the wave has corners that lie outside the circle.
      if (distance > radius) continue;
      const ring = Math.abs(Math.sin((distance / radius) * waveCount * 2 * Math.PI + phase));
      // The ring only moves the strength between half and full, so the troughs are never dark. The
      // decay takes 8% per unit of distance, leaving about 0.66 at 5.
      const point = current * (0.5 * ring + 0.5) * texture * decay ** distance;
      // Wave rows count from the bottom, while `rows` starts at the top.
      const key = point > FAINT ? keyNear(rows[rows.length - 1 - atY], atX) : undefined;
      if (key) lightKey(lights, key.index, point, scaleColor(color, point));
    }
  }
}

/** Rings that spread from where a band of the sound has its place. */
export function renderSoundWaves(lights: KeyLights, now: number, state: MusicState, config: MusicWorkerConfig): void {
  const [rows, columns] = [config.keyPosition.length, config.totalColumns];
  const intensity = getAverageBeatIntensity(state, config);
  // With no wave in the list the difference is infinite, so the first one comes at once.
  if (now - (state.soundWaves.at(-1)?.startTime ?? -Infinity) > emissionInterval(state.averageBPM, intensity)) {
    for (let wave = intensity > 0.7 ? 2 : 1; wave > 0; wave--) createContinuousSoundWave(rows, columns, state, config);
  }
  for (const wave of state.soundWaves) {
    const age = now - wave.startTime;
    const progress = age / SOUND_WAVE.maxLifetime;
    // Taken from the age and not added up, so the frame rate does not change how fast a wave
    // spreads.
    wave.currentRadius = wave.speed * age;
    // Such a wave is skipped but stays in the list, where its start time still counts for the
    // interval above.
    if (progress > 1 || wave.currentRadius > wave.maxRadius) continue;
    const current = wave.intensity + (1 - progress) ** 2 + boost(state.beatSync, now, 0.5);
    drawWave(lights, wave, current, boost(state.beatSync, now, 0.3), config);
  }
}
