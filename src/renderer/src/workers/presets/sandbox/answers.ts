/*
 * Answers the questions about a surface for which a preset has to wait. `answers` maps the name of
 * a question to a function that gets the surface, untyped arguments and a way to fetch the bytes
 * that came along; `measureText` stands apart. Numbers are converted before use, and large
 * requests are refused before the work begins. Structured results go back as JSON, because an
 * `Answer` holds only plain values or a buffer.
 */
import { ScreenRegionAnalyzer, type RegionOptions } from '@/lib/screenRegions';
import { contextOf } from '@/lib/surface';
import { LimitError } from '../presetError';
import { limits } from './limits';
import { properties } from './operations';
import { checkStroke, type Surface } from './surfaces';

/**
 * A context of its own for trying colours, so that no preset's surface is touched.
 */
const test = contextOf(new OffscreenCanvas(1, 1));

const analyzer = new ScreenRegionAnalyzer();
/** More regions than the frame has pixels say nothing. */
const MOST_REGIONS = 10_000;

const rule = (value: unknown) => (value ? 'evenodd' : 'nonzero');
const numbersOf = (values: unknown[]) => values.map(Number);

const measures = [
  'width',
  'actualBoundingBoxLeft',
  'actualBoundingBoxRight',
  'actualBoundingBoxAscent',
  'actualBoundingBoxDescent',
  'fontBoundingBoxAscent',
  'fontBoundingBoxDescent',
] as const;

/** The question that comes most often has a way of its own. */
export function measureText({ context }: Surface, text: string): string {
  const measured = context.measureText(text.slice(0, limits.text));
  // The reader has to split this by the same order as in `measures`.
  return measures.map((name) => measured[name]).join();
}

/** Questions of a preset that wait for their answer. A text or number goes back as it is. */
export type Answer = string | number | boolean | null | ArrayBuffer;

export const answers: Record<string, (surface: Surface, args: unknown[], bytes: () => Uint8Array) => Answer> = {
  property: ({ context }, [name]) => {
    if (!properties.includes(String(name))) throw new RangeError('no such property');
    const value = (context as unknown as Record<string, unknown>)[String(name)];
    // A gradient or pattern as `fillStyle` is an object and cannot go back, so the answer is null.
    return typeof value === 'object' ? null : (value as Answer);
  },
  transform({ context }) {
    const { a, b, c, d, e, f } = context.getTransform();
    return JSON.stringify({ a, b, c, d, e, f });
  },
  dash: ({ context }) => JSON.stringify(context.getLineDash()),
  inPath: ({ context }, [x, y, evenOdd]) => context.isPointInPath(Number(x), Number(y), rule(evenOdd)),
  inStroke(surface, [x, y]) {
    checkStroke(surface);
    return surface.context.isPointInStroke(Number(x), Number(y));
  },
  /** A colour that is none throws, as on a page. */
  color(_surface, [color]) {
    test.createLinearGradient(0, 0, 1, 1).addColorStop(0, String(color).slice(0, limits.text));
    return null;
  },
  read({ context }, args) {
    const [x, y, width, height] = numbersOf(args);
    // The negated comparison also refuses NaN. Sizes may be negative: -10 by 20 counts as 200
    // pixels.
    if (!(Math.abs(width * height) <= limits.read)) throw new LimitError('too many pixels at once');
    return context.getImageData(x, y, width, height).data.buffer;
  },
  analyze(_surface, [width, height, options], bytes) {
    // `Object` turns missing options into an empty object, so the defaults give 20 * 28 = 560
    // regions.
    const { rows = 20, cols = 28, ...rest } = Object(options) as RegionOptions;
    if (!(rows > 0 && cols > 0 && rows * cols <= MOST_REGIONS)) throw new LimitError('too many regions');
    return JSON.stringify(
      analyzer.analyze({ data: bytes(), width: Number(width), height: Number(height) }, { rows, cols, ...rest }),
    );
  },
  resetHue() {
    analyzer.resetDominantHue();
    return null;
  },
  hslToHex(_surface, hsl) {
    const [h, s, l] = numbersOf(hsl);
    return ScreenRegionAnalyzer.hslToHex(h, s, l);
  },
  write({ context }, args, bytes) {
    const [width, height, x, y, ...part] = numbersOf(args);
    // The bytes are copied into the clamped array that `ImageData` needs; it throws when their
    // length does not fit the size.
    const pixels = new ImageData(new Uint8ClampedArray(bytes()), width, height);
    // The part to draw counts only when all four of its numbers are there.
    if (part.length === 4) context.putImageData(pixels, x, y, part[0], part[1], part[2], part[3]);
    else context.putImageData(pixels, x, y);
    return null;
  },
};
