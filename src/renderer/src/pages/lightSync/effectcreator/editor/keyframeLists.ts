import type { Keyframes } from '@/components/stage';
import type { Keyframe } from '@/data/materials';

/** A new keyframe takes the place of one that is closer than this, in ms. */
export const CLOSE = 50;

/** The keyframe on which a time stands, or -1. By mouse nobody finds its very moment. */
export function indexAt(list: readonly Keyframe[], time: number): number {
  const distances = list.map((keyframe) => Math.abs(keyframe.time - time));
  const nearest = Math.min(...distances);
  return nearest < CLOSE ? distances.indexOf(nearest) : -1;
}

/** The keyframe to which a change of a shape belongs, or -1. With a single one a shape stands still: it is that one's. */
export const indexForChange = (list: readonly Keyframe[], time: number): number =>
  list.length === 1 ? 0 : indexAt(list, time);

/** The list with a keyframe more, or with it in the place of another one. */
export const withKeyframe = (list: readonly Keyframe[], keyframe: Keyframe, index: number): Keyframe[] =>
  (index < 0 ? [...list, keyframe] : list.with(index, keyframe)).sort((one, other) => one.time - other.time);

/** A shape without keyframes has no list. */
export function withList(keyframes: Keyframes, id: string, list: readonly Keyframe[]): Keyframes {
  const next = new Map(keyframes);
  if (list.length) next.set(id, list);
  else next.delete(id);
  return next;
}
