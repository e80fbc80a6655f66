import type { Context2d } from '@/lib/surface';
import { LimitError } from '../presetError';
import { limits } from './limits';

export type Matrix = Pick<DOMMatrix, 'a' | 'b' | 'c' | 'd' | 'e' | 'f'>;

export type PathOperation =
  | 'closePath'
  | 'moveTo'
  | 'lineTo'
  | 'quadraticCurveTo'
  | 'bezierCurveTo'
  | 'arc'
  | 'arcTo'
  | 'ellipse'
  | 'rect'
  | 'roundRect';

type Drawn = Record<PathOperation, (...numbers: number[]) => void>;

/** As the browser keeps them. */
const round = Math.fround;

/** Of a number that the browser rounds, and a little more. */
const ROUNDING = 2 ** -22;

/** How much a matrix squashes its shapes: 2 when it does not, no number when it is all zeros. */
const stretchOf = ({ a, b, c, d }: Matrix) => (a * a + b * b + c * c + d * d) / Math.abs(a * d - b * c);

/**
 * A card that turns shows its edge from here on, by `Math.cos(Math.PI / 2)`, and lines cost the browser little: of 100,000
 * random ones beyond 1e13 the slow ones ended at 4e14.
 */
const EDGE_ON = 6e17;

/**
 * Below this sine of its angle the browser takes a corner for a straight line. By `isPointInStroke` that begins at 1/4096;
 * the rest is for its rounding.
 */
const SHARPEST = 1 / 5000;

/**
 * How far a path leads to the side and up and down, in pixels, whatever matrix each of its points came by: at least as far
 * as the browser draws it. Every point of every frame comes here, so nothing is made for it. It is drawn on like a
 * context, by the shapes of the stage too.
 */
export class PathLength {
  private side = 0;
  private height = 0;
  /** Of lines: with each, a list of dashes begins anew. */
  private beginnings = 0;
  private startX = 0;
  private startY = 0;
  /** Where it has come to; no number where it has not begun. */
  private x = NaN;
  private y = 0;
  /** The last point as it was told, and by which matrix; none behind an arc, which ends somewhere near. */
  private toldX = 0;
  private toldY = 0;
  private toldBy: Matrix | null = null;
  /** How far it leads by the numbers that were told. They count until a matrix comes that moves it. */
  private told = 0;
  private beganX = 0;
  private beganY = 0;
  private isMoved = false;
  private points = 0;
  private farthest = 0;
  private matrix: Matrix = { a: 1, b: 0, c: 0, d: 1, e: 0, f: 0 };
  private isCurve = false;
  /** Within so many pixels of the corner all its curves begin, lead and end; 0 without any. */
  private reach = 0;
  /** The same by the numbers that were told. */
  private toldReach = 0;

  add(operation: PathOperation, a: Float64Array, i: number, matrix: Matrix, isCurve: boolean): void {
    this.matrix = matrix;
    this.isCurve = isCurve;
    // Each number that is handed over costs time.
    if (!isCurve) return (this as Drawn)[operation](a[i + 1], a[i + 2]);
    (this as Drawn)[operation](a[i + 1], a[i + 2], a[i + 3], a[i + 4], a[i + 5], a[i + 6], a[i + 7], a[i + 8]);
  }

  beginPath(): void {
    this.side = this.height = this.told = 0;
    this.beginnings = this.points = 0;
    this.farthest = this.reach = this.toldReach = 0;
    this.isMoved = false;
    this.x = NaN;
    this.toldBy = null;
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
    const isFirst = Number.isNaN(this.x);
    this.goTo(a * x + c * y + e, b * x + d * y + f);
    this.tell(round(x), round(y), isFirst);
    this.toldBy = this.matrix;
  }

  closePath(): void {
    if (!Number.isNaN(this.x)) {
      this.goTo(this.startX, this.startY);
      this.tell(this.beganX, this.beganY);
    }
    this.beginnings++;
    this.toldBy = null;
  }

  quadraticCurveTo(cx: number, cy: number, x: number, y: number): void {
    this.lineTo(cx, cy);
    this.lineTo(x, y);
  }

  bezierCurveTo(ax: number, ay: number, bx: number, by: number, x: number, y: number): void {
    this.lineTo(ax, ay);
    this.lineTo(bx, by);
    this.lineTo(x, y);
  }

  /** Longer than the circle. Ends in the middle, from where no end of an arc is far. */
  arc(x: number, y: number, radius: number): void {
    this.lineTo(x - radius, y - radius);
    this.lineTo(x + radius, y - radius);
    this.lineTo(x + radius, y + radius);
    this.lineTo(x - radius, y + radius);
    this.lineTo(x - radius, y - radius);
    this.lineTo(x, y);
    this.toldBy = null;
  }

  ellipse(x: number, y: number, radiusX: number, radiusY: number): void {
    this.arc(x, y, Math.max(radiusX, radiusY));
  }

  /** The arc touches both lines of its corner: far away from it where that is sharp. */
  arcTo(x: number, y: number, endX: number, endY: number, radius: number): void {
    const isKnown = this.toldBy === this.matrix;
    // Far from the corner of the picture, rounding bends a straight line.
    const fromX = this.toldX - round(x);
    const fromY = this.toldY - round(y);
    const toX = round(endX) - round(x);
    const toY = round(endY) - round(y);
    const from = Math.hypot(fromX, fromY);
    const to = Math.hypot(toX, toY);
    const sine = Math.abs(fromX * toY - fromY * toX) / from / to;
    this.lineTo(x, y);
    if (!isKnown) this.side = this.told = Infinity;
    if (!isKnown || !(sine > SHARPEST)) return;
    const away = radius * (1 + (fromX * toX + fromY * toY) / from / to) / sine;
    this.lineTo(x + fromX / from * away, y + fromY / from * away);
    this.lineTo(x, y);
    this.lineTo(x + toX / to * away, y + toY / to * away);
  }

  rect(x: number, y: number, width: number, height: number): void {
    const right = x + width;
    const bottom = y + height;
    if (!Number.isFinite(right + bottom)) return;
    this.moveTo(x, y);
    this.lineTo(right, y);
    this.lineTo(right, bottom);
    this.lineTo(x, bottom);
    this.lineTo(x, y);
    this.beginnings++;
  }

  roundRect(x: number, y: number, width: number, height: number, a: number | number[], b = 0, c = 0, d = 0): void {
    if (Array.isArray(a) || Number.isFinite(a + b + c + d)) this.rect(x, y, width, height);
  }

  /** The browser goes through all lines that cross a row of the picture, and nothing ends that: many have to be short. */
  checkHeight(points: number, width = 0): void {
    if (points > limits.fewPoints && !(this.height + this.points * width <= limits.height))
      throw new LimitError('path too long');
  }

  /** A line along far curves, or a very wide one, takes the browser half a second for each, and nothing ends that. */
  checkStroke(points: number, matrix: Matrix, context: Context2d): void {
    if (this.reach === 0 && points <= limits.fewPoints) return;
    const { a, b, c, d, e, f } = matrix;
    const width = context.lineWidth * Math.max(Math.abs(a), Math.abs(b), Math.abs(c), Math.abs(d));
    this.checkHeight(points, width);
    if (this.reach === 0) return;
    const far = this.isMoved ? (this.reach + Math.abs(e) + Math.abs(f)) * stretchOf(matrix) : 2 * this.toldReach;
    if (!(this.reach + width <= limits.reach) || (far < EDGE_ON && far * this.points > limits.far))
      throw new LimitError('shape too large');
  }

  /**
   * By a new matrix the browser tells all points anew, and rounds them: the farther away they are by it, the longer the way
   * from one to the next can become.
   */
  move(matrix: Matrix): void {
    if (!this.points) return;
    this.isMoved = true;
    const stretch = stretchOf(matrix);
    const far = this.farthest + Math.abs(matrix.e) + Math.abs(matrix.f);
    // A matrix of zeros gives no number.
    const most = stretch >= 0 ? this.points * ROUNDING * stretch * far : Infinity;
    this.side += most;
    this.height += most;
  }

  /** How many dashes it falls into, by the units of this matrix. */
  dashes(list: readonly number[], matrix: DOMMatrix): number {
    const { a, b, c, d } = matrix.inverse();
    const length = this.isMoved ? this.side * Math.hypot(a, b) + this.height * Math.hypot(c, d) : this.told;
    // Points beyond all numbers have no distance. A matrix of zeros has no way back, and draws nothing.
    return dashesOn(Number.isNaN(length) && !Number.isNaN(a) ? Infinity : length, this.beginnings, list);
  }

  private tell(x: number, y: number, isFirst = false): void {
    if (this.isCurve)
      this.toldReach = Math.max(this.toldReach, Math.abs(x), Math.abs(y), Math.abs(this.toldX), Math.abs(this.toldY));
    if (isFirst) [this.beganX, this.beganY] = [x, y];
    else this.told += Math.abs(x - this.toldX) + Math.abs(y - this.toldY);
    this.toldX = x;
    this.toldY = y;
  }

  private goTo(x: number, y: number): void {
    this.points++;
    this.farthest = Math.max(this.farthest, Math.abs(x), Math.abs(y));
    if (this.isCurve) this.reach = Math.max(this.reach, Math.abs(x), Math.abs(y));
    if (Number.isNaN(this.x)) {
      this.beginnings++;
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

/**
 * How many dashes it falls into, at most: with each beginning of a line the list begins anew. The browser draws each dash
 * by itself, and nothing ends that.
 */
export function dashesOn(length: number, beginnings: number, list: readonly number[]): number {
  if (list.length > 2 * limits.dashList) return Infinity;
  const sum = list.reduce((whole, part) => whole + part, 0);
  // Without any length they make a whole line.
  return sum > 0 ? ((length / sum + beginnings) * list.length) / 2 : 0;
}
