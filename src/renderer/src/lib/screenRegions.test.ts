/*
 * Feeds small made-up frames to the analyzer and checks colour conversion, region borders and the
 * hue it remembers between frames.
 */
import { expect, test } from 'vitest';
import { rgbToHsl, ScreenRegionAnalyzer } from './screenRegions';

/**
 * The colour depends on the column alone; 255 fills each pixel's fourth byte.
 */
const frameOf = (width: number, height: number, color: (x: number) => number[]) => ({
  width,
  height,
  data: Array.from({ length: width * height }, (_, i) => [...color(i % width), 255]).flat(),
});

test.each([
  [[255, 0, 0], [0, 100, 50]],
  [[255, 255, 255], [0, 0, 100]],
  [[200, 100, 50], [20, 60, 49]],
])('%j is %j', ([r, g, b], hsl) => {
  expect(rgbToHsl(r, g, b)).toEqual(hsl);
});

test('regions cover the whole picture, and one without pixels is black', () => {
  const { regions } = new ScreenRegionAnalyzer().analyze(
    frameOf(160, 2, (x) => (x === 159 ? [255, 255, 255] : [0, 0, 0])),
    { rows: 1, cols: 28 },
  );
  // The last region holds columns 154 to 159: one white pixel of six gives 16.7, rounded to 17.
  expect(regions.at(-1)).toEqual({ index: 27, row: 0, col: 27, hue: 0, saturation: 0, lightness: 17 });
  const few = new ScreenRegionAnalyzer().analyze(frameOf(2, 1, () => [255, 0, 0]), { rows: 1, cols: 4 });
  // Each region is half a pixel wide, so whole-pixel borders leave the first and third empty.
  expect(few.regions.map(({ lightness }) => lightness)).toEqual([0, 50, 0, 50]);
});

test('the dominant hue follows by one degree and does not cross 0', () => {
  const analyzer = new ScreenRegionAnalyzer();
  const hueAfter = (color: number[]) => analyzer.analyze(frameOf(4, 4, () => color), { rows: 1, cols: 1 }).dominantHue;
  // The calls share one analyzer, so their order matters: from 350 towards 10 it counts down, not
  // over 0.
  expect([hueAfter([255, 0, 42]), hueAfter([255, 42, 0]), hueAfter([255, 42, 0])]).toEqual([350, 349, 348]);
  analyzer.resetDominantHue();
  expect(hueAfter([255, 42, 0])).toBe(10);
  expect(ScreenRegionAnalyzer.hslToHex(30, 100, 50)).toBe('#ff8000');
});
