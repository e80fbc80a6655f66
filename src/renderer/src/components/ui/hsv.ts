/** Hue from 0 to 360, the others from 0 to 1. */
export interface Hsv {
  hue: number;
  saturation: number;
  value: number;
}

const toHex = (share: number) => Math.round(255 * share).toString(16).padStart(2, '0');

export function hsvToHex({ hue, saturation, value }: Hsv): string {
  const channel = (offset: number) => {
    // For hue 0 the sectors are 5, 3 and 1. The first is clamped from -1 to 0 and keeps the full
    // value, the others reach 1 and lose all saturation: #ff0000.
    const sector = (offset + hue / 60) % 6;
    return toHex(value * (1 - saturation * Math.max(0, Math.min(sector, 4 - sector, 1))));
  };
  return `#${channel(5)}${channel(3)}${channel(1)}`;
}

/** `hue` is taken for greys, which have none. */
export function hexToHsv(colour: string, hue = 0): Hsv {
  const [red, green, blue] = [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16) / 255);
  const value = Math.max(red, green, blue);
  const range = value - Math.min(red, green, blue);
  // Leaves before the divisions below, where `range` and, for black, `value` would be zero.
  if (range === 0) return { hue, saturation: 0, value };
  // The 6 keeps reds that lean to blue positive: #ff0080 gives about 5.498, so hue 329.9.
  const sector = value === red
    ? (green - blue) / range + 6
    : value === green
    ? (blue - red) / range + 2
    : (red - green) / range + 4;
  return { hue: (60 * sector) % 360, saturation: range / value, value };
}
