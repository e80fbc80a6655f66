/*
 * Draws the spectrum as columns. Each frame computes a target height per column, blurs it with its
 * neighbours, and moves the height remembered in the state towards it; each key then shows how far
 * that height rises above the rows below it.
 */
import { getThemeGradientColor, parseStoredCustomColors } from '@/lib/musicTheme';
import { perBand } from '../beatDetector';
import { amplitudes, asymmetricSmoothTransitionWithParams, lightKey, type KeyLights, scaleColor } from '../lights';
import type { MusicWorkerConfig } from '../protocol';
import type { MusicState } from '../state';
import { calculateDynamicSpectrumHeight } from './columnHeight';

function targetHeights({ beatData }: MusicState, { totalColumns, keyPosition, lightParams }: MusicWorkerConfig) {
  const factors = amplitudes(lightParams);
  const heard = perBand((band) => beatData[band].confidence);
  // The unweighted values decide how the bands share the row, the weighted ones how high the
  // columns get.
  const weighted = perBand((band) => heard[band] * factors[band]);
  const targets = Float32Array.from(
    { length: totalColumns },
    (_, column) => calculateDynamicSpectrumHeight(column / totalColumns, weighted, keyPosition.length, heard),
  );
  // An outer column stands in for its missing neighbour, so the shares still add up to 1.
  return targets.map((own, column) =>
    0.2 * (targets[column - 1] ?? own) + 0.6 * own + 0.2 * (targets[column + 1] ?? own)
  );
}

/** Columns that grow from the bottom row, low sounds at the left. */
export function renderWaveformJumping(lights: KeyLights, state: MusicState, config: MusicWorkerConfig): void {
  const { keyPosition, totalColumns, lightParams: { smoothness } } = config;
  const stops = parseStoredCustomColors(config.themeColor);
  const targets = targetHeights(state, config);
  const heights = state.spectrumHeightHistory;
  keyPosition.forEach((row, at) => {
    const floor = keyPosition.length - 1 - at;
    for (const { col, index } of row) {
      const height = asymmetricSmoothTransitionWithParams(
        heights.get(col) || targets[col],
        targets[col],
        smoothness,
        0.1,
        0.01,
      );
      // The height belongs to the column, so the step is taken once for each key in it, not once
      // per frame.
      heights.set(col, height);
      // A height of 2.5 gives 2.5, 1.5 and 0.5 from the bottom row up, and nothing above.
      const brightness = height - floor;
      if (brightness <= 0) continue;
      lightKey(lights, index, brightness, scaleColor(getThemeGradientColor(stops, col / totalColumns), brightness));
    }
  });
}
