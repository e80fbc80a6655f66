import type { Rgb } from '@/data/musicThemes';
import type { ThemeStops } from '@/lib/musicTheme';
import type { LightParams, MusicWorkerConfig } from './protocol';
import { bands } from './beatDetector';
import type { MusicState } from './state';

interface KeyLight {
  /** Only decides who wins. */
  intensity: number;
  color: Rgb;
}

/** The lit keys of a frame, by their place in it. */
export type KeyLights = Map<number, KeyLight>;

/** Where several drawings meet, the strongest one is seen. */
export function lightKey(lights: KeyLights, index: number, intensity: number, color: Rgb): void {
  const held = lights.get(index);
  if (!held || held.intensity < intensity) lights.set(index, { intensity, color });
}

export function scaleColor(color: Rgb, factor: number): Rgb {
  const level = (channel: number) => Math.min(255, Math.round(channel * factor));
  return [level(color[0]), level(color[1]), level(color[2])];
}

export const amplitudes = ({ lowAmplitude, midAmplitude, highAmplitude }: LightParams) => ({
  low: lowAmplitude / 100,
  mid: midAmplitude / 100,
  high: highAmplitude / 100,
});

/** How strongly the music beats at this moment. */
export function getAverageBeatIntensity({ beatData }: MusicState, { lightParams }: MusicWorkerConfig): number {
  const factors = amplitudes(lightParams);
  return bands.reduce((sum, band) => sum + beatData[band].confidence * factors[band], 0) / bands.length;
}

/** Moves towards the target, by default faster up than down. At smoothness 0 nothing moves. */
export function asymmetricSmoothTransitionWithParams(
  current: number,
  target: number,
  smoothness: number,
  expandFactor = 0.3,
  contractFactor = 0.15,
): number {
  const delta = target - current;
  return current + (delta * (delta > 0 ? expandFactor : contractFactor) * smoothness) / 100;
}

/** In ms. */
const MIN_COLOR_CHANGE_INTERVAL = 100;

const getRandomThemeColor = (stops: ThemeStops): Rgb => stops[Math.floor(Math.random() * stops.length)];

/** One colour of the theme, which changes with the beat. */
export function getBeatColor(stops: ThemeStops, state: MusicState): Rgb {
  const isBeat = state.beatSync.inBeatTransition || bands.some((band) => state.beatData[band].is_beat);
  const now = performance.now();
  if (isBeat && now - state.lastBeatColorChangeTime > MIN_COLOR_CHANGE_INTERVAL) {
    state.currentBeatColor = getRandomThemeColor(stops);
    state.lastBeatColorChangeTime = now;
  }
  return state.currentBeatColor ??= getRandomThemeColor(stops);
}
