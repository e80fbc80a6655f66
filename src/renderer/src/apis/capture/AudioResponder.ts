/*
 * Works out which properties of a shape the sound changes. The chosen band is scaled, gated,
 * smoothed against the shape's previous value and spread between `minValue` and `maxValue`; the
 * config's type then decides which property gets the number. The memory hangs on the element
 * object itself, so a shape must be passed as the same object each time.
 */
import { hexToRgb } from '@/lib/musicTheme';
import type { AudioBandData, AudioResponseConfig } from '@shared/lightScene';

export type PropertyUpdates = Partial<
  Record<'scaleX' | 'scaleY' | 'opacity' | 'rotation' | 'y', number> & { fill: string }
>;

function mix(low: string, high: string, value: number): string {
  const end = hexToRgb(high);
  // 0 gives the low colour and 1 the high one; halfway from black to white is rgb(128, 128, 128).
  return `rgb(${hexToRgb(low).map((start, at) => Math.round(start + (end[at] - start) * value)).join(', ')})`;
}

const vertical: unknown[] = ['vertical', 'y'];
const horizontal: unknown[] = ['horizontal', 'x'];

function updatesOf({ type, scaleDirection, colorMapping }: AudioResponseConfig, value: number): PropertyUpdates {
  switch (type) {
    case 'scale':
      // Each axis is left out only for the other's direction, so a missing or unknown direction
      // scales both.
      return {
        ...(horizontal.includes(scaleDirection) ? {} : { scaleY: value }),
        ...(vertical.includes(scaleDirection) ? {} : { scaleX: value }),
      };
    case 'opacity':
      return { opacity: Math.min(1, Math.max(0, value)) };
    case 'rotation':
      return { rotation: value };
    case 'position':
      return { y: value };
    case 'color':
      return colorMapping ? { fill: mix(colorMapping.lowColor, colorMapping.highColor, value) } : {};
    default:
      return {};
  }
}

/** Turns loudness into properties of shapes, each with a memory of its own. */
export class AudioResponder {
  private smoothedValues = new WeakMap<object, number>();

  forget(): void {
    this.smoothedValues = new WeakMap();
  }

  respond(element: object, config: AudioResponseConfig, data: AudioBandData | null): PropertyUpdates {
    if (!config.enabled || !data) return {};
    const { frequencyBand, sensitivity, threshold = 0, smoothing = 0, minValue, maxValue } = config;
    const band = (['bass', 'mid', 'treble'] as const).find((name) => name === frequencyBand) ?? 'average';
    const heard = data[band] * sensitivity;
    const energy = heard < threshold ? 0 : heard;
    // A shape heard for the first time starts at its energy, without a ramp. Later, a previous 0.2
    // and an energy of 0.6 at a smoothing of 0.5 give 0.4, which becomes 1.4 between 1 and 2.
    const smoothed = (this.smoothedValues.get(element) ?? energy) * smoothing + energy * (1 - smoothing);
    this.smoothedValues.set(element, smoothed);
    return updatesOf(config, minValue + smoothed * (maxValue - minValue));
  }
}
