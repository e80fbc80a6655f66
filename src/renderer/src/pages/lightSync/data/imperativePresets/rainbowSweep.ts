/*
 * Fills the canvas with tilted bars that run through the hues and slide sideways. The sizes depend
 * on the canvas, the bar count and the angle; they are computed in setup, kept in the state, and
 * computed again when one of the two settings changes. Each frame derives the shift from the
 * elapsed time and places each bar by itself, wrapped around the length of the pattern.
 */
import { PresetType, type HybridMusicPreset } from '@/data/presets';
import { defineParams } from './params';

const { list, read } = defineParams({
  speed: { name: '流动速度', type: 'number', default: 1, min: 0.1, max: 5, step: 0.1 },
  direction: {
    name: '流动方向',
    type: 'select',
    default: 'right',
    options: [
      { label: '向右', value: 'right' },
      { label: '向左', value: 'left' },
    ],
  },
  opacity: { name: '整体透明度', type: 'number', default: 0.9, min: 0.5, max: 1, step: 0.05 },
  saturation: { name: '色彩饱和度', type: 'number', default: 85, min: 50, max: 100, step: 5 },
  brightness: { name: '亮度', type: 'number', default: 60, min: 40, max: 80, step: 5 },
  barCount: { name: '彩虹条数', type: 'number', default: 40, min: 20, max: 80, step: 5 },
  angle: { name: '倾斜角度', type: 'number', default: 20, min: 0, max: 45, step: 5 },
});

interface Sweep {
  barCount: number;
  angle: number;
  layout: Layout;
}

type Layout = ReturnType<typeof computeLayout>;

const radians = (degrees: number) => (degrees * Math.PI) / 180;

function computeLayout(width: number, height: number, barCount: number, angle: number) {
  // How far a tilted edge moves sideways over the full height; at 45 degrees it equals the height.
  const leftOffset = height * Math.tan(radians(angle));
  // Half as wide again as needed to span canvas and slant. Width 800, height 200, 45 degrees and
  // 40 bars give 1000 / 40 * 1.5 = 37.5, and a pattern of 1500.
  const barWidth = ((width + leftOffset) / barCount) * 1.5;
  return {
    leftOffset,
    barWidth,
    /** The pattern repeats after this length. */
    totalWidth: barCount * barWidth,
    totalBars: Math.ceil(barCount * 1.5),
    barHeight: height * 2.5,
  };
}

/** Slanted bars of all colours pass by without end. */
export const rainbowSweepPreset: HybridMusicPreset<Sweep> = {
  id: 'rainbow-sweep',
  name: '彩虹扫光',
  icon: '🌈',
  description: '连续流动的彩虹渐变效果，屏幕始终被柔和的彩虹色填满',
  category: PresetType.ambient.value,
  mode: 'imperative',
  params: list,

  setup({ width, height }, params) {
    const { barCount, angle } = read(params);
    return { barCount, angle, layout: computeLayout(width, height, barCount, angle) };
  },

  render({ width, height, canvas2d }, state, { elapsedTime }, params) {
    const { speed, direction, opacity, saturation, brightness, barCount, angle } = read(params);
    if (barCount !== state.barCount || Math.abs(angle - state.angle) > 0.1) {
      Object.assign(state, { barCount, angle, layout: computeLayout(width, height, barCount, angle) });
    }
    const { leftOffset, barWidth, totalWidth, totalBars, barHeight } = state.layout;
    // Taken from the time and not added up per frame, so the pace does not depend on the frame
    // rate.
    const offset = (elapsedTime * speed * 0.1) % totalWidth;
    const shift = (direction || 'right') === 'right' ? offset : totalWidth - offset;
    canvas2d.save();
    canvas2d.globalAlpha = opacity;
    for (let i = 0; i < totalBars; i++) {
      // Bars i and i + barCount have the same hue and stand one pattern length apart before the
      // wrap, so the colours run on across the seam.
      const x = ((i * barWidth - leftOffset + shift) % totalWidth) - leftOffset;
      canvas2d.fillStyle = `hsl(${((i % barCount) / barCount) * 360}, ${saturation}%, ${brightness}%)`;
      canvas2d.translate(x, height / 2);
      canvas2d.rotate(radians(angle));
      canvas2d.fillRect(-barWidth / 2, -barHeight / 2, barWidth, barHeight);
      // The next bar's translate must start from the canvas origin again; otherwise the shifts and
      // turns would add up.
      canvas2d.resetTransform();
    }
    canvas2d.restore();
  },
};
