/*
 * Draws waving bands of light from a clock alone. Render turns each band into a curve with a
 * gradient, draws the blurred glow on a small surface, enlarges it onto the trail, adds the sharp
 * lines over it, darkens the edges, and copies the trail to the canvas. The trail persists between
 * frames and is faded before new light is added; the glow surface is cleared each time.
 */
import { PresetType, type HybridMusicPreset } from '@/data/presets';
import { newSurface, type Context2d } from '@/lib/surface';
import { defineParams } from './params';
import { fade, newTrail } from './trail';

const { list, read } = defineParams({
  bandCount: { name: '光带数量', type: 'number', default: 5, min: 2, max: 7, step: 1 },
  trailDecay: {
    name: '拖尾强度',
    type: 'number',
    default: 0.18,
    min: 0.05,
    max: 0.5,
    step: 0.01,
    description: '越小拖尾越长，越大响应越清晰',
  },
  glowIntensity: { name: '发光强度', type: 'number', default: 1, min: 0.2, max: 2, step: 0.1 },
  speed: { name: '流动速度', type: 'number', default: 1, min: 0.2, max: 3, step: 0.1 },
});

type Rgb = readonly [number, number, number];

const AURORA_PALETTES: readonly { stroke: Rgb; glow: Rgb }[] = [
  { stroke: [0, 255, 200], glow: [0, 200, 160] },
  { stroke: [130, 0, 255], glow: [100, 0, 200] },
  { stroke: [255, 0, 150], glow: [200, 0, 120] },
  { stroke: [0, 160, 255], glow: [0, 120, 200] },
  { stroke: [255, 200, 0], glow: [200, 160, 0] },
  { stroke: [0, 255, 80], glow: [0, 200, 60] },
  { stroke: [255, 80, 0], glow: [200, 60, 0] },
];

interface Band {
  yRatio: number;
  amplitude: number;
  harmonics: [number, number];
  phaseOffset: number;
  speed: number;
  lineWidth: number;
  rgb: Rgb;
  glowRgb: Rgb;
}

interface Aurora {
  time: number;
  waves: Band[];
  trail: Context2d;
  glow: Context2d;
}

const rgba = (rgb: Rgb, alpha: number) => `rgba(${rgb.join()},${alpha})`;

/**
 * Spreads the bands evenly between 20% and 80% of the height: five lie at 0.2, 0.35, 0.5, 0.65 and
 * 0.8. The lower bound of 1 avoids dividing by zero for a single band. Shapes are random, so each
 * call gives different waves.
 */
const makeBands = (count: number): Band[] => Array.from({ length: count }, (_, i) => {
  const { stroke, glow } = AURORA_PALETTES[i % AURORA_PALETTES.length];
  return {
    yRatio: 0.2 + (0.6 * i) / Math.max(1, count - 1),
    amplitude: 28 + 32 * Math.random(),
    harmonics: [0.35 + 0.2 * Math.random(), 0.18 + 0.12 * Math.random()],
    phaseOffset: (2 * Math.PI * i) / count,
    speed: 0.5 + 0.6 * Math.random(),
    lineWidth: 1.5 + 2.5 * Math.random(),
    rgb: stroke,
    glowRgb: glow,
  };
});

/**
 * Offset in pixels from the band's middle line. The main sine makes two waves across the width;
 * the other two run at 2.3 and 0.7 times its phase, so the shape looks irregular. Its size stays
 * below 1.85 × amplitude, as the harmonics add less than 0.55 and 0.30.
 */
function waveY({ amplitude, harmonics, phaseOffset, speed }: Band, x: number, width: number, time: number): number {
  const p = (4 * Math.PI * x) / width + time * speed + phaseOffset;
  return amplitude * (Math.sin(p) + harmonics[0] * Math.sin(2.3 * p + 1.1) + harmonics[1] * Math.cos(0.7 * p + 2.6));
}

const POINTS = 80;

function bandCurve(band: Band, width: number, height: number, time: number, scale: number): Path2D {
  const y = (x: number) => band.yRatio * height + waveY(band, x, width, time) * scale;
  const curve = new Path2D();
  let lastX = 0;
  let lastY = y(0);
  curve.moveTo(lastX, lastY);
  for (let s = 1; s <= POINTS; s++) {
    const nextX = (s / POINTS) * width;
    const nextY = y(nextX);
    // Each sample serves as a control point and the curve ends halfway to the next one.
    // Neighbouring pieces thus share a tangent at their joint, which leaves no corners.
    curve.quadraticCurveTo(lastX, lastY, (lastX + nextX) / 2, (lastY + nextY) / 2);
    [lastX, lastY] = [nextX, nextY];
  }
  // The last piece stops half a step before the right edge; this closes the gap.
  curve.lineTo(width, lastY);
  return curve;
}

/** A blur costs by the pixel, and a soft light shows no fine detail: it is drawn small and enlarged. */
const GLOW_SCALE = 4;

interface Light {
  curve: Path2D;
  gradient: CanvasGradient;
  width: number;
  alpha: number;
  glow: string;
}

/** The strokes lie beside the surface; only their shadows fall onto it. */
function drawGlow(glow: Context2d, lights: Light[], blur: number): void {
  const { width, height } = glow.canvas;
  // The transform of the previous frame is still set, and clearRect would clear the wrong area
  // under it.
  glow.resetTransform();
  glow.clearRect(0, 0, width, height);
  // Shrinks the curves to this surface and shifts them two of its widths to the left. Shadow
  // offsets ignore the transform, so they bring the shadow back: on a surface 200 wide, x = 400
  // lands at 100 - 400 = -300, and its shadow at 100.
  glow.setTransform(1 / GLOW_SCALE, 0, 0, 1 / GLOW_SCALE, -2 * width, 0);
  glow.shadowOffsetX = 2 * width;
  // Blur ignores the transform too, so it has to be scaled down by hand.
  glow.shadowBlur = blur / GLOW_SCALE;
  glow.lineCap = glow.lineJoin = 'round';
  for (const light of lights) {
    glow.shadowColor = light.glow;
    glow.strokeStyle = light.gradient;
    glow.lineWidth = light.width;
    glow.stroke(light.curve);
  }
}

function drawLines(trail: Context2d, lights: Light[]): void {
  for (const { curve, gradient, width, alpha } of lights) {
    trail.lineCap = trail.lineJoin = 'round';
    trail.strokeStyle = gradient;
    trail.lineWidth = width;
    trail.stroke(curve);
    trail.lineCap = 'butt';
    trail.lineJoin = 'miter';
    // A white core, a quarter as wide but at least half a pixel, lies over the coloured stroke.
    trail.strokeStyle = `rgba(255,255,255,${0.35 * alpha})`;
    trail.lineWidth = Math.max(0.5, 0.25 * width);
    trail.stroke(curve);
  }
}

const EDGE = 0.15;

/** Between the two edges the mask is clear. */
function darkenEdges(trail: Context2d): void {
  const { width, height } = trail.canvas;
  // Each pair runs from the dark edge inwards. With a height of 500, these are 0 to 75 and 500 to
  // 425, so the smaller number is the top of the rectangle. The mask goes onto the trail itself,
  // so it also darkens what earlier frames left there.
  for (const [from, to] of [[0, EDGE * height], [height, (1 - EDGE) * height]]) {
    const mask = trail.createLinearGradient(0, from, 0, to);
    mask.addColorStop(0, 'rgba(0,0,0,0.7)');
    mask.addColorStop(1, 'rgba(0,0,0,0)');
    trail.fillStyle = mask;
    trail.fillRect(0, Math.min(from, to), width, EDGE * height);
  }
}

/** Bands of northern light flow across the keyboard, breathe, and leave fading trails. */
export const neonAuroraPreset: HybridMusicPreset<Aurora> = {
  id: 'neon-aurora',
  name: '🌌 霓虹极光',
  icon: '🌌',
  description: '多条流动极光带，贝塞尔曲线 + 渐变发光 + 拖尾，纯时间驱动氛围动画',
  category: PresetType.ambient.value,
  mode: 'imperative',
  params: list,

  setup({ width, height }, params) {
    const waves = makeBands(Math.round(read(params).bandCount));
    return {
      time: 0,
      waves,
      trail: newTrail(width, height),
      glow: newSurface(width / GLOW_SCALE, height / GLOW_SCALE),
    };
  },

  render({ width, height, canvas2d }, state, { deltaTime }, params) {
    const { bandCount, trailDecay, glowIntensity, speed } = read(params);
    const { trail, glow } = state;
    // The new bands have other shapes and phases, so the trail of the old ones is faded with the
    // full amount.
    if (state.waves.length !== Math.round(bandCount)) {
      state.waves = makeBands(Math.round(bandCount));
      fade(trail, 1);
    }
    state.time += (deltaTime / 1000) * speed;
    // Both waves run from 0 to 1. At speed 1, breathe takes about 7.9 seconds a cycle and shimmer
    // about 3, so the two drift against each other.
    const breathe = (Math.sin(0.8 * state.time) + 1) / 2;
    const shimmer = (Math.sin(2.1 * state.time + 1.3) + 1) / 2;
    // The sum runs from 0.5 to 1 before the intensity is applied. An intensity of 2 can lift it
    // above 1, where CSS colours clamp it.
    const alpha = Math.min(1, 0.5 + 0.35 * breathe + 0.15 * shimmer) * glowIntensity;

    const lights = state.waves.map((band): Light => {
      const gradient = trail.createLinearGradient(0, 0, width, 0);
      // Strength falls to zero at both ends, so the bands dissolve towards the left and right
      // edges.
      const stops = [[0, 0], [0.1, 0.7 * alpha], [0.4, alpha], [0.6, alpha], [0.9, 0.7 * alpha], [1, 0]];
      for (const [at, strength] of stops) gradient.addColorStop(at, rgba(band.rgb, strength));
      return {
        curve: bandCurve(band, width, height, state.time, 1 + 0.5 * breathe),
        gradient,
        width: band.lineWidth * (1 + 0.4 * shimmer) * glowIntensity,
        alpha,
        glow: rgba(band.glowRgb, 0.9 * glowIntensity),
      };
    });

    fade(trail, trailDecay);
    drawGlow(glow, lights, 14 + 18 * breathe);
    trail.drawImage(glow.canvas, 0, 0, width, height);
    drawLines(trail, lights);
    darkenEdges(trail);
    canvas2d.drawImage(trail.canvas, 0, 0);
  },

  cleanup(_context, state) {
    state.waves = [];
  },
};
