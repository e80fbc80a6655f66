import type { Keyframe, ShapeProperties } from '@/data/materials';
import { type Placed, resolveKeyframeAt, toMiddle } from '@shared/keyframes';
import { moved } from './keyframeLists';

const isSame = (one: unknown, other: unknown) =>
  typeof one === 'number' && typeof other === 'number'
    ? Math.abs(one - other) < 0.001
    : JSON.stringify(one) === JSON.stringify(other);

const areSame = (values: readonly unknown[]) => values.every((value) => isSame(value, values[0]));

interface Moment {
  time: number;
  /** The keyframe on which the time stands, or -1, and when a new one would be. */
  index: number;
  newTime: number;
  /** What the keyframes make of the shape, and what the user has made of it. */
  played: ShapeProperties;
  shown: ShapeProperties;
  /** Nothing where `x` and `y` are its middle. */
  slant?: { skewX?: number; skewY?: number };
}

/**
 * The keyframes of a shape with what was changed by hand. What is the same in all of them changes in all; the rest changes
 * in the one on which the time stands, or makes a new one.
 */
export function withChanges(list: readonly Keyframe[], moment: Moment): readonly Keyframe[] {
  const { time, index, newTime, played, shown, slant } = moment;
  const changed = Object.keys(shown).filter((name) => !isSame(played[name], shown[name]));
  if (!changed.length) return list;
  const pick = (names: readonly string[]) => Object.fromEntries(names.map((name) => [name, shown[name]]));
  const isPlace = (name: string) => name === 'x' || name === 'y';
  /** The second keyframe of a shape may be on its way. */
  const isCommon = (valueOf: (properties: ShapeProperties) => unknown) =>
    list.length > 1 && areSame(list.map(({ properties }) => valueOf(properties)));
  const common = pick(changed.filter((name) => !isPlace(name) && isCommon((properties) => properties[name])));

  const corner = ({ x = 0, y = 0 }: ShapeProperties) => [x, y] as number[];
  const middle = (properties: ShapeProperties) => {
    const [x, y] = corner(properties);
    const way = slant ? toMiddle(properties as Placed, slant) : { x: 0, y: 0 };
    return [x + way.x, y + way.y];
  };
  // One that turns or grows on the spot has its corner elsewhere in each keyframe.
  const isMoved = changed.some(isPlace);
  const staysInPlace = [corner, middle].some((placeOf) => [0, 1].every((at) => isCommon((own) => placeOf(own)[at])));
  const [before, after] = [played, isMoved ? shown : { ...played, ...common }].map(middle);
  const way = staysInPlace || !isMoved ? after.map((end, at) => end - before[at]) : [0, 0];

  const next = list.map(({ time: own, properties }) => {
    const others = { ...properties, ...common };
    const [from, to] = [properties, others].map(middle);
    return { time: own, properties: moved(others, from[0] + way[0] - to[0], from[1] + way[1] - to[1]) };
  });
  const now: ShapeProperties = resolveKeyframeAt<ShapeProperties>(next, time, slant)!;
  if (changed.every((name) => isSame(now[name], shown[name]))) return next;
  return index < 0
    ? [...next, { time: newTime, properties: shown }].sort((one, other) => one.time - other.time)
    : next.with(index, { ...next[index], properties: { ...next[index].properties, ...pick(changed) } });
}
