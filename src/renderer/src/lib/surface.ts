export type Context2d = OffscreenCanvasRenderingContext2D;

/** Every surface ends in a picture that is read: kept out of the graphics card, reading is fast. */
export function contextOf(canvas: OffscreenCanvas): Context2d {
  return canvas.getContext('2d', { willReadFrequently: true })!;
}

export const newSurface = (width: number, height: number): Context2d => contextOf(new OffscreenCanvas(width, height));
