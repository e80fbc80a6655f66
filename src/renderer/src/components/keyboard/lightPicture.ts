import type { PlacedKey } from './placement';

/** The light of each key as a CSS colour, in the order of the board's keys. Nothing means dark. */
export type LightColours = readonly (string | null | undefined)[];

/** How far the light reaches over the desk, in rem. */
export const SPILL_REACH = 8;

/** One pixel for each half rem. */
const PIXELS = 2;

/** The light of a key ends a little outside its cap, so that neighbours meet. */
const MARGIN = 0.16;

/** The softness of the light on the desk, in pixels of the picture. */
const SPILL_BLUR = 6;

export const pictureSize = (rem: number) => Math.ceil(rem * PIXELS);

/** Draws the light between the caps, and from it the light on the desk. Both pictures are stretched by the page. */
export function drawLight(
  gap: CanvasRenderingContext2D,
  spill: CanvasRenderingContext2D,
  keys: readonly PlacedKey[],
  colours: LightColours,
): void {
  const { width, height } = gap.canvas;
  gap.clearRect(0, 0, width, height);
  keys.forEach(({ item }, at) => {
    const colour = colours[at];
    if (!colour) return;
    gap.fillStyle = colour;
    gap.fillRect(
      (item.left - MARGIN) * PIXELS,
      (item.top - MARGIN) * PIXELS,
      (item.width + 2 * MARGIN) * PIXELS,
      (item.height + 2 * MARGIN) * PIXELS,
    );
  });
  const reach = SPILL_REACH * PIXELS;
  const [wider, higher] = [0.03 * width, 0.1 * height];
  spill.clearRect(0, 0, spill.canvas.width, spill.canvas.height);
  spill.filter = `blur(${SPILL_BLUR}px)`;
  spill.drawImage(gap.canvas, reach - wider / 2, reach - higher / 2, width + wider, height + higher);
}
