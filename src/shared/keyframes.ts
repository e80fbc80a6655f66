interface KeyframeOf<Properties> {
  /** In ms; a list ascends. */
  time: number;
  properties: Properties;
}

export const easeInOutCubic = (t: number) => (t < 0.5 ? 4 * t ** 3 : 1 - (-2 * t + 2) ** 3 / 2);

/** Red, green, blue and opacity, each with one digit or two; opaque without the last. */
function channels(colour: string): number[] {
  const digits = colour.length > 5 ? colour.slice(1) : colour.slice(1).replace(/./g, '$&$&');
  return [0, 2, 4, 6].map((at) => parseInt(digits.slice(at, at + 2) || 'ff', 16));
}

/** Both are "#" and 3, 4, 6 or 8 digits. What is opaque has six. */
export function interpolateColor(from: string, to: string, progress: number): string {
  const end = channels(to);
  return `#${
    channels(from)
      .map((start, at) => Math.round(start + (end[at] - start) * progress).toString(16).padStart(2, '0'))
      .join('')
      .replace(/^(.{6})ff$/, '$1')
  }`;
}

const onTheWay = (from: number, to: number, progress: number) => from + (to - from) * progress;

function between(name: string, from: unknown, to: unknown, progress: number): unknown {
  if (typeof from === 'number' && typeof to === 'number') {
    const number = onTheWay(from, to, progress);
    return name === 'corners' || name === 'sides' ? Math.round(number) : number;
  }
  const later = progress < 0.5 ? from : to;
  if (typeof from === 'string' && typeof to === 'string') {
    return from.startsWith('#') && to.startsWith('#') ? interpolateColor(from, to, progress) : later;
  }
  if (!Array.isArray(from) || !Array.isArray(to)) return from;
  const isOutline = name === 'points' && from.length === to.length;
  return isOutline ? from.map((part, at) => onTheWay(part as number, to[at] as number, progress)) : later;
}

/** Has the fields of `from`; what only `to` has is left out. */
export const interpolateProperties = <Properties extends object>(from: Properties, to: Properties, progress: number) =>
  Object.fromEntries(
    Object.entries(from).map(([name, value]) => [name, between(name, value, to[name as keyof Properties], progress)]),
  ) as Properties;

/** What tells where the middle of a shape is that turns and grows about its corner, `x` and `y`. */
interface Placed {
  x?: number;
  y?: number;
  rotation?: number;
  scale?: number;
  /** In place of one for both directions. */
  scaleX?: number;
  scaleY?: number;
  width?: number;
  height?: number;
  /** x0, y0, x1, y1, … from the corner on. */
  points?: readonly number[];
}

/** In degrees; no keyframe holds it. */
interface Slant {
  skewX?: number;
  skewY?: number;
}

const radians = (degrees: number) => (degrees * Math.PI) / 180;
const middleOf = (values: readonly number[]) => (Math.min(...values) + Math.max(...values)) / 2;

/** The way from its corner to its middle. */
export function toMiddle(
  { rotation = 0, scale = 1, scaleX = scale, scaleY = scale, width = 0, height = 0, points }: Placed,
  { skewX = 0, skewY = 0 }: Slant = {},
) {
  const right = scaleX * (points ? middleOf(points.filter((_value, at) => at % 2 === 0)) : width / 2);
  const down = scaleY * (points ? middleOf(points.filter((_value, at) => at % 2)) : height / 2);
  const [x, y] = [right + radians(skewX) * down, down + radians(skewY) * right];
  const [cos, sin] = [Math.cos(radians(rotation)), Math.sin(radians(rotation))];
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}

/** The corner of a shape that turns is on an arc: its middle goes straight. */
function turned<Properties extends Placed>(
  from: Properties,
  to: Properties,
  progress: number,
  slant: Slant,
): Properties {
  const properties = interpolateProperties(from, to, progress);
  if (typeof properties.rotation !== 'number' || from.rotation === to.rotation) return properties;
  const [start, end, now] = [from, to, properties].map((moment) => toMiddle(moment, slant));
  const { x = 0, y = 0 } = properties;
  return {
    ...properties,
    x: x + onTheWay(start.x, end.x, progress) - now.x,
    y: y + onTheWay(start.y, end.y, progress) - now.y,
  };
}

/**
 * The properties of a shape at a moment of its timeline; nothing without keyframes. One that turns about its corner, `x`
 * and `y`, tells its slant.
 */
export function resolveKeyframeAt<Properties extends object>(
  keyframes: readonly KeyframeOf<Properties>[],
  currentTime: number,
  slant?: Slant,
): Properties | undefined {
  const last = keyframes.at(-1);
  if (!last) return undefined;
  if (currentTime >= last.time) return { ...last.properties };
  const previous = keyframes.findLast(({ time }) => time <= currentTime) ?? keyframes[0];
  const next = keyframes.find(({ time }) => time >= currentTime)!;
  if (previous.time === next.time) return { ...previous.properties };
  const progress = easeInOutCubic((currentTime - previous.time) / (next.time - previous.time));
  return slant
    ? turned(previous.properties, next.properties, progress, slant)
    : interpolateProperties(previous.properties, next.properties, progress);
}
