/*
 * Keeps pictures on canvases and offers them through methods of Electron's native images. Files,
 * bytes, data URLs and colour stripes all end as one canvas wrapped in an image, and a null canvas
 * stands for the empty picture. Resizing draws on a new canvas and leaves the old picture as it
 * was.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { Canvas } from '@napi-rs/canvas';

type Offered = 'isEmpty' | 'getSize' | 'resize' | 'toPNG' | 'toDataURL' | 'toBitmap';
type CanvasLibrary = typeof import('@napi-rs/canvas');

/** Loaded with the first picture: it takes longer than all the rest of the start. */
let library: CanvasLibrary | null = null;
/**
 * A require made here loads the library synchronously, as the image methods return at once; later
 * calls reuse it.
 */
const canvasLibrary = () => (library ??= createRequire(import.meta.url)('@napi-rs/canvas') as CanvasLibrary);

class StandInImage implements Pick<Electron.NativeImage, Offered> {
  constructor(private readonly canvas: Canvas | null) {}

  isEmpty(): boolean {
    return this.canvas === null;
  }

  getSize(): Electron.Size {
    return { width: this.canvas?.width ?? 0, height: this.canvas?.height ?? 0 };
  }

  /** A side that is not given keeps the picture's proportion. */
  resize({ width, height }: Electron.ResizeOptions): Electron.NativeImage {
    if (!this.canvas) return wrap(null);
    const { width: fullWidth, height: fullHeight } = this.canvas;
    // For a picture of 400 by 200, a width of 100 alone gives 100 by 50, and a height of 50 alone
    // gives the same. With neither, the size stays.
    const newWidth = width ?? Math.round((fullWidth * (height ?? fullHeight)) / fullHeight);
    const newHeight = height ?? Math.round((fullHeight * newWidth) / fullWidth);
    const canvas = canvasLibrary().createCanvas(newWidth, newHeight);
    canvas.getContext('2d').drawImage(this.canvas, 0, 0, newWidth, newHeight);
    return wrap(canvas);
  }

  toPNG(): Buffer<ArrayBuffer> {
    // The empty picture gives a buffer of no bytes, so its data URL ends right after the comma.
    return Buffer.from(this.canvas?.toBuffer('image/png') ?? []);
  }

  toDataURL(): string {
    return `data:image/png;base64,${this.toPNG().toString('base64')}`;
  }

  /** Blue, green, red, alpha, as Electron has it. */
  toBitmap(): Buffer<ArrayBuffer> {
    if (!this.canvas) return Buffer.alloc(0);
    const { width, height } = this.canvas;
    const pixels = Buffer.from(this.canvas.getContext('2d').getImageData(0, 0, width, height).data);
    // The canvas gives red, green, blue, alpha, so the first and third byte of each four change
    // places.
    for (let i = 0; i < pixels.length; i += 4) {
      const red = pixels[i]!;
      pixels[i] = pixels[i + 2]!;
      pixels[i + 2] = red;
    }
    return pixels;
  }
}

/** Upright stripes of one colour each. */
export function stripes(colours: readonly string[]): Electron.NativeImage {
  const canvas = canvasLibrary().createCanvas(320, 200);
  const context = canvas.getContext('2d');
  colours.forEach((colour, at) => {
    context.fillStyle = colour;
    // With four colours each stripe is 80 pixels wide, and the third starts at 160.
    context.fillRect((at * 320) / colours.length, 0, 320 / colours.length, 200);
  });
  return wrap(canvas);
}

/**
 * The cast hides that only the methods named in Offered exist at run time; a caller that needs
 * another must have it added to the class.
 */
const wrap = (canvas: Canvas | null) => new StandInImage(canvas) as unknown as Electron.NativeImage;

function fromBuffer(data: Buffer): Electron.NativeImage {
  const { Image, createCanvas } = canvasLibrary();
  const image = new Image();
  image.src = data;
  if (!image.width) return wrap(null);
  const canvas = createCanvas(image.width, image.height);
  canvas.getContext('2d').drawImage(image, 0, 0);
  return wrap(canvas);
}

type Functions = 'createEmpty' | 'createFromPath' | 'createFromBuffer' | 'createFromDataURL'
  | 'createThumbnailFromPath';

export const nativeImage: Pick<typeof Electron.nativeImage, Functions> = {
  createEmpty: () => wrap(null),
  createFromBuffer: fromBuffer,
  // Everything after the first comma is read as base64, whatever the part before it says.
  createFromDataURL: (url) => fromBuffer(Buffer.from(url.slice(url.indexOf(',') + 1), 'base64')),
  /** Like Electron, an unreadable file gives an empty picture. */
  createFromPath: (file) => {
    try {
      return fromBuffer(readFileSync(file));
    } catch {
      return wrap(null);
    }
  },
  createThumbnailFromPath: () => Promise.reject(new Error('Thumbnails of files are not available on this system')),
};
