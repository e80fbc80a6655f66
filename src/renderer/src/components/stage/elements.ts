import {
  Box,
  dataType,
  Direction9,
  Ellipse,
  Image,
  ImageEvent,
  Line,
  Path,
  PathConvert,
  Polygon,
  Rect,
  Star,
  UI,
} from 'leafer-ui';
import type { Keyframe, ShapeProperties, ShapeType } from '@/data/materials';
import { resolveKeyframeAt } from '@shared/keyframes';

const kinds: Record<ShapeType, new(data?: object) => UI> = {
  rect: Rect,
  ellipse: Ellipse,
  polygon: Polygon,
  star: Star,
  line: Line,
  path: Path,
  image: Image,
};

// The library keeps only what it knows.
for (const name of ['naturalWidth', 'naturalHeight']) Image.addAttr(name, undefined as never, dataType);

const number = String.raw`[-+]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[-+]?\d+)?(?!\d)[\s,]*`;
/** Radii and angle, two flags, and the place. */
const arc = new RegExp(String.raw`(?<!\d)((?:${number}){3})([01])[\s,]*([01])[\s,]*((?:${number}){2})`, 'gi');

// Icons have no blank behind the flags of an arc, and the library reads them and the place as one number.
const given = Object.getOwnPropertyDescriptor(UI.prototype, 'path')!;
Object.defineProperty(UI.prototype, 'path', {
  ...given,
  set(path: unknown) {
    // A handle that resizes a shape gives numbers, which are no outline in a stored work. The editor's frame keeps them:
    // whoever gives them goes on writing there.
    const text = Array.isArray(path) && !(this instanceof Box) ? PathConvert.stringify(path) : path;
    const isText = typeof text === 'string';
    given.set!.call(this, isText ? text.replace(/a[^a-df-z]+/gi, (arcs) => arcs.replace(arc, '$1$2 $3 $4')) : text);
  },
});

const isNumber = (value: unknown) => Number.isFinite(value);
const areNumbers = (value: unknown) => Array.isArray(value) && value.every(isNumber);
const isCount = (value: unknown) => isNumber(value) && (value as number) <= 360;
const isLength = (value: unknown) => isNumber(value) && (value as number) >= 0;
const isPlace = (value: unknown) => typeof value !== 'string' || isNumber(Direction9[value as never]);

const checks: Record<string, (value: unknown) => boolean> = {
  ...Object.fromEntries(
    [
      'x',
      'y',
      'width',
      'height',
      'rotation',
      'scaleX',
      'scaleY',
      'skewX',
      'skewY',
      'opacity',
      'strokeWidth',
      'startAngle',
      'endAngle',
      'zIndex',
    ].map((name) => [name, isNumber]),
  ),
  // An addition to the library, which is not here.
  filter: () => false,
  around: isPlace,
  origin: isPlace,
  sides: isCount,
  corners: isCount,
  points: areNumbers,
  // The browser takes no notice of a list with less than nothing, and keeps that of the last shape.
  dashPattern: (list) => Array.isArray(list) && list.every(isLength),
  innerRadius: isLength,
  cornerRadius: (value) => [1, 2, 3, 4].includes([value].flat().length) && [value].flat().every(isLength),
  scale: (value) => isNumber(value) || typeof value === 'object',
  url: (value) => typeof value === 'string',
  // Half of a path has no size, and neither have those around it then.
  path: (path) => typeof path === 'string' && isNumber(new Path({ path }).boxBounds.width),
};

const laidOut = new WeakMap<object, boolean>();

/** Gradients know many ways to be wrong. The library tells when it lays a shape out, and lays out nothing after that. */
function canBeLaidOut(name: string, value: object): boolean {
  let can = laidOut.get(value);
  if (can !== undefined) return can;
  try {
    // With its shadow: a half transparent shape is drawn aside first, on a surface of that size.
    const { width, height } = new Rect({ width: 9, height: 9, [name]: value }).getBounds('render', 'inner');
    can = isNumber(width + height);
  } catch {
    can = false;
  }
  laidOut.set(value, can);
  return can;
}

/** Whether an element can be drawn with this value. One that cannot would take others with it. Nothing clears a value. */
export function isDrawable(name: string, value: unknown): boolean {
  if (value === undefined) return true;
  if (Object.hasOwn(checks, name)) return checks[name](value);
  // The browser takes no notice of "none", and paints in the colour of the last shape. An empty text paints nothing.
  if (value && typeof value === 'string' && (name === 'fill' || name === 'stroke')) return CSS.supports('color', value);
  return typeof value !== 'object' || value === null || canBeLaidOut(name, value);
}

/** Whether the library keeps the property, as against its own methods and workings. */
function isProperty(element: UI, name: string): boolean {
  for (let owner: object | null = element; owner; owner = Object.getPrototypeOf(owner)) {
    const property = Object.getOwnPropertyDescriptor(owner, name);
    if (property) return Boolean(property.set);
  }
  return false;
}

/** Lists and records anew, long texts shared. */
export function copyOf<T>(value: T): T {
  if (Array.isArray(value)) return value.map(copyOf) as T;
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, copyOf(part)])) as T;
}

/** Made of what is stored, whatever that is; nothing when no element is of this type. */
export function makeElement(type: string, data: ShapeProperties): UI | null {
  if (!Object.hasOwn(kinds, type)) return null;
  const element = new kinds[type as ShapeType]();
  for (const [name, value] of Object.entries(data)) {
    // An empty fill would hide a picture. Others may get a colour later.
    if (value === '' && type === 'image') continue;
    if (value !== null && name !== 'tag' && isProperty(element, name) && isDrawable(name, value)) {
      element.set({ [name]: copyOf(value) });
    }
  }
  return element;
}

/** As a material holds it. */
export function serializeElement(element: UI): ShapeProperties {
  const { zIndex = 0, ...data } = element.toJSON() as ShapeProperties;
  return { ...copyOf(data), zIndex };
}

const isSame = (one: unknown, other: unknown) =>
  one === other
  || (Array.isArray(one) && Array.isArray(other) && one.length === other.length
    && one.every((part, at) => part === other[at]));

/** Only `x`, `y` and what the element has a value for. A picture's fill is the picture itself, and stays. */
export function applyProperties(element: UI, properties: object): void {
  const current = element as unknown as Record<string, unknown>;
  for (const [name, value] of Object.entries(properties)) {
    if (name === 'fill' && current.url) continue;
    const isKnown = name === 'x' || name === 'y' || current[name] !== undefined;
    if (isKnown && !isSame(current[name], value) && isProperty(element, name) && isDrawable(name, value))
      current[name] = copyOf(value);
  }
}

/** Of a shape that turns about its corner, `x` and `y`. Others turn about their middle. */
const slantOf = (element: UI) => (element.around || element.origin ? undefined : element);

/** They tell angles, but no place: the shape turns where it is. */
const onlyTurn = (keyframes: readonly Keyframe[]) =>
  keyframes.some(({ properties: { x, y } }) => [x, y].includes(undefined))
  && new Set(keyframes.map(({ properties }) => properties.rotation)).size > 1;

function middleOf(element: UI) {
  const { x, y, width, height } = element.getBounds('box', 'local');
  return { x: x + width / 2, y: y + height / 2 };
}

/** From now on it turns and grows about its middle, which stays where it is. */
function turnAboutMiddle(element: UI): void {
  const before = middleOf(element);
  element.origin = 'center';
  const { x, y } = middleOf(element);
  element.move(before.x - x, before.y - y);
}

/** Shows what the keyframes of a shape say about a moment, and gives it. */
export function playAt(element: UI, keyframes: readonly Keyframe[], time: number): ShapeProperties {
  if (slantOf(element) && onlyTurn(keyframes)) turnAboutMiddle(element);
  const properties = resolveKeyframeAt(keyframes, time, slantOf(element)) ?? {};
  applyProperties(element, properties);
  return properties;
}

/** Tells the picture's own size, once. */
export const onPictureLoaded = (element: UI, act: (size: { width: number; height: number }) => void) =>
  element.once(ImageEvent.LOADED, ({ image }: ImageEvent) => act({ width: image.width, height: image.height }));
