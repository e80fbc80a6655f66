/** The shapes that a preset can put on the preview's stage, and the properties that get through. */
export const shapeKinds = ['Rect', 'Ellipse', 'Polygon', 'Star', 'Line', 'Group', 'Path'] as const;
export type ShapeKind = (typeof shapeKinds)[number];

export const shapeProperties = [
  'x',
  'y',
  'width',
  'height',
  'rotation',
  'scale',
  'scaleX',
  'scaleY',
  'skewX',
  'skewY',
  'origin',
  'around',
  'opacity',
  'visible',
  'zIndex',
  'blendMode',
  'fill',
  'stroke',
  'strokeWidth',
  'strokeAlign',
  'strokeCap',
  'strokeJoin',
  'dashPattern',
  'dashOffset',
  'cornerRadius',
  'sides',
  'corners',
  'innerRadius',
  'startAngle',
  'endAngle',
  'points',
  'curve',
  'closed',
  'path',
  'windingRule',
  'shadow',
  'innerShadow',
  'blur',
] as const;
export type ShapeProperty = (typeof shapeProperties)[number];

/** What happened on the stage in one frame, in its order. Number 0 is the stage itself. */
export type StageChange =
  | ['make', id: number, kind: ShapeKind]
  | ['set', id: number, name: string, value: unknown]
  | ['add', parent: number, child: number, index: number | null]
  | ['remove' | 'drop', id: number]
  | ['call', number: number, service: CaptureName, method: CaptureMethod, argument: unknown]
  | ['toast', kind: ToastKind, text: string, isReady: boolean, values: unknown, options: unknown];

export type CaptureName = 'screen' | 'camera';
export const captureMethods = ['start', 'stop', 'setMirror', 'updateConfig'] as const;
export type CaptureMethod = (typeof captureMethods)[number];
export const toastKinds = ['success', 'error', 'info', 'warning'] as const;
export type ToastKind = (typeof toastKinds)[number];

/** What a preset knows of a capture service; a frame comes only when there is a new one. */
export interface CaptureNews {
  isRunning: boolean;
  mirror: boolean;
  sampleWidth: number;
  sampleHeight: number;
  /** The answer to a call, by its number. */
  answer?: { number: number; error?: string };
}
