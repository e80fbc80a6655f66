import type { ShapeProperties, ShapeType } from '@/data/materials';

interface ShapeKind {
  /** A new one around the middle of the canvas. */
  make(cx: number, cy: number, colour: string): ShapeProperties;
  /** What a reset gives where nothing was recorded; undefined clears. */
  reset: ShapeProperties;
  /** What its panel shows besides the properties of all shapes. */
  shown: readonly string[];
  /** Its size is one of its properties; others get theirs from their outline. */
  hasSize: boolean;
}

const aroundCentre = { around: 'center' };
const defaultArrow = 'M -50,0 L 0,-30 L 0,-10 L 50,-10 L 50,10 L 0,10 L 0,30 Z';
const noHandles = { ...aroundCentre, resizeable: false, rotateable: false, skewable: false };

export const shapeKinds: Readonly<Record<ShapeType, ShapeKind>> = {
  rect: {
    make: (cx, cy, fill) => ({ x: cx - 50, y: cy - 40, width: 100, height: 80, cornerRadius: 8, fill }),
    reset: { width: 100, height: 80, cornerRadius: 8 },
    shown: ['cornerRadius'],
    hasSize: true,
  },
  ellipse: {
    make: (x, y, fill) => ({ x, y, width: 100, height: 80, fill }),
    reset: { width: 100, height: 80, startAngle: undefined, endAngle: undefined, innerRadius: undefined },
    shown: ['startAngle', 'endAngle', 'innerRadius'],
    hasSize: true,
  },
  polygon: {
    make: (x, y, fill) => ({ x, y, width: 80, height: 80, sides: 6, fill }),
    reset: { width: 80, height: 80, sides: 6, cornerRadius: undefined },
    shown: ['sides'],
    hasSize: true,
  },
  star: {
    make: (x, y, fill) => ({ x, y, width: 80, height: 80, corners: 5, innerRadius: 0.4, fill }),
    reset: { width: 80, height: 80, corners: 5, innerRadius: 0.4, cornerRadius: undefined },
    shown: ['corners', 'innerRadius', 'cornerRadius'],
    hasSize: true,
  },
  line: {
    make: (cx, y, stroke) => ({ x: cx - 50, y, points: [0, 0, 100, 0], stroke, strokeWidth: 4, strokeCap: 'round' }),
    reset: {
      points: [0, 0, 100, 0],
      strokeWidth: 4,
      strokeCap: 'round',
      dashPattern: undefined,
      curve: undefined,
      cornerRadius: undefined,
    },
    shown: ['strokeWidth', 'stroke', 'strokeCap', 'dashPattern', 'curve', 'cornerRadius', 'points'],
    hasSize: false,
  },
  path: {
    make: (x, y, fill) => ({ x, y, path: defaultArrow, fill, ...aroundCentre, editConfig: noHandles }),
    reset: {},
    shown: ['path'],
    hasSize: false,
  },
  image: {
    make: (x, y) => ({ x, y, width: 200, height: 200, ...aroundCentre }),
    reset: { width: 200, height: 200 },
    shown: [],
    hasSize: true,
  },
};

/** An element draws the whole ellipse without them, but a part of it with one alone. */
export const wholeEllipse = { startAngle: -180, endAngle: 180, innerRadius: 0 };

/** The same for a line: it would keep what a later keyframe has set. */
export const straightLine = { curve: false, cornerRadius: 0 };

/** The user moves and transforms every shape about its centre. */
export const editable = { draggable: true, editable: true, editConfig: aroundCentre };
