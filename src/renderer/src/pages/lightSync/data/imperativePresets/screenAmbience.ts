import { PresetType, type HybridMusicPreset, type ScreenFrame } from '@/data/presets';
import { defineParams, type Values } from './params';

const params = defineParams({
  pictureMode: {
    name: '图像模式', type: 'select', default: 'Vivid',
    options: [
      { label: '标准', value: 'Standard' }, { label: '电影', value: 'Cinema' }, { label: '黑白', value: 'Mono' },
      { label: '鲜艳', value: 'Vivid' }, { label: '主色调', value: 'Dominant' },
    ],
  },
  hueShift: { name: '色相偏移', type: 'number', default: 0, min: -180, max: 180, step: 10 },
  brightness: { name: '亮度', type: 'number', default: 0, min: -100, max: 100, step: 10 },
  saturation: { name: '饱和度', type: 'number', default: 0, min: -100, max: 100, step: 10 },
  blur: { name: '模糊', type: 'boolean', default: false },
  cols: { name: '列数', type: 'number', default: 28, min: 8, max: 64, step: 4 },
  rows: { name: '行数', type: 'number', default: 20, min: 5, max: 40, step: 5 },
});

type Settings = Values<typeof params.table>;

interface Ambience {
  /** -1 until the first frame. */
  lastDominantHue: number;
}

/** Hue, saturation and lightness of each region, one after another in rows. */
type Grid = Float64Array;

const clamp = (percent: number) => Math.max(0, Math.min(100, percent));

function rgbToHsl(r: number, g: number, b: number): [number, number, number] {
  const max = Math.max(r, g, b) / 255;
  const min = Math.min(r, g, b) / 255;
  const delta = max - min;
  const lightness = (max + min) / 2;
  if (delta === 0) return [0, 0, Math.round(lightness * 100)];
  const saturation = delta / (1 - Math.abs(2 * lightness - 1));
  const [red, green, blue] = [r / 255, g / 255, b / 255];
  const sector = max === red ? ((green - blue) / delta) % 6 : max === green ? (blue - red) / delta + 2 : (red - green) / delta + 4;
  const hue = Math.round(sector * 60);
  return [hue < 0 ? hue + 360 : hue, Math.round(saturation * 100), Math.round(lightness * 100)];
}

/** The pixels of each region along one side. */
function spans(size: number, count: number): [number, number][] {
  const step = size / count;
  return Array.from({ length: count }, (_, i) => {
    const start = Math.floor(i * step);
    return [start, Math.min(Math.floor(start + step), size)];
  });
}

function averages({ data, width, height }: ScreenFrame, rows: number, cols: number): Grid {
  const grid = new Float64Array(rows * cols * 3);
  const columns = spans(width, cols);
  let cell = 0;
  for (const [top, bottom] of spans(height, rows)) {
    for (const [left, right] of columns) {
      const sum = [0, 0, 0];
      for (let y = top; y < bottom; y++) {
        for (let at = (y * width + left) * 4; at < (y * width + right) * 4; at += 4) {
          sum[0] += data[at];
          sum[1] += data[at + 1];
          sum[2] += data[at + 2];
        }
      }
      const pixels = (bottom - top) * (right - left);
      if (pixels > 0) grid.set(rgbToHsl(sum[0] / pixels, sum[1] / pixels, sum[2] / pixels), cell);
      cell += 3;
    }
  }
  return grid;
}

/** The hue of the most colourful region that is not dark. */
function dominantHue(grid: Grid): number {
  let best = 0;
  let highest = 0;
  for (let at = 0; at < grid.length; at += 3) {
    if (grid[at + 2] <= 30 || grid[at + 1] <= highest) continue;
    best = at;
    highest = grid[at + 1];
  }
  return grid[best];
}

function analyzeRegions(frame: ScreenFrame, settings: Settings, state: Ambience): Grid {
  const grid = averages(frame, settings.rows, settings.cols);
  const hue = dominantHue(grid);
  state.lastDominantHue = state.lastDominantHue === -1 ? hue : state.lastDominantHue + Math.sign(hue - state.lastDominantHue);
  const { pictureMode, hueShift, brightness, saturation } = settings;
  for (let at = 0; at < grid.length; at += 3) {
    if (pictureMode === 'Mono') grid[at + 1] = 0;
    if (pictureMode === 'Vivid') grid[at + 1] = Math.min(100, grid[at + 1] + 10);
    if (pictureMode === 'Cinema') grid[at + 1] = Math.max(0, grid[at + 1] - 10);
    if (pictureMode === 'Dominant') grid[at] = state.lastDominantHue;
    grid[at] = (grid[at] + hueShift + 360) % 360;
    grid[at + 1] = clamp(grid[at + 1] + saturation);
    grid[at + 2] = clamp(grid[at + 2] + brightness);
  }
  return grid;
}

/** Each region becomes the mean of itself and its neighbours. */
function blurred(grid: Grid, { rows, cols }: Settings): Grid {
  return grid.map((own, at) => {
    const cell = Math.floor(at / 3);
    const [row, col] = [Math.floor(cell / cols), cell % cols];
    let sum = own;
    let count = 1;
    const add = (inside: boolean, offset: number) => {
      if (!inside) return;
      sum += grid[at + offset * 3];
      count++;
    };
    add(row > 0, -cols);
    add(row < rows - 1, cols);
    add(col > 0, -1);
    add(col < cols - 1, 1);
    return sum / count;
  });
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
    const analyzed = analyzeRegions(screen.frameData, settings, state);
    const grid = blur ? blurred(analyzed, settings) : analyzed;
    const [cellWidth, cellHeight] = [width / cols, height / rows];
    for (let i = 0; i < rows * cols; i++) {
      canvas2d.fillStyle = `hsl(${grid[i * 3]}, ${grid[i * 3 + 1]}%, ${grid[i * 3 + 2]}%)`;
      canvas2d.fillRect((i % cols) * cellWidth, Math.floor(i / cols) * cellHeight, cellWidth, cellHeight);
    }
  },
};
