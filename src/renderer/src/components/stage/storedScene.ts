import type { Keyframe, MaterialData, MaterialTimeline, SerializedShape } from '@/data/materials';
import { isObject } from '@/lib/json';
import { copyOf } from './elements';

/** By shape id, ascending; a shape without keyframes has no entry. */
export type Keyframes = ReadonlyMap<string, readonly Keyframe[]>;

export const DEFAULT_DURATION = 3000;

/** What a material or a step of the history holds. */
export interface StoredScene {
  objects: readonly SerializedShape[];
  timeline: MaterialTimeline;
}

const isShape = (value: unknown): value is SerializedShape =>
  isObject(value) && typeof value.id === 'string' && typeof value.type === 'string' && isObject(value.data);

const isKeyframe = (value: unknown): value is Keyframe =>
  isObject(value) && Number.isFinite(value.time) && isObject(value.properties);

function readKeyframes(stored: unknown): Keyframes {
  const lists = Object.entries(isObject(stored) ? stored : {}).map(([id, list]) =>
    [id, Array.isArray(list) ? copyOf(list.filter(isKeyframe)).sort((a, b) => a.time - b.time) : []] as const
  );
  return new Map(lists.filter(([, list]) => list.length));
}

/** Takes from a stored scene whatever can be understood: it may be damaged, or written by another version. */
export function readScene({ objects, timeline }: Pick<MaterialData, 'objects' | 'timeline'> | StoredScene) {
  const { duration, keyframes } = isObject(timeline) ? timeline as MaterialTimeline : { duration: 0, keyframes: {} };
  return {
    shapes: (Array.isArray(objects) ? objects : []).filter(isShape).map((shape) => ({
      ...shape,
      name: String(shape.name ?? ''),
    })),
    duration: Number.isFinite(duration) && duration > 0 ? duration : DEFAULT_DURATION,
    keyframes: readKeyframes(keyframes),
  };
}
