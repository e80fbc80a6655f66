import { contextOf } from '@/lib/surface';
import { limits } from './limits';
import { operations } from './operations';
import type { Surface } from './surfaces';

const test = contextOf(new OffscreenCanvas(1, 1));
const properties = new Set(['fillStyle', 'strokeStyle',
  ...operations.filter(({ as }) => as === 'number' || as === 'text').map(({ name }) => name)]);

const rule = (value: unknown) => (value ? 'evenodd' : 'nonzero');
const numbersOf = (values: unknown[]) => values.map(Number);

const measures = ['width', 'actualBoundingBoxLeft', 'actualBoundingBoxRight', 'actualBoundingBoxAscent',
  'actualBoundingBoxDescent', 'fontBoundingBoxAscent', 'fontBoundingBoxDescent'] as const;

/** Questions of a preset that wait for their answer. A text or number goes back as it is. */
export type Answer = string | number | boolean | null | ArrayBuffer;

export const answers: Record<string, (surface: Surface, args: unknown[], bytes: () => Uint8Array) => Answer> = {
  measure({ context }, [text]) {
    const measured = context.measureText(String(text).slice(0, limits.text));
    return JSON.stringify(Object.fromEntries(measures.map((name) => [name, measured[name]])));
  },
  property: ({ context }, [name]) => {
    if (!properties.has(String(name))) throw new RangeError('no such property');
    const value = (context as unknown as Record<string, unknown>)[String(name)];
    return typeof value === 'object' ? null : (value as Answer);
  },
  transform({ context }) {
    const { a, b, c, d, e, f } = context.getTransform();
    return JSON.stringify({ a, b, c, d, e, f });
  },
  dash: ({ context }) => JSON.stringify(context.getLineDash()),
  inPath: ({ context }, [x, y, evenOdd]) => context.isPointInPath(Number(x), Number(y), rule(evenOdd)),
  inStroke: ({ context }, [x, y]) => context.isPointInStroke(Number(x), Number(y)),
  /** A colour that is none throws, as on a page. */
  color(_surface, [color]) {
    test.createLinearGradient(0, 0, 1, 1).addColorStop(0, String(color).slice(0, limits.text));
    return null;
  },
  read({ context }, args) {
    const [x, y, width, height] = numbersOf(args);
    if (!(Math.abs(width * height) <= limits.read)) throw new RangeError('too many pixels at once');
    return context.getImageData(x, y, width, height).data.buffer;
  },
  write({ context }, args, bytes) {
    const [width, height, x, y, ...part] = numbersOf(args);
    const pixels = new ImageData(new Uint8ClampedArray(bytes()), width, height);
    if (part.length === 4) context.putImageData(pixels, x, y, part[0], part[1], part[2], part[3]);
    else context.putImageData(pixels, x, y);
    return null;
  },
};
