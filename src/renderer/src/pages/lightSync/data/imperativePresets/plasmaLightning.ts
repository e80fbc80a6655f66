/*
 * Draws a pulsing core with bolts around it from the current audio frame. Render eases the bass,
 * packs the frame's values into one Moment, and hands it to the drawing steps: rings, core,
 * spectrum ring, bolts, then the dark edge. They paint on a trail surface that keeps fading
 * remains of earlier frames and is copied to the canvas last. Band loudness is smoothed inside
 * drawBolts, so that step changes state as well as drawing.
 */
import { PresetType, type AudioInput, type HybridMusicPreset } from '@/data/presets';
import { hexToHsl, hsla, hslToRgb, type Hsl } from '@/lib/colors';
import type { Context2d } from '@/lib/surface';
import { defineParams } from './params';
import { fade, newTrail } from './trail';

const { list, read } = defineParams({
  sensitivity: { name: '灵敏度', type: 'number', default: 1.2, min: 0.5, max: 3, step: 0.1 },
  lightningCount: { name: '频段数量', type: 'number', default: 48, min: 16, max: 128, step: 8 },
  coreRadius: { name: '核心半径', type: 'number', default: 80, min: 30, max: 150, step: 5 },
  primaryColor: { name: '闪电主色', type: 'color', default: '#7b2cbf' },
  autoHue: { name: '色彩流转', type: 'boolean', default: true },
});

const FULL = 2 * Math.PI;

interface Plasma {
  /** The loudness of each band, following slowly. */
  smoothed: Float32Array;
  smoothBass: number;
  time: number;
  trail: Context2d;
  lastColor: string;
  baseHsl: Hsl;
}

/** What one frame draws with. */
interface Moment extends Hsl {
  trail: Context2d;
  x: number;
  y: number;
  time: number;
  core: number;
  smoothBass: number;
  sensitivity: number;
  audio: AudioInput;
}

/**
 * Reads the bin at a share of the spectrum from 0 up to 1; an index without data counts as
 * silence. A reading of 128 at sensitivity 1.2 gives 128 / 255 × 1.2 = 0.60, and results above 1
 * are possible.
 */
const loudness = ({ audio, sensitivity }: Moment, share: number) =>
  ((audio.frequencyData[Math.floor(share * audio.binCount)] ?? 0) / 255) * sensitivity;

function strokeArc({ trail, x, y }: Moment, radius: number, from = 0, to = FULL): void {
  trail.beginPath();
  trail.arc(x, y, radius, from, to);
  trail.stroke();
}

/** A colour of this moment, its hue turned and its saturation and lightness changed. */
const tint = ({ h, s, l }: Hsl, turn: number, saturate: number, lighten: number, alpha: number) =>
  hsla((h + turn) % 360, Math.min(100, s + saturate), Math.max(0, Math.min(100, l + lighten)), alpha);

function drawRings(moment: Moment): void {
  const { trail, core, smoothBass } = moment;
  // Bass thickens the outer ring from 3 pixels to 7 when the eased value is 1.
  trail.lineWidth = 3 + 4 * smoothBass;
  trail.strokeStyle = tint(moment, 0, 0, 0, 0.6 + 0.4 * smoothBass);
  strokeArc(moment, core);
  trail.lineWidth = 1.5;
  trail.strokeStyle = tint(moment, 25, 0, 18, 0.22 + 0.28 * smoothBass);
  strokeArc(moment, 0.6 * core);
}

function drawCore(moment: Moment): void {
  const { trail, x, y, time, core, smoothBass, sensitivity, audio } = moment;
  // Keeps the glow inside the inner ring at 0.6 and the spectrum ring from 0.62: a core of 80
  // gives 43.2 against 48 and 49.6.
  const radius = 0.54 * core;
  const energy = Math.min(1.2, (0.9 * audio.bass + 0.5 * audio.mid) * sensitivity);
  const alpha = Math.min(0.5, 0.12 + 0.22 * energy);
  const glow = trail.createRadialGradient(x, y, 0.08 * radius, x, y, radius);
  glow.addColorStop(0, tint(moment, 210, 10, -10, 0.35 * alpha));
  glow.addColorStop(0.55, tint(moment, 10, 12, 10, alpha));
  glow.addColorStop(1, tint(moment, 20, 0, 6, 0));
  trail.fillStyle = glow;
  trail.beginPath();
  trail.arc(x, y, radius, 0, FULL);
  trail.fill();

  const spin = time * (1.6 + 2.2 * smoothBass);
  const half = 0.06 + 0.1 * energy;
  trail.lineWidth = 0.7 + 1.6 * energy;
  for (let k = 0; k < 28; k++) {
    // The sine lets each arc flicker between 20% and 100% of the common strength. In silence that
    // is 0.012 to 0.06, and the faintest arcs are skipped.
    const strength = Math.min(0.42, 0.06 + 0.22 * energy) * (0.6 + 0.4 * Math.sin(3.2 * k + 1.4 * time));
    if (strength <= 0.02) continue;
    const angle = (FULL * k) / 28 + spin;
    const wobble = 0.12 * Math.sin(2.4 * time + 1.7 * k) + 0.06 * Math.sin(3.3 * time + 0.9 * k);
    // Without the wobble this runs from 0.28 to 0.83. The wobble adds at most 0.18 either way, so
    // the share stays at or above 0.10; a negative radius would make arc throw.
    const away = 0.28 + 0.55 * (0.5 + 0.5 * Math.sin(1.1 * time + 0.65 * k)) + wobble;
    trail.strokeStyle = tint(moment, 55 + 2.2 * k, 10, 14, strength);
    strokeArc(moment, radius * away, angle - half, angle + half);
  }
}

function drawSpectrumRing(moment: Moment): void {
  const { trail, x, y, time, core, smoothBass } = moment;
  const inner = 0.62 * core;
  const outer = 0.98 * core;
  // Too thin a ring is left out: the band is 0.36 of the core, so this takes a core of about 5.6
  // pixels or less.
  if (outer <= inner + 2) return;
  const glow = trail.createRadialGradient(x, y, inner, x, y, outer);
  glow.addColorStop(0, tint(moment, 10, 6, 18, 0));
  glow.addColorStop(0.5, tint(moment, 6, 10, 14, Math.min(0.36, 0.1 + 0.32 * smoothBass)));
  glow.addColorStop(1, tint(moment, 2, 0, 10, 0));
  trail.fillStyle = glow;
  trail.beginPath();
  trail.arc(x, y, outer, 0, FULL);
  // Running the inner circle the other way cuts a hole under the nonzero fill rule, so just the
  // ring is filled.
  trail.arc(x, y, inner, 0, FULL, true);
  trail.fill();

  const middle = (inner + outer) / 2;
  const width = Math.max(1, (outer - inner) / 2);
  const spin = time * (0.9 + 1.2 * smoothBass);
  for (let j = 0; j < 72; j++) {
    const value = Math.min(1.2, loudness(moment, j / 72));
    if (value < 0.08) continue;
    const angle = (FULL * j) / 72 + spin;
    const half = 0.04 + 0.18 * value;
    // Shifts each arc by at most 0.4 of half the ring's thickness. With a core of 80, the middle
    // is 64 and width 14.4, so radii stay between 58.2 and 69.8.
    const radius = middle + (0.28 * Math.sin(2.2 * time + 1.35 * j) + 0.12 * Math.sin(3.7 * time + 2.1 * j)) * width;
    trail.lineWidth = 0.8 + 2.2 * value;
    trail.strokeStyle = tint(moment, 34 + 0.8 * j, 10, 18, Math.min(0.45, 0.08 + 0.32 * value));
    strokeArc(moment, radius, angle - half, angle + half);
  }
}

type Point = readonly [number, number];

function drawLightning(
  trail: Context2d,
  [ax, ay]: Point,
  [bx, by]: Point,
  strength: number,
  rgb: readonly number[],
): void {
  const [dx, dy] = [bx - ax, by - ay];
  // Falls back to 1 when both ends coincide, since the length is a divisor below.
  const length = Math.hypot(dx, dy) || 1;
  const alpha = Math.min(1, strength + 0.2);
  trail.beginPath();
  trail.moveTo(ax, ay);
  for (let i = 1; i < 5; i++) {
    const t = i / 5;
    // Pushes the four inner points sideways along the line's normal. The sine is zero at both
    // ends, so the bolt bulges most near its middle: at t = 0.4 and strength 1 the shift is up to
    // 19 pixels. New random values each frame make it crackle.
    const jitter = (Math.random() - 0.5) * 40 * strength * Math.sin(Math.PI * t);
    trail.lineTo(ax + dx * t - (dy / length) * jitter, ay + dy * t + (dx / length) * jitter);
  }
  trail.lineTo(bx, by);
  trail.lineWidth = 4 + 2 * strength;
  trail.strokeStyle = `rgba(${rgb.join()},${0.3 * alpha})`;
  trail.stroke();
  trail.lineWidth = 1.5;
  trail.strokeStyle = `rgba(255,255,255,${0.8 * alpha})`;
  trail.stroke();
}

/** Each band shoots its bolt outwards while it is loud. */
function drawBolts(moment: Moment, smoothed: Float32Array, elapsedTime: number): void {
  const { trail, x, y, core, h, s, l } = moment;
  const rgb = hslToRgb(h, s, l);
  const count = smoothed.length;
  for (let i = 0; i < count; i++) {
    // Closes a quarter of the gap to the current loudness per frame: a jump from 0 to 1 reads
    // 0.25, then 0.4375. It must come before the threshold, or quiet bands would stop following
    // the sound.
    smoothed[i] += (loudness(moment, i / count) - smoothed[i]) * 0.25;
    const strength = smoothed[i];
    if (strength <= 0.15) continue;
    // The whole crown turns slowly, once in about 31 seconds.
    const angle = (FULL * i) / count + 0.0002 * elapsedTime;
    const at = (radius: number): Point => [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
    // Bolts start on the outer ring, and at strength 1 they reach 45% of the surface's height
    // beyond it.
    drawLightning(trail, at(core), at(core + strength * 0.45 * trail.canvas.height), strength, rgb);
  }
}

function darkenEdges({ trail, x, y }: Moment): void {
  const { width, height } = trail.canvas;
  const mask = trail.createRadialGradient(x, y, 0.3 * height, x, y, 0.7 * height);
  mask.addColorStop(0, 'rgba(0,0,0,0)');
  mask.addColorStop(1, 'rgba(0,0,0,0.55)');
  // Under 'lighter', which the bolts were drawn with, black adds nothing and the mask would have
  // no effect.
  trail.globalCompositeOperation = 'source-over';
  trail.fillStyle = mask;
  trail.fillRect(0, 0, width, height);
}

/** A core that pulses with the bass throws lightning in all directions. */
export const plasmaLightningPreset: HybridMusicPreset<Plasma> = {
  id: 'plasma-lightning',
  name: '⚡ 等离子闪电',
  icon: '⚡',
  description: '中央核心随低频脉冲，并向四周劈裂出音频驱动的绚丽等离子闪电',
  category: PresetType.spectrum.value,
  mode: 'imperative',
  requires: { audio: true },
  params: list,

  setup: ({ width, height }, params) => ({
    smoothed: new Float32Array(Math.round(read(params).lightningCount)),
    smoothBass: 0,
    time: 0,
    trail: newTrail(width, height),
    lastColor: '',
    baseHsl: { h: 0, s: 0, l: 0 },
  }),

  render({ width, height, canvas2d }, state, { audio, deltaTime, elapsedTime }, params) {
    // Without audio the frame ends here: the clock stands still and nothing is drawn.
    if (!audio) return;
    const { sensitivity, lightningCount, coreRadius, primaryColor, autoHue } = read(params);
    state.time += deltaTime / 1000;
    if (primaryColor !== state.lastColor) {
      state.baseHsl = hexToHsl(primaryColor);
      state.lastColor = primaryColor;
    }
    // A new band count starts from silence, as old values belong to other frequencies.
    if (state.smoothed.length !== Math.round(lightningCount))
      state.smoothed = new Float32Array(Math.round(lightningCount));
    state.smoothBass += (audio.bass * sensitivity - state.smoothBass) * 0.25;
    const { trail, time, smoothBass, baseHsl } = state;

    // Quiet sound, with a mean level under 0.1, fades the trail with a larger amount, so old bolts
    // don't linger.
    fade(trail, (audio.bass + audio.mid + audio.treble) / 3 < 0.1 ? 0.5 : 0.15);
    // Set anew in each frame, because darkenEdges leaves the trail in 'source-over'.
    trail.globalCompositeOperation = 'lighter';
    trail.lineCap = 'round';
    trail.lineJoin = 'miter';
    const moment: Moment = {
      ...baseHsl,
      h: (baseHsl.h + (autoHue ? 20 * time : 0)) % 360,
      trail,
      x: width / 2,
      y: height / 2,
      time,
      core: coreRadius + 40 * smoothBass,
      smoothBass,
      sensitivity,
      audio,
    };
    drawRings(moment);
    drawCore(moment);
    drawSpectrumRing(moment);
    drawBolts(moment, state.smoothed, elapsedTime);
    // Comes last, so that it dims the far ends of the new bolts too.
    darkenEdges(moment);
    canvas2d.drawImage(trail.canvas, 0, 0);
  },

  cleanup(_context, state) {
    state.smoothed = new Float32Array(0);
  },
};
