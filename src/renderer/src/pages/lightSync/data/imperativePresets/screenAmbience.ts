/*
 * Paints the canvas as a grid of cells coloured from the captured screen. Each frame averages the
 * picture into rows and columns, follows the dominant hue from the last frame, adjusts the
 * colours, blurs them if asked, and fills one rectangle for each cell. Without a screen frame
 * nothing is drawn and the hue is kept.
 */
import { PresetType, type HybridMusicPreset } from '@/data/presets';
import { edgesOf } from '@/lib/edgesOf';
import { adjustColors, averageColors, blurred, equalSpans, followHue } from '@/lib/screenRegions';
import { defineParams } from './params';
import { pictureParams } from './pictureParams';

const params = defineParams(pictureParams);

interface Ambience {
  /** -1 until the first frame. */
  lastDominantHue: number;
}

/** Each key shows the colour of the part of the screen that lies under it. */
export const screenAmbiencePreset: HybridMusicPreset<Ambience> = {
  id: 'screen-ambience',
  name: '屏幕映射',
  icon: '🖥️',
  description: '将屏幕内容实时映射到键盘灯光上，支持多种图像模式和颜色调节',
  category: PresetType.screen.value,
  mode: 'imperative',
  requires: { screen: { regions: 'grid', regionCount: 560, captureRate: 30 } },
  params: params.list,

  setup: () => ({ lastDominantHue: -1 }),

  render({ width, height, canvas2d }, state, { screen }, values) {
    if (!screen) return;
    const settings = params.readFilled(values);
    const { rows, cols, blur } = settings;
    const colors = averageColors(screen.frameData, rows, cols, equalSpans);
    state.lastDominantHue = followHue(state.lastDominantHue, colors);
    // The result is not taken from a return value: later steps read the same array, and the hue
    // was followed on the colours before this step.
    adjustColors(colors, state.lastDominantHue, settings);
    const grid = blur ? blurred(colors, rows, cols) : colors;
    for (let i = 0; i < rows * cols; i++) {
      // Cells run row by row, three numbers each: with 10 columns, cell 23 is row 2, column 3, and
      // its colour starts at entry 69.
      const [left, right] = edgesOf(i % cols, width / cols);
      const [top, bottom] = edgesOf(Math.floor(i / cols), height / rows);
      canvas2d.fillStyle = `hsl(${grid[i * 3]}, ${grid[i * 3 + 1]}%, ${grid[i * 3 + 2]}%)`;
      canvas2d.fillRect(left, top, right - left, bottom - top);
    }
  },
};
