/*
 * Draws two light patterns whose reach follows the average beat intensity. Both first let `expand`
 * move the reach kept in the state by one step, so each rendered frame advances it once. The one
 * from the middle then hands over to `renderDiagonalExpansion`, which reads reach and target from
 * that same state; the one from the ends uses the returned reach directly.
 */
import { getThemeGradientColor, parseStoredCustomColors } from '@/lib/musicTheme';
import {
  asymmetricSmoothTransitionWithParams,
  getAverageBeatIntensity,
  type KeyLights,
  lightKey,
  scaleColor,
} from '../lights';
import type { MusicWorkerConfig } from '../protocol';
import type { MusicState } from '../state';
import { renderDiagonalExpansion } from './diagonalExpansion';

/**
 * Turns NaN, infinities and negatives into 0. The reach feeds the next frame, so a single NaN
 * would otherwise stay for good.
 */
const sound = (value: number) => (Number.isFinite(value) && value > 0 ? value : 0);

/** How far the light reaches now, in columns. */
function expand(state: MusicState, config: MusicWorkerConfig): number {
  const { ripple, vertical } = state.multiDirectionalState;
  const target = sound(getAverageBeatIntensity(state, config) * config.totalColumns);
  ripple.expansion = sound(asymmetricSmoothTransitionWithParams(
    sound(ripple.expansion),
    target,
    config.lightParams.smoothness,
    0.25,
    0.15,
  ));
  // The unsmoothed target is kept as well, because the ring of the diagonal pattern takes its
  // brightness from it on a beat.
  vertical.targetExpansion = target;
  return ripple.expansion;
}

/** The light bursts out of the middle of the keyboard. */
export function renderMultiDirectionalExpansion(lights: KeyLights, state: MusicState, config: MusicWorkerConfig): void {
  const middle = config.keyPosition.flat().find(({ code }) => code === 'KeyH');
  // Without a KeyH the middle column is used: 9 of 19.
  const centerCol = middle?.col ?? Math.floor(config.totalColumns / 2);
  const centerRow = Math.floor(config.keyPosition.length / 2);
  // Must run before the drawing, which only reads the reach from the state.
  expand(state, config);
  renderDiagonalExpansion(lights, centerCol, centerRow, parseStoredCustomColors(config.themeColor), state, config);
}

/** The light comes from both ends of each row. */
export function renderRowBeatColumns(lights: KeyLights, state: MusicState, config: MusicWorkerConfig): void {
  const expansion = expand(state, config);
  const stops = parseStoredCustomColors(config.themeColor);
  if (expansion === 0) return;
  for (const row of config.keyPosition) {
    const columns = row.map(({ col }) => col);
    const [minCol, maxCol] = [Math.min(...columns), Math.max(...columns)];
    for (const { col, index } of row) {
      const distance = Math.min(col - minCol, maxCol - col);
      if (distance >= expansion) continue;
      // With a reach of 4, the keys at distance 0, 1 and 2 from the nearer end get 1, 0.811 and
      // 0.565.
      const factor = 1 - (distance / expansion) ** 1.2;
      // A row whose only key is in column 0 would otherwise divide by zero.
      lightKey(lights, index, factor, scaleColor(getThemeGradientColor(stops, col / (maxCol || 1)), factor));
    }
  }
}
