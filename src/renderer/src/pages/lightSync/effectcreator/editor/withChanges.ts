import type { Keyframe, ShapeProperties } from '@/data/materials';
import { type Placed, resolveKeyframeAt, toMiddle } from '@shared/keyframes';
import { moved } from './keyframeLists';
import type { Unchosen } from './state';

interface Moment {
  time: number;
  /** The keyframe on which the time stands, or -1, and when a new one would be. */
  index: number;
  isSelected: boolean;
  unchosen?: Unchosen;
  newTime: number;
  /** What the keyframes make of the shape, and what the user has made of it. */
  played: ShapeProperties;
  shown: ShapeProperties;
  /** Nothing where `x` and `y` are its middle. */
  slant?: { skewX?: number; skewY?: number };
}

type Part = (properties: ShapeProperties) => unknown;

const isSame = (one: unknown, other: unknown) =>
  typeof one === 'number' && typeof other === 'number'
    ? Math.abs(one - other) < 0.001
    : JSON.stringify(one) === JSON.stringify(other);

const isShared = (list: readonly Keyframe[], part: Part) =>
  list.every(({ properties }) => isSame(part(properties), part(list[0].properties)));

/** Keyframes that are all the same still wait for what is to happen between them. */
export const isAnimated = (list: readonly Keyframe[]) =>
  !Object.keys(list[0].properties).every((name) => isShared(list, (properties) => properties[name]));

const isPlace = (name: string) => name === 'x' || name === 'y';

const isColour = (name: string) => name === 'fill' || name === 'stroke';

/**
 * Whether a change of a property is meant for the keyframe at which it is made, and not for the whole. A later one to which
 * the user went is the one he means, the first only when he clicked it, and never for its colour.
 */
function isForMoment(name: string, list: readonly Keyframe[], moment: Moment): boolean {
  const { index, isSelected, unchosen, shown } = moment;
  if (name === 'opacity' && shown.opacity === 0) return true;
  if (unchosen === 'copied' || (unchosen && isColour(name))) return false;
  return !isAnimated(list) || (!unchosen && (index > 0 || (isSelected && !isColour(name))));
}

/** The names of what changes in all keyframes. */
const sharedOf = (list: readonly Keyframe[], changed: readonly string[], moment: Moment) =>
  changed.filter((name) =>
    !isPlace(name) && !isForMoment(name, list, moment) && isShared(list, (properties) => properties[name])
  );

/** Two numbers: the place of a shape's middle. */
function middleOf(properties: ShapeProperties, slant: Moment['slant']): number[] {
  const { x = 0, y = 0 } = properties as Placed;
  const way = slant ? toMiddle(properties as Placed, slant) : { x: 0, y: 0 };
  return [x + way.x, y + way.y];
}

/** One that turns or grows on the spot has its corner elsewhere in each keyframe, or its middle. */
const staysInPlace = (list: readonly Keyframe[], slant: Moment['slant']) =>
  [undefined, slant].some((about) => [0, 1].every((at) => isShared(list, (own) => middleOf(own, about)[at])));

/** The keyframes with other values, and the middle of the shape as far from where it was in each. */
function withShared(list: readonly Keyframe[], moment: Moment, changed: readonly string[]): Keyframe[] {
  const { unchosen, played, shown, slant } = moment;
  const shared = Object.fromEntries(sharedOf(list, changed, moment).map((name) => [name, shown[name]]));
  const isMoved = changed.some(isPlace);
  const before = middleOf(played, slant);
  const after = middleOf(isMoved ? shown : { ...played, ...shared }, slant);
  const goes = !isMoved || unchosen === 'copied' || (!isForMoment('x', list, moment) && staysInPlace(list, slant));
  return list.map(({ time, properties }) => {
    const next = { ...properties, ...shared };
    const [from, to] = [middleOf(properties, slant), middleOf(next, slant)];
    const [right, down] = [0, 1].map((at) => from[at] - to[at] + (goes ? after[at] - before[at] : 0));
    return { time, properties: moved(next, right, down) };
  });
}

/**
 * The keyframes of a shape with what was changed by hand. What all of them share changes in all; the rest changes in the
 * one on which the time stands, or makes a new one.
 */
export function withChanges(list: readonly Keyframe[], moment: Moment): readonly Keyframe[] {
  const { time, index, newTime, played, shown, slant } = moment;
  const changed = Object.keys(shown).filter((name) => !isSame(played[name], shown[name]));
  if (!changed.length) return list;
  const next = withShared(list, moment, changed);
  const now: ShapeProperties = resolveKeyframeAt<ShapeProperties>(next, time, slant)!;
  if (changed.every((name) => isSame(now[name], shown[name]))) return next;
  if (index < 0)
    return [...next, { time: newTime, properties: shown }].sort((one, other) => one.time - other.time);
  const here = Object.fromEntries(changed.map((name) => [name, shown[name]]));
  return next.with(index, { time: next[index].time, properties: { ...next[index].properties, ...here } });
}
