import { copyOf, isDrawable } from '@/components/stage';
import type { Keyframe, ShapeProperties } from '@/data/materials';
import { shapeKinds, straightLine, wholeEllipse } from './shapeKinds';
import type { EditorShape } from './state';

type Shape = Pick<EditorShape, 'type' | 'element'>;

/** What was set; the element itself answers with a default for the rest. */
const valueOf = ({ element }: Shape, name: string): unknown => copyOf(element.get(name as keyof typeof element));

const isSet = ([, value]: readonly [string, unknown]) => value !== undefined;
const own = (shape: Shape, names: readonly string[]) =>
  Object.fromEntries(names.map((name) => [name, valueOf(shape, name)] as const).filter(isSet));

const numberOr = (fallback: number, value: unknown) => (typeof value === 'number' ? value : fallback);
const rotationOf = ({ element }: Shape) => numberOr(0, element.rotation);
const scaleOf = ({ element }: Shape) => numberOr(1, element.scaleX);

function common(shape: Shape, scales: ShapeProperties = { scale: scaleOf(shape) }): ShapeProperties {
  const { element } = shape;
  return {
    x: numberOr(0, element.x),
    y: numberOr(0, element.y),
    rotation: rotationOf(shape),
    ...scales,
    opacity: numberOr(1, element.opacity),
  };
}

/** A picture's fill is the picture itself. */
const fillOf = (shape: Shape) => (shape.type === 'image' ? {} : own(shape, ['fill']));

/** A line or path is as large as its outline. */
const sizeOf = ({ type, element }: Shape) => (shapeKinds[type].hasSize ? element : element.boxBounds);

/** From 0 to 360. */
const angleShown = (rotation: number) => (rotation === 360 ? rotation : ((rotation % 360) + 360) % 360);

/** For the panel. */
export function shownProperties(shape: Shape): ShapeProperties {
  const { type } = shape;
  const { width, height } = sizeOf(shape);
  const properties = common(shape);
  return {
    ...properties,
    rotation: angleShown(rotationOf(shape)),
    width,
    height,
    ...(type === 'rect' ? { cornerRadius: 0 } : {}),
    ...own(shape, shapeKinds[type].shown),
    ...fillOf(shape),
  };
}

/**
 * For a keyframe. A path's outline is never animated; an ellipse that is whole and a line that is straight say so. Works of
 * others can have two scales, in the shape or in its keyframes.
 */
export function captureShapeProperties(shape: Shape, keyframes: readonly Keyframe[] = []): ShapeProperties {
  const { shown, hasSize } = shapeKinds[shape.type];
  const { scaleX = 1, scaleY = 1, skewX, skewY } = shape.element;
  const isTold = (name: string) => keyframes.some(({ properties }) => name in properties);
  // A slanted picture gets two when it is turned.
  const willHaveTwo = !!(skewX || skewY) && !isTold('scale');
  const hasTwo = scaleX !== scaleY || willHaveTwo || isTold('scaleX') || isTold('scaleY');
  return {
    ...common(shape, hasTwo ? { scaleX, scaleY } : undefined),
    ...(hasSize ? own(shape, ['width', 'height']) : {}),
    ...(shape.type === 'rect' ? { cornerRadius: 0 } : {}),
    ...(shape.type === 'ellipse' ? wholeEllipse : {}),
    ...(shape.type === 'line' ? straightLine : {}),
    ...own(shape, shown.filter((name) => name !== 'path')),
    ...fillOf(shape),
  };
}

/** The same angle, as many whole turns away as bring it nearest to another one. */
export const angleNextTo = (other: number, degrees: number) => degrees + 360 * Math.round((other - degrees) / 360);

export function initialPropertiesOf(shape: Shape): ShapeProperties {
  const { x, y } = common(shape);
  return { x, y, ...own(shape, ['path', ...Object.keys(shapeKinds[shape.type].reset)]) };
}

export function resetProperties({ type, element, initialProperties }: EditorShape): void {
  const { x = 0, y = 0 } = initialProperties as Record<string, number>;
  // The handles can also slant it.
  const upright = element.get('skewX') || element.get('skewY') ? { skewX: 0, skewY: 0 } : {};
  element.set(
    copyOf({ x, y, rotation: 0, scale: 1, opacity: 1, ...upright, ...shapeKinds[type].reset, ...initialProperties }),
  );
}

const numberIn = (value: unknown) => (typeof value === 'number' ? value : Number.parseFloat(String(value)));

/** A line has no size of its own: its points move. */
function resizeLine({ element }: Shape, side: 'width' | 'height', value: number): void {
  // One that is flat stays so.
  if (!element.boxBounds[side]) return;
  if (side === 'width') element.resizeWidth(value);
  else element.resizeHeight(value);
}

/** From number to number, as the panel shows them. It shows none below 0, which handles leave: next to these. */
const angleAfter = (before: number, target: number) =>
  before < 0 ? angleNextTo(before, target) : before - angleShown(before) + target;

/**
 * Shapes turn and grow about their centre. A value with which nothing can be drawn changes nothing. An animated shape turns
 * from the angle `before`.
 */
export function changeProperty(shape: EditorShape, key: string, value: unknown, before?: number): void {
  const { element, type } = shape;
  if (key === 'rotation') {
    const target = numberIn(value) || 0;
    // A whole turn looks like none, but can be played.
    const alone = target === 360 ? target : angleNextTo(0, target);
    const angle = before === undefined ? alone : angleAfter(before, target);
    element.rotateOf('center', angle - rotationOf(shape));
    element.rotation = angle;
  } else if (key === 'scale') {
    const target = numberIn(value) || 1;
    const current = scaleOf(shape);
    if (current) element.scaleOf('center', target / current);
    else element.scale = target;
  } else if (!isDrawable(key, value) || (type === 'image' && key === 'fill')) {
    return;
  } else if (type === 'line' && (key === 'width' || key === 'height')) {
    resizeLine(shape, key, value as number);
  } else {
    const whole = type === 'ellipse' && key in wholeEllipse
      ? { ...wholeEllipse, ...own(shape, Object.keys(wholeEllipse)) }
      : {};
    element.set({ ...whole, [key]: copyOf(value) });
  }
}
