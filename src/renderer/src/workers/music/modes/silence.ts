import { getThemeGradientColor, parseStoredCustomColors } from '@/lib/musicTheme';
import { type KeyLights, lightKey, scaleColor } from '../lights';
import type { KeyPosition, MusicWorkerConfig } from '../protocol';

/** From one key to the next, in ms. */
const STEP = 32;
/** How long a key takes to come up or to go out. */
const FADE = 480;
/** All keys shine, and later all rest, for this long. */
const HOLD = 700;
/** Nobody plays: the keyboard glows rather than shines. */
const STRENGTH = 0.55;

let ordered: { of: MusicWorkerConfig['keyPosition']; keys: KeyPosition[] } = { of: [], keys: [] };

/** Column by column from the left, down one and up the next, so that each key is beside the one before. */
function inOrder(rows: MusicWorkerConfig['keyPosition']): KeyPosition[] {
  if (ordered.of === rows) return ordered.keys;
  const keys = rows.flatMap((row, at) => row.map((key) => ({ key, rank: key.col % 2 ? -at : at })))
    .sort((a, b) => a.key.col - b.key.col || a.rank - b.rank).map(({ key }) => key);
  ordered = { of: rows, keys };
  return keys;
}

const smooth = (t: number) => {
  const x = Math.min(1, Math.max(0, t));
  return x * x * (3 - 2 * x);
};

/** In the silence the keys come up one after another, and go out again in the same order. */
export function renderSequentialKeyLighting(lights: KeyLights, elapsed: number, config: MusicWorkerConfig): void {
  const keys = inOrder(config.keyPosition);
  const stops = parseStoredCustomColors(config.themeColor);
  const sweep = keys.length * STEP + FADE;
  const time = elapsed % (2 * (sweep + HOLD));
  keys.forEach(({ col, index }, at) => {
    const start = at * STEP;
    // A frame later, so that the first key is lit from the first moment on.
    const level = smooth((time + STEP - start) / FADE) - smooth((time - sweep - HOLD - start) / FADE);
    if (level <= 0) return;
    const color = getThemeGradientColor(stops, col / (config.totalColumns - 1 || 1));
    lightKey(lights, index, level, scaleColor(color, STRENGTH * level));
  });
}
