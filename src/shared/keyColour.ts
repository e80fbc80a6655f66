/** A pixel that can hardly be seen has no colour. */
const FAINT = 10;

/**
 * The light of a key under a pixel; what is half transparent is half as bright. From `at` on stand its red, green, blue and
 * alpha.
 */
export function keyColour(pixels: ArrayLike<number>, at: number): number[] | undefined {
  const alpha = pixels[at + 3];
  const bright = (channel: number) => Math.round((pixels[at + channel] * alpha) / 255);
  return alpha > FAINT ? [bright(0), bright(1), bright(2)] : undefined;
}
