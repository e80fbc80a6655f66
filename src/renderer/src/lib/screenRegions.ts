import { hslToRgb } from './colors';

export interface PixelFrame {
  /** Four bytes for each pixel, in rows from the top. */
  data: ArrayLike<number>;
  width: number;
  height: number;
}

export interface RegionOptions {
  rows?: number;
  cols?: number;
  /** "Standard", "Mono", "Vivid", "Cinema" or "Dominant". */
  pictureMode?: string;
  hueShift?: number;
  brightness?: number;
  saturation?: number;
}

export interface RegionColor {
  index: number;
  row: number;
  col: number;
  hue: number;
  saturation: number;
  lightness: number;
}

export interface RegionAnalysis {
  regions: RegionColor[];
  dominantHue: number;
  rows: number;
  cols: number;
}

/** Hue, saturation and lightness of each region, one after another in rows. */
type RegionGrid = Float64Array;

/** Channels from 0 to 255 to whole degrees and percent. */
export function rgbToHsl(r: number, g: number, b: number): [h: number, s: number, l: number] {
  const [red, green, blue] = [r / 255, g / 255, b / 255];
  const max = Math.max(red, green, blue);
  const min = Math.min(red, green, blue);
  const delta = max - min;
  const l = (max + min) / 2;
  if (delta === 0) return [0, 0, Math.round(l * 100)];
  const s = delta / (1 - Math.abs(2 * l - 1));
  const sector = max === red
    ? ((green - blue) / delta) % 6
    : max === green
    ? (blue - red) / delta + 2
    : (red - green) / delta + 4;
  const h = Math.round(sector * 60);
  return [h < 0 ? h + 360 : h, Math.round(s * 100), Math.round(l * 100)];
}

type Span = (index: number, step: number) => [start: number, end: number];

/** Regions that meet, as far as whole pixels allow. */
const meeting: Span = (index, step) => [Math.floor(index * step), Math.floor(index * step + step)];

/** Regions of one size: between two of them a line of pixels can belong to neither. */
export const equalSpans: Span = (index, step) => {
  const start = Math.floor(index * step);
  return [start, Math.floor(start + step)];
};

/** The mean colour of each region; one without a pixel is black. */
export function averageColors(
  { data, width, height }: PixelFrame,
  rows: number,
  cols: number,
  span = meeting,
): RegionGrid {
  const grid = new Float64Array(rows * cols * 3);
  for (let cell = 0; cell < rows * cols; cell++) {
    const [top, bottom] = span(Math.floor(cell / cols), height / rows);
    const [left, right] = span(cell % cols, width / cols);
    let [r, g, b, pixels] = [0, 0, 0, 0];
    for (let y = top; y < Math.min(bottom, height); y++) {
      const end = (y * width + Math.min(right, width)) * 4;
      for (let at = (y * width + left) * 4; at < end; at += 4) {
        r += data[at];
        g += data[at + 1];
        b += data[at + 2];
        pixels++;
      }
    }
    if (pixels) grid.set(rgbToHsl(r / pixels, g / pixels, b / pixels), cell * 3);
  }
  return grid;
}

/** Moves the remembered hue one degree towards that of the most colourful region that is not dark; -1 remembers none. */
export function followHue(remembered: number, grid: RegionGrid): number {
  let best = 0;
  let highest = 0;
  for (let at = 0; at < grid.length; at += 3) {
    if (grid[at + 2] <= 30 || grid[at + 1] <= highest) continue;
    best = at;
    highest = grid[at + 1];
  }
  const hue = grid[best] ?? 0;
  return remembered === -1 ? hue : remembered + Math.sign(hue - remembered);
}

const clamp = (percent: number) => Math.max(0, Math.min(100, percent));

/** The picture mode first, then what the user added to each colour. */
export function adjustColors(
  grid: RegionGrid,
  dominantHue: number,
  options: Omit<RegionOptions, 'rows' | 'cols'>,
): void {
  const { pictureMode, hueShift = 0, brightness = 0, saturation = 0 } = options;
  for (let at = 0; at < grid.length; at += 3) {
    if (pictureMode === 'Mono') grid[at + 1] = 0;
    if (pictureMode === 'Vivid') grid[at + 1] = clamp(grid[at + 1] + 10);
    if (pictureMode === 'Cinema') grid[at + 1] = clamp(grid[at + 1] - 10);
    if (pictureMode === 'Dominant') grid[at] = dominantHue;
    grid[at] = (grid[at] + hueShift + 360) % 360;
    grid[at + 1] = clamp(grid[at + 1] + saturation);
    grid[at + 2] = clamp(grid[at + 2] + brightness);
  }
}

/** Each region becomes the mean of itself and its neighbours. */
export function blurred(grid: RegionGrid, rows: number, cols: number): RegionGrid {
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

/** Turns pictures into a grid of colours, and remembers their dominant hue from one to the next. */
export class ScreenRegionAnalyzer {
  private lastDominantHue = -1;

  static hslToString(h: number, s: number, l: number): string {
    return `hsl(${h}, ${s}%, ${l}%)`;
  }

  static hslToHex(h: number, s: number, l: number): string {
    return `#${hslToRgb(h, s, l).map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
  }

  analyze(frame: PixelFrame, { rows = 20, cols = 28, ...options }: RegionOptions = {}): RegionAnalysis {
    const grid = averageColors(frame, rows, cols);
    const dominantHue = this.lastDominantHue = followHue(this.lastDominantHue, grid);
    adjustColors(grid, dominantHue, options);
    const regions = Array.from({ length: rows * cols }, (_, index): RegionColor => {
      const [hue, saturation, lightness] = grid.subarray(index * 3);
      return { index, row: Math.floor(index / cols), col: index % cols, hue, saturation, lightness };
    });
    return { regions, dominantHue, rows, cols };
  }

  resetDominantHue(): void {
    this.lastDominantHue = -1;
  }
}
