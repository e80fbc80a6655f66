/**
 * Holds the colours for showing music: named themes of three colours each, and a separate default
 * row of seven. Each colour is a red, green, blue triple with channels from 0 to 255. A theme is
 * found by its name, as in 'neon-cyan', which runs from [0, 255, 255] on the left to [0, 128, 255]
 * on the right. Renaming a key would orphan the settings that name it, and a name without an entry
 * yields undefined.
 */
export type Rgb = readonly [red: number, green: number, blue: number];

interface MusicTheme {
  leftColor: Rgb;
  middleColor: Rgb;
  rightColor: Rgb;
}

/** Stored settings may name one of them. */
export const THEME_COLORS: Readonly<Record<string, MusicTheme>> = {
  'neon-cyan': { leftColor: [0, 255, 255], middleColor: [0, 255, 128], rightColor: [0, 128, 255] },
  'neon-purple': { leftColor: [128, 0, 255], middleColor: [255, 0, 255], rightColor: [255, 0, 128] },
  'neon-green': { leftColor: [0, 255, 0], middleColor: [128, 255, 0], rightColor: [255, 255, 0] },
  'neon-orange': { leftColor: [255, 128, 0], middleColor: [255, 64, 0], rightColor: [255, 0, 0] },
  'neon-blue': { leftColor: [0, 128, 255], middleColor: [0, 64, 255], rightColor: [128, 0, 255] },
  'neon-pink': { leftColor: [255, 0, 128], middleColor: [255, 0, 255], rightColor: [128, 0, 255] },
  'neon-yellow': { leftColor: [255, 255, 0], middleColor: [255, 128, 0], rightColor: [255, 0, 0] },
  'neon-rainbow': { leftColor: [255, 0, 0], middleColor: [0, 255, 0], rightColor: [0, 0, 255] },
  'neon-electric': { leftColor: [0, 255, 255], middleColor: [255, 255, 255], rightColor: [0, 128, 255] },
  'neon-fire': { leftColor: [255, 0, 0], middleColor: [255, 128, 0], rightColor: [255, 255, 0] },
};

/** From the left edge of the keyboard to the right one. */
export const DEFAULT_CUSTOM: readonly Rgb[] = [
  [0, 255, 255],
  [0, 220, 200],
  [0, 255, 128],
  [0, 200, 220],
  [0, 160, 255],
  [0, 128, 255],
  [80, 80, 255],
];
