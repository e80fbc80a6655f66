/*
 * Draws shapes onto a canvas and hands back its pixels. `renderShapes` orders them, `drawShape`
 * sets position, turn and style, and the table of kinds picks the function that draws the outline.
 * The surface belongs to one renderer, while the loaded pictures are shared by all. Pictures must
 * be preloaded, as drawing never waits for them.
 */
import type { Image, SKRSContext2D } from '@napi-rs/canvas';
import type { SceneShape, ShapeProperties } from '@shared/lightScene';
import { canvasLibrary } from './canvasLibrary';
import { loadPicture } from './pictures';
import type { Picture } from './sampleKeyColors';
import { drawEllipse, drawLine, drawPath, drawPolygon, drawRect, drawStar } from './shapes';

type Draw = (context: SKRSContext2D, props: ShapeProperties) => void;

function drawImage(context: SKRSContext2D, { url = '', x = 0, y = 0, width, height }: ShapeProperties): void {
  const picture = pictures.get(url);
  if (picture) context.drawImage(picture, x, y, width ?? picture.width, height ?? picture.height);
}

/** Pictures by their address, for all renderers. */
const pictures = new Map<string, Image>();

const kinds: Readonly<Record<string, Draw | undefined>> = {
  rect: drawRect,
  ellipse: drawEllipse,
  polygon: drawPolygon,
  star: drawStar,
  line: drawLine,
  path: drawPath,
  image: drawImage,
};

/** Draws the shapes of a scene. The surface is made with the first use: most scenes are drawn by the page. */
export class SceneRenderer {
  private context: SKRSContext2D | null = null;

  constructor(private width: number, private height: number) {}

  /**
   * Failures are logged and not thrown, so callers need not wait. Nothing is stored for them, and
   * a later call tries again.
   */
  static async preloadImage(url: string): Promise<void> {
    if (pictures.has(url)) return;
    try {
      pictures.set(url, await loadPicture(url));
    } catch (error) {
      // An address may contain the whole picture, hence the cut.
      console.error('[LightEngine] 图片加载失败:', url.slice(0, 200), error);
    }
  }

  static clearImageCache(): void {
    pictures.clear();
  }

  getContext(): SKRSContext2D {
    return (this.context ??= canvasLibrary().createCanvas(this.width, this.height).getContext('2d'));
  }

  resize(width: number, height: number): void {
    this.width = width;
    this.height = height;
    // The next use makes an empty surface of the new size.
    this.context = null;
  }

  clear(): void {
    // Without a surface there is nothing to wipe, and none is made for it.
    this.context?.clearRect(0, 0, this.width, this.height);
  }

  getImageData(): Picture {
    return this.getContext().getImageData(0, 0, this.width, this.height);
  }

  /** `resolvedProps` stand in place of a shape's own, by its id. */
  renderShapes(shapes: readonly SceneShape[], resolvedProps?: ReadonlyMap<string, ShapeProperties>): void {
    // Lower `zIndex` first, so higher ones cover it. Sorting is stable, so equals keep their order
    // in the scene, whose own list stays untouched.
    for (const { id, type, properties } of shapes.toSorted((a, b) => a.zIndex - b.zIndex)) {
      this.drawShape(type, resolvedProps?.get(id) ?? properties);
    }
  }

  drawShape(type: string, props: ShapeProperties): void {
    const context = this.getContext();
    const { x = 0, y = 0, width = 0, height = 0, rotation, scaleX = 1, scaleY = 1, opacity = 1 } = props;
    const center = [x + width / 2, y + height / 2] as const;
    context.save();
    // Points pass through these steps from the last to the first: centre to the origin, scale,
    // turn, back. With the centre at 30, 30 and a quarter turn, 10, 30 goes to 30, 10.
    context.translate(...center);
    if (rotation) context.rotate((rotation * Math.PI) / 180);
    context.scale(scaleX, scaleY);
    context.translate(-center[0], -center[1]);
    context.globalAlpha = opacity;
    if (props.fill) context.fillStyle = props.fill;
    if (props.stroke) context.strokeStyle = props.stroke;
    // Unset or 0 leaves the canvas default of 1.
    if (props.strokeWidth) context.lineWidth = props.strokeWidth;
    if (props.strokeCap) context.lineCap = props.strokeCap as SKRSContext2D['lineCap'];
    if (props.dashPattern?.length) context.setLineDash(props.dashPattern);
    kinds[type]?.(context, props);
    // Otherwise the turn, dashes and colours would carry over to the next shape.
    context.restore();
  }
}
