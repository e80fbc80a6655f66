import { contextOf, type Context2d } from '@/lib/surface';
import { LimitError } from '../presetError';
import { type Matrix, PathLength } from './dashes';
import { limits } from './limits';

export interface Surface {
  readonly context: Context2d;
  points: number;
  readonly path: PathLength;
  /** Lines may have dashes: somebody has set some, whether or not they hold now. */
  dashed: boolean;
  /** Work of the clips that hold now, behind that of each save: the browser goes through all of them again and again. */
  clips: number[];
  /** A blur makes each drawing dear. */
  blurred: boolean;
  /** Null when it has to be looked up. */
  matrix: Matrix | null;
  /** As a multiple of the picture for the keyboards, at least 1. */
  size: number;
  /** Since somebody drew on it. */
  isUnread: boolean;
  /** Where its picture lies, if anywhere. Nobody changes it any more: the browser would keep a copy each time. */
  pattern: CanvasPattern | null;
}

/** The browser's own object is slow to ask. */
export function matrixOf(surface: Surface): Matrix {
  if (surface.matrix) return surface.matrix;
  const { a, b, c, d, e, f } = surface.context.getTransform();
  return surface.matrix = { a, b, c, d, e, f };
}

/** Before its path is stroked, or somebody asks what lies on that stroke. Gives the work that its dashes make. */
export function checkStroke(surface: Surface): number {
  const { context, path, points, dashed } = surface;
  path.checkStroke(points, matrixOf(surface), context);
  return dashed ? workOfDashes(path.dashes(context.getLineDash(), context.getTransform())) : 0;
}

/** Throws when there are more of them than anybody could wait for. */
export function workOfDashes(count: number): number {
  if (count > limits.dashes) throw new LimitError('too many dashes');
  return (count || 0) / limits.pointsOfWork;
}

/** They take the browser up to 30 MB. */
const MATRICES = 100_000;

const sizeOf = ({ width, height }: OffscreenCanvas) => Math.max(1, (width * height) / 400_000);

const surfaceOf = (canvas: OffscreenCanvas): Surface => ({
  context: contextOf(canvas),
  points: 0,
  path: new PathLength(),
  dashed: false,
  clips: [0],
  blurred: false,
  matrix: null,
  size: sizeOf(canvas),
  isUnread: false,
  pattern: null,
});

/** The surfaces of one preset. Number 0 is the picture that goes to the keyboards, and keeps its size. */
export class Surfaces {
  private readonly all = new Map<number, Surface>();
  /** Those in patterns that a context may still hold. */
  private readonly dropped = new Set<number>();
  private matrices = 0;

  constructor(picture: OffscreenCanvas) {
    this.all.set(0, surfaceOf(picture));
  }

  get(id: number): Surface {
    const surface = this.all.get(id);
    if (!surface || surface.pattern) throw new RangeError('no such surface');
    return surface;
  }

  patternOf(id: number, repetition: string): CanvasPattern {
    const known = this.all.get(id)?.pattern;
    if (known) return known;
    const surface = this.get(id);
    return surface.pattern = surface.context.createPattern(surface.context.canvas, repetition)!;
  }

  /** As on a page, a new size empties the surface, also when it is the old one. */
  resize(id: number, width: number, height: number): void {
    const known = this.all.has(id) ? this.get(id) : undefined;
    if (id === 0) [width, height] = [known!.context.canvas.width, known!.context.canvas.height];
    const { side, pixels, count } = limits.surfaces;
    if (!(width >= 0 && width <= side && height >= 0 && height <= side)) throw new LimitError('surface too large');
    let sum = width * height;
    for (const [other, { context: { canvas } }] of this.all) if (other !== id) sum += canvas.width * canvas.height;
    if (sum > pixels || (!known && this.all.size >= count)) throw new LimitError('too many surfaces');
    if (!known) return void this.all.set(id, surfaceOf(new OffscreenCanvas(width, height)));
    Object.assign(known.context.canvas, { width, height });
    Object.assign(known, { points: 0, clips: [0], blurred: false, matrix: null, size: sizeOf(known.context.canvas) });
    known.path.beginPath();
  }

  drop(id: number): void {
    if (this.all.get(id)?.pattern) this.dropped.add(id);
    else if (id !== 0) this.all.delete(id);
  }

  /** Until somebody reads what was drawn, the browser keeps a copy of each picture that lies in it. */
  read(): void {
    for (const surface of this.all.values()) {
      if (surface.isUnread) surface.context.getImageData(0, 0, 1, 1);
      surface.isUnread = false;
    }
  }

  /** The browser notes each matrix until it draws behind it: now and then it does, and nobody sees it. */
  countMatrix(): void {
    if (++this.matrices % MATRICES) return;
    for (const { context, pattern } of this.all.values()) {
      if (pattern) continue;
      context.save();
      context.resetTransform();
      context.globalCompositeOperation = 'source-over';
      context.globalAlpha = 0;
      context.fillRect(0, 0, limits.surfaces.side, limits.surfaces.side);
      context.restore();
      context.getImageData(0, 0, 1, 1);
    }
  }

  /** A preset that left between `save` and `restore` finds the next frame as this one began. */
  unwind(): void {
    for (const surface of this.all.values()) {
      const isMoved = surface.clips.length > 1;
      for (; surface.clips.length > 1; surface.clips.pop()) surface.context.restore();
      // What a clip costs from here on, the time of the next frames tells.
      surface.clips[0] = 0;
      surface.matrix = null;
      if (isMoved) surface.path.move(matrixOf(surface));
    }
    if (this.dropped.size) this.dropPatterns();
  }

  private dropPatterns(): void {
    this.read();
    const styles = new Set([...this.all.values()].flatMap(({ context }) => [context.fillStyle, context.strokeStyle]));
    for (const id of this.dropped) {
      if (styles.has(this.all.get(id)!.pattern!)) continue;
      this.all.delete(id);
      this.dropped.delete(id);
    }
  }
}
