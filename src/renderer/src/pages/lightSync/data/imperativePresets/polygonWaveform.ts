/*
 * Draws the sound as one filled outline across the whole canvas, with a height for each sampled
 * frequency. In each frame with audio, the spectrum is sampled and levelled, the heights kept in
 * the state move part of the way towards the new values, and the outline is built from them and
 * filled. The fill is either one colour or a gradient whose hue drifts from frame to frame.
 * Without audio a frame draws nothing and leaves the state as it was.
 */
import { PresetType, type AudioInput, type HybridMusicPreset } from '@/data/presets';
import type { Context2d } from '@/lib/surface';
import { defineParams } from './params';

const { list, read, readFilled } = defineParams({
  pointCount: { name: '点数量', type: 'number', default: 64, min: 32, max: 128, step: 16 },
  smoothing: { name: '平滑度', type: 'number', default: 0.3, min: 0.1, max: 0.8, step: 0.1 },
  amplitudeScale: { name: '振幅倍数', type: 'number', default: 0.5, min: 0.2, max: 1, step: 0.1 },
  normalize: { name: '归一化强度', type: 'number', default: 0.7, min: 0, max: 1, step: 0.1 },
  rainbow: { name: '七彩模式', type: 'boolean', default: false },
  rainbowSpeed: { name: '七彩速度', type: 'number', default: 1, min: 0.2, max: 5, step: 0.2 },
  fillColor: { name: '填充颜色', type: 'color', default: '#50ce78' },
  cornerRadius: { name: '圆滑度', type: 'number', default: 15, min: 0, max: 30, step: 5 },
});

interface Waveform {
  /**
   * Heights in canvas pixels, already scaled, one for each point.
   */
  smoothedValues: number[];
  /**
   * Degrees, kept below 360; it moves only while the rainbow is on.
   */
  hueOffset: number;
}

const SEGMENTS = 3;

/** Low, middle and high tones each reach up by their own loudest point, as far as `strength` says. */
function normalized({ frequencyData, binCount }: AudioInput, count: number, strength: number): number[] {
  const raw = Array.from({ length: count }, (_, i) => frequencyData[Math.floor((i / count) * binCount)] ?? 0);
  const size = Math.floor(count / SEGMENTS);
  // The last segment also takes what the division leaves over: with 64 points the size is 21, and
  // point 63 would fall into a fourth segment without the cap.
  const segmentOf = (i: number) => Math.min(SEGMENTS - 1, Math.floor(i / size));
  const loudest = Array<number>(SEGMENTS).fill(0);
  raw.forEach((value, i) => {
    loudest[segmentOf(i)] = Math.max(loudest[segmentOf(i)], value);
  });
  // A blend of the plain value and the one stretched so that its segment's loudest point reaches
  // 255. With value 100, loudest 200 and strength 0.7 that is 30 + 89.25 = 119.25. A silent
  // segment divides by 255 instead of 0.
  return raw.map((value, i) => value * (1 - strength) + value * (255 / (loudest[segmentOf(i)] || 255)) * strength);
}

function drawOutline(canvas2d: Context2d, heights: number[], round: boolean): void {
  const { width, height } = canvas2d.canvas;
  const points = heights.map((value, i) => [(i * width) / (heights.length - 1), height - value]);
  canvas2d.beginPath();
  canvas2d.moveTo(0, height);
  if (round && points.length > 2) {
    canvas2d.lineTo(points[0][0], points[0][1]);
    for (let i = 1; i < points.length; i++) {
      const [[ax, ay], [bx, by]] = [points[i - 1], points[i]];
      // Each sample is the control point and the curve ends halfway to the next, so the joints are
      // smooth but peaks are blunted: a peak of 90 between two zeros is drawn 67.5 high.
      canvas2d.quadraticCurveTo(ax, ay, (ax + bx) / 2, (ay + by) / 2);
    }
    const [x, y] = points[points.length - 1];
    canvas2d.lineTo(x, y);
  } else {
    for (const [x, y] of points) canvas2d.lineTo(x, y);
  }
  canvas2d.lineTo(width, height);
  canvas2d.closePath();
}

function rainbowFill(canvas2d: Context2d, hue: number, lightness: number): CanvasGradient {
  const gradient = canvas2d.createLinearGradient(0, 0, canvas2d.canvas.width, 0);
  // Three hues 120 degrees apart at the left, middle and right; from hue 300 they are 300, 60 and
  // 180.
  for (const i of [0, 1, 2]) gradient.addColorStop(i / 2, `hsl(${(hue + 120 * i) % 360}, 100%, ${lightness}%)`);
  return gradient;
}

/** The sound as a chain of mountains. */
export const polygonWaveformPreset: HybridMusicPreset<Waveform> = {
  id: 'polygon-waveform',
  name: '波形山峰',
  icon: '🏔️',
  description: '流动的音频波形，呈现连续的山峰效果',
  category: PresetType.spectrum.value,
  mode: 'imperative',
  requires: { audio: true },
  params: list,

  setup: (_context, params) => ({ smoothedValues: Array(readFilled(params).pointCount).fill(0), hueOffset: 0 }),

  render({ height, canvas2d }, state, { audio }, params) {
    if (!audio) return;
    const { pointCount, smoothing, amplitudeScale, fillColor } = readFilled(params);
    const { normalize, rainbow, rainbowSpeed, cornerRadius } = read(params);
    const values = normalized(audio, pointCount, normalize);
    // Built anew from the current points, so a changed point count needs no reset: added points
    // rise from 0. With a target of 100 and smoothing 0.3, a height goes 0, 30, 51.
    state.smoothedValues = values.map((value, i) => {
      const old = state.smoothedValues[i] ?? 0;
      return old + ((value / 255) * height * amplitudeScale - old) * smoothing;
    });
    // The radius works as a switch here: 0 gives straight edges, anything above it the curved
    // outline.
    drawOutline(canvas2d, state.smoothedValues, cornerRadius > 0);
    if (rainbow) {
      state.hueOffset = (state.hueOffset + rainbowSpeed) % 360;
      // The mean of the levelled values as a share of 255, which takes the lightness from 40% in
      // silence up to 65%.
      const energy = values.reduce((sum, value) => sum + value, 0) / (pointCount * 255);
      canvas2d.fillStyle = rainbowFill(canvas2d, state.hueOffset, 40 + energy * 25);
    } else {
      canvas2d.fillStyle = fillColor;
    }
    canvas2d.fill();
  },
};
