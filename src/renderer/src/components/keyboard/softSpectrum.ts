import type { LayoutRow } from '@/data/deviceConfig';
import type { LightColours } from './lightPicture';

/** Lightness, strength and hue from left to right. */
const stops = [
  [0.63, 0.19, 15],
  [0.84, 0.14, 95],
  [0.76, 0.165, 148],
  [0.77, 0.11, 200],
  [0.6, 0.165, 262],
  [0.55, 0.18, 318],
] as const;

function colourAt(share: number): string {
  const place = Math.min(Math.max(share, 0), 1) * (stops.length - 1);
  const at = Math.min(Math.floor(place), stops.length - 2);
  const next = stops[at + 1];
  const [lightness, strength, hue] = stops[at].map((from, part) => from + (next[part] - from) * (place - at));
  return `oklch(${lightness.toFixed(3)} ${strength.toFixed(3)} ${hue.toFixed(1)})`;
}

/** The same colours along a line, for a style sheet. */
export const spectrumLine = `linear-gradient(90deg, ${
  stops.map((_, at) => colourAt(at / (stops.length - 1))).join(', ')
})`;

/** What a board shows of an effect with many colours: a quiet spectrum from left to right. */
export function softSpectrum(layout: readonly LayoutRow[]): LightColours {
  const keys = layout.flat();
  const right = Math.max(...keys.map(({ left, width }) => left + width));
  const bottom = Math.max(...keys.map(({ top, height }) => top + height));
  return keys.map(({ left, top, width, height }) =>
    colourAt(0.92 * (left + width / 2) / right + 0.08 * (top + height / 2) / bottom)
  );
}
