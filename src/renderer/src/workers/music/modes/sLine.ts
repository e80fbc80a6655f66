import { heartCodes } from '@/data/musicModes';
import { getThemeGradientColor, hexToRgb, parseStoredCustomColors } from '@/lib/musicTheme';
import { asymmetricSmoothTransitionWithParams, getAverageBeatIntensity, type KeyLights, lightKey } from '../lights';
import type { MusicWorkerConfig } from '../protocol';
import type { MusicState } from '../state';

/** How far above or below the line a row may lie and still be lit; the keyboard is 1 high. */
const NEAR = 0.1;

/** The newest height of the line comes in at the left and runs on to the right. */
function moveLine(state: MusicState, intensity: number, { lightParams, totalColumns }: MusicWorkerConfig): void {
  const { heartJumpingHistory: held, sLineHistoryBuffer: line } = state;
  const offset = asymmetricSmoothTransitionWithParams(
    held.get('sline_center') ?? 0,
    (intensity - 0.4) * 2.8,
    lightParams.smoothness,
  );
  held.set('sline_center', offset);
  line.unshift(offset);
  if (line.length > totalColumns + 2) line.pop();
}

/** A line that follows the strength of the music and runs over the keyboard. */
export function renderSLineJump(lights: KeyLights, state: MusicState, config: MusicWorkerConfig): void {
  const { keyPosition: rows, totalColumns } = config;
  const intensity = getAverageBeatIntensity(state, config);
  const stops = parseStoredCustomColors(config.themeColor);
  moveLine(state, intensity, config);
  const line = state.sLineHistoryBuffer;
  rows.forEach((row, at) => {
    const place = rows.length === 1 ? 0.5 : at / (rows.length - 1);
    for (const { col, index } of row) {
      const here = 1 + (line[col] ?? 0);
      const next = col + 1 < line.length ? 1 + line[col + 1] : here;
      const distance = Math.max(0, Math.min(here, next) - place, place - Math.max(here, next));
      if (distance <= NEAR) lightKey(lights, index, intensity, getThemeGradientColor(stops, col / totalColumns));
    }
  });
}

/** The same line behind a heart that always shines. */
export function renderHeartJumping(lights: KeyLights, state: MusicState, config: MusicWorkerConfig): void {
  const color = hexToRgb(config.heartColor);
  for (const { code, index } of config.keyPosition.flat())
    if (heartCodes.has(code)) lights.set(index, { intensity: 1, color });
  renderSLineJump(lights, state, config);
}
