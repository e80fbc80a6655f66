import type { App, Rect } from 'leafer-ui';
import { newSurface } from '@/lib/surface';
import { keyColour } from '@shared/keyColour';
import { STAGE_SIZE } from './stage';

const { width, height } = STAGE_SIZE;
let surface: ReturnType<typeof newSurface> | undefined;

/** What is played, one pixel for each of the stage: the tree layer, over a picture if there is one. */
export function readPixels({ tree }: App, under?: CanvasImageSource): Uint8ClampedArray {
  // A hidden window gets no animation frames.
  if (tree.renderer.changed) tree.renderer.render();
  surface ??= newSurface(width, height);
  surface.clearRect(0, 0, width, height);
  if (under) surface.drawImage(under, 0, 0, width, height);
  surface.drawImage(tree.canvas.view as HTMLCanvasElement, 0, 0, width, height);
  return surface.getImageData(0, 0, width, height).data;
}

const within = (value: number, size: number) => Math.round(Math.min(size - 1, Math.max(0, value)));

/** The place of the pixel under the centre of a key. */
function pixelUnder({ worldBoxBounds: { x, y, width: keyWidth, height: keyHeight } }: Rect): number {
  return 4 * (within(y + keyHeight / 2, height) * width + within(x + keyWidth / 2, width));
}

/** Paints each key with the pixel under its centre. Gives the light frame: a key's name is the place of its red value. */
export function paintKeys(keys: ReadonlyMap<string, Rect>, pixels: ArrayLike<number>, frameLength: number): number[] {
  const frame = new Array<number>(frameLength).fill(0);
  // All are found before any is painted: whoever asks after a change has the stage laid out anew.
  const places = Array.from(keys, ([name, key]) => ({ name, key, pixel: pixelUnder(key) }));
  for (const { name, key, pixel } of places) {
    const colour = keyColour(pixels, pixel) ?? [0, 0, 0];
    const fill = `rgb(${colour.join(', ')})`;
    if (key.fill !== fill) key.fill = fill;
    const place = Number.parseInt(name, 10) || 0;
    if (place < frameLength - 2) [frame[place], frame[place + 1], frame[place + 2]] = colour;
  }
  return frame;
}
