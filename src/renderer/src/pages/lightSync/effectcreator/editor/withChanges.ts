import type { Keyframe, ShapeProperties } from '@/data/materials';
import { type Placed, toMiddle } from '@shared/keyframes';
import { moved } from './keyframeLists';

interface Moment {
  /** The keyframe on which the time stands, or -1. */
  index: number;
  isSelected: boolean;
  /** Its place is still to be found: it moves with its whole way. */
  isCopy: boolean;
  /** What the keyframes make of the shape, and what the user has made of it. */
  played: ShapeProperties;
  shown: ShapeProperties;
  /** Nothing where `x` and `y` are its middle. */
  slant?: { skewX?: number; skewY?: number };
}

const places = ['x', 'y'];

const isSame = (one: unknown, other: unknown): boolean => {
  if (typeof one === 'number' && typeof other === 'number') return Math.abs(one - other) < 0.001;
  if (!Array.isArray(one) || !Array.isArray(other)) return JSON.stringify(one) === JSON.stringify(other);
  return one.length === other.length && one.every((part, at) => isSame(part, other[at]));
};

const isShared = (list: readonly Keyframe[], part: (properties: ShapeProperties) => unknown) =>
  list.every(({ properties }) => isSame(part(properties), part(list[0].properties)));

/** Two numbers: the place of a shape's middle. */
function middleOf(properties: ShapeProperties, slant: Moment['slant']): number[] {
  const { x = 0, y = 0 } = properties as Placed;
  const way = slant ? toMiddle(properties as Placed, slant) : { x: 0, y: 0 };
  return [x + way.x, y + way.y];
}

/**
 * The keyframes of a shape with what was changed by hand. The selected one takes it alone. Without one, what all of them
 * share changes in all, and the rest where the time stands; between two it is lost.
 */
export function withChanges(list: readonly Keyframe[], moment: Moment): readonly Keyframe[] {
  const { index, isSelected, isCopy, played, shown, slant } = moment;
  const changed = Object.keys(shown).filter((name) => !isSame(played[name], shown[name]));
  if (!changed.length) return list;
  const shared = changed.filter((name) => isShared(list, (properties) => properties[name]));
  const take = (properties: ShapeProperties, names: readonly string[]): ShapeProperties => ({
    ...properties,
    ...Object.fromEntries(names.filter((name) => !places.includes(name)).map((name) => [name, shown[name]])),
  });
  const [before, grown, after] = [played, take(played, shared), shown].map((own) => middleOf(own, slant));
  const here = places.map((_name, axis) => after[axis] - before[axis]);
  const all = places.map((name, axis) => {
    // What is made larger in the panel keeps its corner, by its handles its middle.
    if (!changed.includes(name) && !isSame(here[axis], 0)) return grown[axis] - before[axis];
    // One that turns or grows on the spot has its corner elsewhere in each keyframe: its middle counts as well.
    return isCopy || shared.includes(name) || isShared(list, (own) => middleOf(own, slant)[axis]) ? here[axis] : 0;
  });
  return list.map((keyframe, at) => {
    const isHere = at === index;
    if (isSelected && !isHere) return keyframe;
    const { time, properties } = keyframe;
    const next = take(properties, isHere ? changed : shared);
    const [from, to] = [properties, next].map((own) => middleOf(own, slant));
    const [right, down] = (isHere ? here : all).map((way, axis) => from[axis] - to[axis] + way);
    return { time, properties: moved(next, right, down) };
  });
}
