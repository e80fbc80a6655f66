/*
 * Turns the loudness of one frequency band into a change of a shape's properties. Each call weighs
 * and smooths the value, then writes the result into `props`, so callers hand over an object that
 * may be changed. The smoothed value is kept by shape id between calls.
 */
import type { AudioBand, AudioBandData, AudioResponseConfig, ShapeProperties } from '@shared/lightScene';
import { interpolateColor } from '@shared/keyframes';

const toUnit = (value: number) => Math.min(1, Math.max(0, value));

export const getEnergyForBand = (audio: AudioBandData, band: AudioBand): number => audio[band];

/** Changes the properties of one shape after another with the sound. */
export class AudioResponse {
  private readonly smoothedValues = new Map<string, number>();

  forget(): void {
    this.smoothedValues.clear();
  }

  apply(
    shapeId: string,
    props: ShapeProperties,
    config: AudioResponseConfig | undefined,
    audio: AudioBandData | null,
  ): void {
    if (!config?.enabled || config.type === 'none' || !audio) return;
    const { threshold = 0, smoothing = 0, minValue, maxValue, colorMapping } = config;
    const heard = getEnergyForBand(audio, config.frequencyBand) * config.sensitivity;
    // Compared after the sensitivity is applied; a value equal to the threshold still counts.
    const energy = heard < threshold ? 0 : heard;
    const previous = this.smoothedValues.get(shapeId) ?? 0;
    // With smoothing 0.5 and a steady energy of 1 the value goes 0, 0.5, 0.75; with smoothing 0 it
    // follows at once.
    const smoothed = previous + (energy - previous) * (1 - smoothing);
    this.smoothedValues.set(shapeId, smoothed);
    const mapped = minValue + smoothed * (maxValue - minValue);

    if (config.type === 'scale') Object.assign(props, { scaleX: mapped, scaleY: mapped });
    else if (config.type === 'opacity') props.opacity = toUnit(mapped);
    else if (config.type === 'rotation') props.rotation = (props.rotation ?? 0) + mapped;
    else if (config.type === 'position') props.y = (props.y ?? 0) + mapped;
    else if (config.type === 'color' && colorMapping)
      props.fill = interpolateColor(colorMapping.lowColor, colorMapping.highColor, toUnit(smoothed));
  }
}
