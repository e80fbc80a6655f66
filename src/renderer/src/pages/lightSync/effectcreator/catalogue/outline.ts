/*
 * Turns the properties of a shape into an SVG path and the box to view it in. The table at the end
 * picks the function for each shape type; polygons and stars share one, and polygons, stars and
 * ellipses all place their points through the same ellipse formula. Images have no outline here.
 */
import type { ShapeProperties, ShapeType } from '@/data/materials';

/** A shape in small, as an SVG path. */
export interface Outline {
  path: string;
  /** Its box: x, y, width, height. */
  box: readonly [number, number, number, number];
  /** Drawn as a line of this width; filled without one. */
  lineWidth?: number;
  dashes?: readonly number[];
}

type Point = readonly [x: number, y: number];

const sizeOf = ({ width, height }: ShapeProperties) => [width as number, height as number] as const;
const closed = (points: readonly Point[]) => `M${points.map((point) => point.join()).join('L')}Z`;
/**
 * Degrees start at the right and go clockwise, as y grows downwards; -90 is the top. A reach of 1
 * lies on the edge, 0 in the middle.
 */
const onEllipse = (width: number, height: number, degrees: number, reach = 1): Point => {
  const angle = (degrees * Math.PI) / 180;
  return [(width / 2) * (1 + reach * Math.cos(angle)), (height / 2) * (1 + reach * Math.sin(angle))];
};

/** Corners around the middle, the first straight up; each second one reaches as far as `inner`. */
function spikes(properties: ShapeProperties, count: number, inner?: number): Outline {
  const [width, height] = sizeOf(properties);
  const corners = inner === undefined ? count : 2 * count;
  const reach = (at: number) => (inner !== undefined && at % 2 ? inner : 1);
  const points = Array.from(
    { length: corners },
    (_, at) => onEllipse(width, height, (360 * at) / corners - 90, reach(at)),
  );
  // The box is that of the whole ellipse, not of the corners: a triangle of size 140 ends at y
  // 105.
  return { path: closed(points), box: [0, 0, width, height] };
}

function rect(properties: ShapeProperties): Outline {
  const [width, height] = sizeOf(properties);
  const { cornerRadius } = properties as { cornerRadius: number | number[] };
  const radii = Array.isArray(cornerRadius) ? cornerRadius : new Array<number>(4).fill(cornerRadius);
  // No radius may exceed half a side, or the arcs would overlap: a 150 by 60 box with radius 50
  // gets 30, which makes its ends half circles.
  const [a, b, c, d] = radii.map((radius) => Math.min(radius, width / 2, height / 2));
  const arc = (radius: number, x: number, y: number) => `a${radius},${radius} 0 0 1 ${x},${y}`;
  // Clockwise from the top edge; the radii are for top left, top right, bottom right and bottom
  // left.
  const path = `M${a},0H${width - b}${arc(b, b, b)}V${height - c}${arc(c, -c, c)}H${d}${arc(d, -d, -d)}V${a}${
    arc(a, a, -a)
  }Z`;
  return { path, box: [0, 0, width, height] };
}

function ellipse(properties: ShapeProperties): Outline {
  const [width, height] = sizeOf(properties);
  const { startAngle = -180, endAngle = 180, innerRadius = 0 } = properties as Record<string, number>;
  // 49 points make 48 steps, 7.5 degrees each for a full turn.
  const steps = Array.from({ length: 49 }, (_, at) => startAngle + ((endAngle - startAngle) * at) / 48);
  const edge = (reach: number) => steps.map((degrees) => onEllipse(width, height, degrees, reach));
  // Out along the outer edge and back along the inner one, which leaves a ring's hole open. With
  // an inner radius of 0 the way back collapses into the middle and gives a slice.
  return { path: closed([...edge(1), ...edge(innerRadius).reverse()]), box: [0, 0, width, height] };
}

function line({ points, curve, strokeWidth, dashPattern }: ShapeProperties): Outline {
  const flat = points as number[];
  // The list is flat, x and y in turn.
  const places = flat.flatMap((x, at): Point[] => (at % 2 ? [] : [[x, flat[at + 1]]]));
  const middle = (at: number) => places[at].map((value, axis) => (value + places[at + 1][axis]) / 2).join();
  // Inner points are controls and the curve joins halfway between them: 0,40 60,0 120,40 begins as
  // M0,40 Q60,0 90,20.
  const path = curve
    ? `M${places[0].join()}${places.slice(1, -1).map((place, at) => `Q${place.join()} ${middle(at + 1)}`).join('')}L${
      places.at(-1)!.join()
    }`
    : `M${places.map((place) => place.join()).join('L')}`;
  const [xs, ys] = [places.map(([x]) => x), places.map(([, y]) => y)];
  const [x, y] = [Math.min(...xs), Math.min(...ys)];
  return {
    path,
    box: [x, y, Math.max(...xs) - x, Math.max(...ys) - y],
    lineWidth: strokeWidth as number,
    dashes: dashPattern as number[],
  };
}

export const outlineOf: Readonly<Record<Exclude<ShapeType, 'image'>, (properties: ShapeProperties) => Outline>> = {
  rect,
  ellipse,
  polygon: (properties) => spikes(properties, properties.sides as number),
  star: (properties) => spikes(properties, properties.corners as number, properties.innerRadius as number),
  line,
  path: ({ path }) => ({ path: path as string, box: [-50, -50, 100, 100] }),
};
