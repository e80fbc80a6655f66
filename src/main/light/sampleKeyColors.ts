import { keyColour } from '@shared/keyColour';
import type { KeySamplePoint, LightData } from '@shared/lightScene';

/** Pixels row by row from the top left corner: red, green, blue, alpha. */
export interface Picture {
  width: number;
  height: number;
  data: ArrayLike<number>;
}

type Round = (value: number) => number;

function pixelAt({ width, height, data }: Picture, { centerX, centerY }: KeySamplePoint, round: Round) {
  const place = (value: number, size: number) => round(Math.min(size - 1, Math.max(0, value)));
  return keyColour(data, 4 * (place(centerY, height) * width + place(centerX, width)));
}

/** One colour for each key out of a drawn picture, else out of the one that lies over it, else black. */
export function sampleKeyColors(
  imageData: Picture,
  overlayData: Picture | null,
  keys: readonly KeySamplePoint[],
  maxIndex: number,
): LightData {
  const frame = new Array<number>(maxIndex).fill(0);
  for (const key of keys) {
    const colour = pixelAt(imageData, key, Math.round) ?? (overlayData && pixelAt(overlayData, key, Math.floor));
    if (colour && key.rgbIndex < maxIndex - 2) frame.splice(key.rgbIndex, 3, ...colour);
  }
  return frame;
}
