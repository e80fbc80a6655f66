import { getThemeGradientColor, mixColors, type ThemeStops } from '@/lib/musicTheme';
import { getBeatColor, type KeyLights, lightKey, scaleColor } from '../lights';
import type { MusicWorkerConfig } from '../protocol';
import type { MusicState } from '../state';

/** A row counts for more than a column: so the light gets a slender tip up and down, and wide wings. */
const ROW_REACH = 1.6;
/** The ring leaves the middle with a beat and crosses the keyboard before the next one, in columns a frame. */
const RING_SPEED = 0.4;
const RING_FADE = 0.975;
/** How sharp the ring is outside, and how long the light behind it lingers, in columns. */
const RING_EDGE = 1.2;
const RING_TRAIL = 3.5;
/** Between the beats the colours of the theme stay just visible. */
const GLOW = 0.1;

/** What the ring gives to a key that stands so far outside it, or inside when negative. */
const ringLight = (outside: number) =>
  outside > 0 ? Math.max(0, 1 - outside / RING_EDGE) : Math.exp(outside / RING_TRAIL);

/**
 * A diamond of light that swells with the music, and a ring in the colour of the beat, which each beat throws outwards.
 * `diagonal` holds the ring: its radius and how bright it is.
 */
export function renderDiagonalExpansion(
  lights: KeyLights,
  centerCol: number,
  centerRow: number,
  stops: ThemeStops,
  state: MusicState,
  config: MusicWorkerConfig,
): void {
  const { ripple: { expansion }, vertical: { targetExpansion: target }, diagonal: ring } = state.multiDirectionalState;
  const isBeat = Object.values(state.beatData).some(({ is_beat }) => is_beat);
  if (isBeat && target > 0)
    Object.assign(ring, { expansion: 0, targetExpansion: Math.min(1, 0.5 + target / config.totalColumns) });
  else
    Object.assign(ring, { expansion: ring.expansion + RING_SPEED, targetExpansion: ring.targetExpansion * RING_FADE });

  const beatColor = getBeatColor(stops, state);
  config.keyPosition.forEach((row, at) => {
    for (const { col, index } of row) {
      const distance = Math.abs(col - centerCol) + ROW_REACH * Math.abs(at - centerRow);
      const core = distance < expansion ? Math.min(1, expansion) * (1 - (distance / expansion) ** 2) : 0;
      const wave = ring.targetExpansion * ringLight(distance - ring.expansion);
      const strength = Math.max(core, wave, GLOW);
      const own = getThemeGradientColor(stops, col / config.totalColumns);
      const color = mixColors(own, beatColor, wave / (wave + core + GLOW));
      lightKey(lights, index, strength, scaleColor(color, strength));
    }
  });
}
