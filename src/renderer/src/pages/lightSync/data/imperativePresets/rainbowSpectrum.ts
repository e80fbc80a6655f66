/*
 * Draws a row of bars that stand on the lower edge, with a margin at both sides. Each bar takes
 * the frequency bin of its own index, and its height in the state moves towards that bin's
 * loudness by the smoothing share in each frame.
 */
import { PresetType, type HybridMusicPreset } from '@/data/presets';
import { edgesOf } from '@/lib/edgesOf';
import { defineParams } from './params';

const { list, readFilled } = defineParams({
  barCount: { name: '柱子数量', type: 'number', default: 32, min: 8, max: 64, step: 4 },
  smoothing: { name: '平滑度', type: 'number', default: 0.2, min: 0.05, max: 0.5, step: 0.05 },
  maxHeight: { name: '最大高度', type: 'number', default: 300, min: 100, max: 500, step: 50 },
});

const MARGIN = 50;
/**
 * Added to each target, so a silent bar still shows as a strip 5 pixels high.
 */
const LOWEST = 5;

/** One bar for each of the lowest frequencies, from red to magenta. */
export const rainbowSpectrumPreset: HybridMusicPreset<{ smoothedHeights: number[] }> = {
  id: 'rainbow-spectrum',
  name: '彩虹频谱条',
  icon: '🌈',
  description: '经典的频谱条效果，低音到高音从左到右排列，颜色渐变呈现完整音频频谱',
  category: PresetType.spectrum.value,
  mode: 'imperative',
  requires: { audio: true },
  params: list,

  setup: (_context, params) => ({ smoothedHeights: Array(readFilled(params).barCount).fill(LOWEST) }),

  render({ width, height, canvas2d }, state, { audio }, params) {
    if (!audio) return;
    const { barCount, smoothing, maxHeight } = readFilled(params);
    // The loop below walks the kept heights, so their number must match the bar count before it
    // starts.
    if (barCount !== state.smoothedHeights.length) state.smoothedHeights = Array(barCount).fill(LOWEST);
    const barWidth = (width - 2 * MARGIN) / barCount;
    for (const [i, old] of state.smoothedHeights.entries()) {
      // At full loudness and a maximum of 300 the target is 305; from 5, smoothing 0.2 brings the
      // bar to 65 in the first frame.
      const target = ((audio.frequencyData[i] ?? 0) / 255) * maxHeight + LOWEST;
      const tall = state.smoothedHeights[i] = old + (target - old) * smoothing;
      // Hues stop short of 300, since a full circle would lead back to red: the last of 32 bars
      // gets about 291.
      canvas2d.fillStyle = `hsl(${(i / barCount) * 300}, 80%, 55%)`;
      const [left, right] = edgesOf(i, barWidth);
      canvas2d.fillRect(MARGIN + left, height - tall, right - left, tall);
    }
  },
};
