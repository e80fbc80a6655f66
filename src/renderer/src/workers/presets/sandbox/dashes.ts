import type { Context2d } from '@/lib/surface';
import { limits } from './limits';

type Point = readonly [x: number, y: number];

/** Longer than the circle in it. Ends in the middle, from where no end of an arc is far. */
const around = (x: number, y: number, radius: number): Point[] => [
  [x - radius, y - radius],
  [x + radius, y - radius],
  [x + radius, y + radius],
  [x - radius, y + radius],
  [x - radius, y - radius],
  [x, y],
];
const box = ([x, y, width, height]: Float64Array): Point[] => [
  [x, y],
  [x + width, y],
  [x + width, y + height],
  [x, y + height],
  [x, y],
];
const pairs = (a: Float64Array): Point[] => Array.from({ length: a.length / 2 }, (_, i) => [a[2 * i], a[2 * i + 1]]);

/** Lines that are at least as long as what an operation adds to the path. */
const lines: Record<string, (args: Float64Array) => Point[]> = {
  arc: ([x, y, radius]) => around(x, y, radius),
  ellipse: ([x, y, radiusX, radiusY]) => around(x, y, Math.max(radiusX, radiusY)),
  // The arc can begin far away from its corner, though little of the way there is seen.
  arcTo: ([x, y, endX, endY, radius]) => [...around(x, y, Math.max(radius, 250)), [endX, endY]],
  rect: box,
  roundRect: box,
};
const jumps = ['moveTo', 'rect', 'roundRect'];

/** How far a path leads to the side and up and down, in pixels, whatever matrix each of its points came by. */
export class PathLength {
  private side = 0;
  private height = 0;
  private start: Point | null = null;
  private end: Point | null = null;

  begin(): void {
    Object.assign(this, { side: 0, height: 0, start: null, end: null });
  }

  /** An operation with a number that is none adds nothing. */
  add(operation: string, args: Float64Array, { a, b, c, d, e, f }: DOMMatrix): void {
    if (operation === 'closePath') return this.goTo(this.start);
    if (!args.every(Number.isFinite)) return;
    if (jumps.includes(operation)) this.end = null;
    for (const [x, y] of (lines[operation] ?? pairs)(args)) this.goTo([a * x + c * y + e, b * x + d * y + f]);
  }

  /** In the units of this matrix. */
  under(matrix: DOMMatrix): number {
    const { a, b, c, d } = matrix.inverse();
    return this.side * Math.hypot(a, b) + this.height * Math.hypot(c, d);
  }

  private goTo(point: Point | null): void {
    if (this.end && point) {
      this.side += Math.abs(point[0] - this.end[0]);
      this.height += Math.abs(point[1] - this.end[1]);
    } else this.start = point;
    this.end = point;
  }
}

/** How many dashes a line of this length falls into. The browser draws each by itself, and nothing ends that. */
export function dashesOn(context: Context2d, length: () => number): number {
  const list = context.getLineDash();
  const sum = list.reduce((whole, part) => whole + part, 0);
  // Without any length they make a whole line.
  const count = sum > 0 ? (length() * list.length) / 2 / sum : 0;
  if (count > limits.points) throw new RangeError('too many dashes');
  return count || 0;
}
