import type { Keyframes } from '@/components/stage';
import type { Keyframe } from '@/data/materials';
import type { KeyframePlace } from './state';

/** A new keyframe takes the place of one that is closer than this, in ms. */
const CLOSE = 50;

/** The list with a keyframe more, or with it in the place of the nearest one. */
export function withKeyframe(list: readonly Keyframe[], keyframe: Keyframe): Keyframe[] {
  const distances = list.map(({ time }) => Math.abs(time - keyframe.time));
  const nearest = Math.min(...distances);
  const next = nearest < CLOSE ? list.with(distances.indexOf(nearest), keyframe) : [...list, keyframe];
  return next.sort((one, other) => one.time - other.time);
}

/** A shape without keyframes has no list. */
export function withList(keyframes: Keyframes, id: string, list: readonly Keyframe[]): Keyframes {
  const next = new Map(keyframes);
  if (list.length) next.set(id, list);
  else next.delete(id);
  return next;
}

/** Where the selected keyframe is after its list has changed: itself, or what took its place. */
export function follow(
  place: KeyframePlace | null,
  before: Keyframes,
  after: Keyframes,
  added: Keyframe,
): KeyframePlace | null {
  if (!place) return null;
  const list = after.get(place.objectId) ?? [];
  const selected = before.get(place.objectId)?.[place.keyframeIndex];
  const index = selected && list.includes(selected) ? list.indexOf(selected) : list.indexOf(added);
  return index < 0 ? null : { ...place, keyframeIndex: index };
}
