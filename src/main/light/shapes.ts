/*
 * Builds the outline of each kind of shape and puts it on the canvas. The functions take their
 * measures from `box` and leave turning, scaling and colours to the caller, who must have set them
 * on the context. Most outlines end in `fillAndOutline`; a line is only stroked.
 */
import type { Path2D, SKRSContext2D } from '@napi-rs/canvas';
import type { ShapeProperties } from '@shared/lightScene';
import { canvasLibrary } from './canvasLibrary';

const SIDE = 100;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

function box({ x = 0, y = 0, width = SIDE, height = SIDE }: ShapeProperties) {
  return { x, y, width, height, centerX: x + width / 2, centerY: y + height / 2 };
}

function fillAndOutline(context: SKRSContext2D, { fill, stroke, strokeWidth }: ShapeProperties, outline: Path2D): void {
  if (fill) context.fill(outline);
  // Needs a width as well as a colour, unlike `drawLine`, which is content with the context's
  // width.
  if (stroke && strokeWidth) context.stroke(outline);
}

const newPath = (data?: string) => new (canvasLibrary().Path2D)(data);

/** Corners around the centre of the box, the first straight up. */
function corners(props: ShapeProperties, radii: readonly number[]): Path2D {
  const { width, height, centerX, centerY } = box(props);
  const outline = newPath();
  radii.forEach((radius, at) => {
    // For a triangle the angles are -90, 30 and 150 degrees. Taking off 90 puts the first corner
    // on top.
    const angle = radians((at * 360) / radii.length - 90);
    // The shorter side counts, so the figure stays regular in a long box: 40 × 20 gives a reach of
    // 10 for radius 1.
    const reach = (radius * Math.min(width, height)) / 2;
    outline.lineTo(centerX + reach * Math.cos(angle), centerY + reach * Math.sin(angle));
  });
  outline.closePath();
  return outline;
}

export function drawRect(context: SKRSContext2D, props: ShapeProperties): void {
  const { x, y, width, height } = box(props);
  const outline = newPath();
  if (props.cornerRadius) outline.roundRect(x, y, width, height, props.cornerRadius);
  else outline.rect(x, y, width, height);
  fillAndOutline(context, props, outline);
}

export function drawEllipse(context: SKRSContext2D, props: ShapeProperties): void {
  const { width, height, centerX, centerY } = box(props);
  const { startAngle = 0, endAngle = 360 } = props;
  const outline = newPath();
  outline.ellipse(centerX, centerY, width / 2, height / 2, 0, radians(startAngle), radians(endAngle));
  // Joins the two ends of a partial arc with a straight line, not by way of the centre.
  outline.closePath();
  fillAndOutline(context, props, outline);
}

export const drawPolygon = (context: SKRSContext2D, props: ShapeProperties) =>
  fillAndOutline(context, props, corners(props, new Array<number>(props.sides ?? 6).fill(1)));

export function drawStar(context: SKRSContext2D, props: ShapeProperties): void {
  const { corners: points = 5, innerRadius = 0.4 } = props;
  // Tips and notches alternate, so 5 points give 10 corners, with radius 1 at even places.
  const radii = Array.from({ length: 2 * points }, (_, at) => (at % 2 ? innerRadius : 1));
  fillAndOutline(context, props, corners(props, radii));
}

export function drawLine(context: SKRSContext2D, { points = [], stroke }: ShapeProperties): void {
  // Two points are four numbers; fewer make no line.
  if (points.length < 4 || !stroke) return;
  const outline = newPath();
  // Pairs of x and y; an odd number left at the end is ignored.
  for (let at = 0; at + 1 < points.length; at += 2) outline.lineTo(points[at], points[at + 1]);
  context.stroke(outline);
}

export function drawPath(context: SKRSContext2D, props: ShapeProperties): void {
  if (props.path) fillAndOutline(context, props, newPath(props.path));
}
