import type { MaterialTimeline, SerializedShape } from '@/data/materials';
import { isObject, parseJson } from '@/lib/json';

export const emptyTimeline = (): MaterialTimeline => ({ duration: 3000, keyframes: {} });

/** The shapes of a record; none when they cannot be read. */
export function parseApiObjects(raw: unknown): SerializedShape[] {
  const value = typeof raw === 'string' ? parseJson(raw) : raw;
  return Array.isArray(value) ? value : [];
}

/** The timeline of a record: saved materials wrap it, updated ones hold it bare. */
export function parseApiTimeline(raw: unknown): MaterialTimeline {
  const value = typeof raw === 'string' ? parseJson(raw) : raw;
  const bare = isObject(value) && isObject(value.timeline) ? value.timeline : value;
  if (!isObject(bare) || typeof bare.duration !== 'number' || !isObject(bare.keyframes)) return emptyTimeline();
  return { duration: bare.duration, keyframes: { ...bare.keyframes } as MaterialTimeline['keyframes'] };
}
