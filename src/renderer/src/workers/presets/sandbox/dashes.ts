import type { Context2d } from '@/lib/surface';
import { LimitError } from '../presetError';
import { limits } from './limits';

export type Matrix = Pick<DOMMatrix, 'a' | 'b' | 'c' | 'd' | 'e' | 'f'>;

/** Goes at least as far as what an operation adds to the path; its numbers stand behind `i`. */
type Way = (path: PathLength, a: Float64Array, i: number) => void;

const rect: Way = (path, a, i) => {
  const x = a[i + 1];
  const y = a[i + 2];
  const right = x + a[i + 3];
  const bottom = y + a[i + 4];
  if (!Number.isFinite(right + bottom)) return;
  path.moveTo(x, y);
  path.lineTo(right, y);
  path.lineTo(right, bottom);
  path.lineTo(x, bottom);
  path.lineTo(x, y);
};

const ways: Record<string, Way> = {
  closePath: (path) => path.close(),
  moveTo: (path, a, i) => path.moveTo(a[i + 1], a[i + 2]),
  lineTo: (path, a, i) => path.lineTo(a[i + 1], a[i + 2]),
  quadraticCurveTo(path, a, i) {
    path.lineTo(a[i + 1], a[i + 2]);
    path.lineTo(a[i + 3], a[i + 4]);
  },
  bezierCurveTo(path, a, i) {
    path.lineTo(a[i + 1], a[i + 2]);
    path.lineTo(a[i + 3], a[i + 4]);
    path.lineTo(a[i + 5], a[i + 6]);
  },
  arc: (path, a, i) => path.goAround(a[i + 1], a[i + 2], a[i + 3]),
  ellipse: (path, a, i) => path.goAround(a[i + 1], a[i + 2], Math.max(a[i + 3], a[i + 4])),
  // The arc can begin far away from its corner, though little of the way there is seen.
  arcTo(path, a, i) {
    path.goAround(a[i + 1], a[i + 2], Math.max(a[i + 5], 250));
    path.lineTo(a[i + 3], a[i + 4]);
  },
  rect,
  roundRect(path, a, i) {
    if (Number.isFinite(a[i + 5] + a[i + 6] + a[i + 7] + a[i + 8])) rect(path, a, i);
  },
};

/**
 * How far a path leads to the side and up and down, in pixels, whatever matrix each of its points came by. Every point
 * of every frame comes here, so nothing is made for it.
 */
export class PathLength {
  private side = 0;
  private height = 0;
  private startX = 0;
  private startY = 0;
  /** Where it has come to; no number where it has not begun. */
  private x = NaN;
  private y = 0;
  private matrix: Matrix = { a: 1, b: 0, c: 0, d: 1, e: 0, f: 0 };
  private isCurve = false;
  /** Within so many pixels of the corner all its curves begin, lead and end; 0 without any. */
  private reach = 0;

  begin(): void {
    this.side = this.height = this.reach = 0;
    this.x = NaN;
  }

  add(operation: string, a: Float64Array, i: number, matrix: Matrix, isCurve: boolean): void {
    this.matrix = matrix;
    this.isCurve = isCurve;
    ways[operation](this, a, i);
  }

  moveTo(x: number, y: number): void {
    if (!Number.isFinite(x + y)) return;
    this.x = NaN;
    this.lineTo(x, y);
  }

  /** A point with a number that is none is ignored, as in the browser. */
  lineTo(x: number, y: number): void {
    if (!Number.isFinite(x + y)) return;
    const { a, b, c, d, e, f } = this.matrix;
    this.goTo(a * x + c * y + e, b * x + d * y + f);
  }

  close(): void {
    if (!Number.isNaN(this.x)) this.goTo(this.startX, this.startY);
  }

  /** Longer than the circle. Ends in the middle, from where no end of an arc is far. */
  goAround(x: number, y: number, radius: number): void {
    this.lineTo(x - radius, y - radius);
    this.lineTo(x + radius, y - radius);
    this.lineTo(x + radius, y + radius);
    this.lineTo(x - radius, y + radius);
    this.lineTo(x - radius, y - radius);
    this.lineTo(x, y);
  }

  /** A line along far curves, or a very wide one, takes the browser half a second for each, and nothing ends that. */
  checkReach({ a, b, c, d, e, f }: Matrix, context: Context2d): void {
    if (this.reach === 0) return;
    const width = context.lineWidth * Math.max(Math.abs(a), Math.abs(b), Math.abs(c), Math.abs(d));
    if (!(this.reach + Math.abs(e) + Math.abs(f) + width <= limits.reach)) throw new LimitError('shape too large');
  }

  /** In the units of this matrix. */
  under(matrix: DOMMatrix): number {
    const { a, b, c, d } = matrix.inverse();
    return this.side * Math.hypot(a, b) + this.height * Math.hypot(c, d);
  }

  private goTo(x: number, y: number): void {
    if (this.isCurve) this.reach = Math.max(this.reach, Math.abs(x), Math.abs(y));
    if (Number.isNaN(this.x)) {
      this.startX = x;
      this.startY = y;
    } else {
      if (this.isCurve) this.reach = Math.max(this.reach, Math.abs(this.x), Math.abs(this.y));
      this.side += Math.abs(x - this.x);
      this.height += Math.abs(y - this.y);
    }
    this.x = x;
    this.y = y;
  }
}

/** How many dashes a line of this length falls into. The browser draws each by itself, and nothing ends that. */
export function dashesOn(context: Context2d, length: () => number): number {
  const list = context.getLineDash();
  const sum = list.reduce((whole, part) => whole + part, 0);
  // Without any length they make a whole line.
  const count = sum > 0 ? (length() * list.length) / 2 / sum : 0;
  if (count > limits.points) throw new LimitError('too many dashes');
  return count || 0;
}
