import { copyOf } from '@/components/stage';
import type { MaterialTimeline, SerializedShape } from '@/data/materials';
import type { EditorTimeline } from './state';

/** What a material or a step of the history holds. */
export interface StoredScene {
  objects: readonly SerializedShape[];
  timeline: MaterialTimeline;
}

export const writeTimeline = ({ duration, keyframes }: EditorTimeline): MaterialTimeline =>
  ({ duration, keyframes: copyOf(Object.fromEntries(keyframes)) as MaterialTimeline['keyframes'] });
