/** Red, green and blue, each from 0 to 255. */
export type Rgb = readonly [red: number, green: number, blue: number];

export const srgbChannelToLinear = (channel: number): number => {
  const part = channel / 255;
  return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
};

export const relativeLuminance = (red: number, green: number, blue: number): number =>
  0.2126 * srgbChannelToLinear(red) + 0.7152 * srgbChannelToLinear(green) + 0.0722 * srgbChannelToLinear(blue);

export const contrastRatio = (one: number, other: number): number =>
  (Math.max(one, other) + 0.05) / (Math.min(one, other) + 0.05);

/** A legend that can be read on a cap of this colour. */
export function getReadableKeyLabelStyle(red: number, green: number, blue: number) {
  const luminance = relativeLuminance(red, green, blue);
  return contrastRatio(luminance, 0) >= contrastRatio(luminance, 1)
    ? { color: '#141414', textShadow: '0 0 2px rgba(255,255,255,0.55)' }
    : { color: '#f7f7f7', textShadow: '0 0 2px rgba(0,0,0,0.55)' };
}
