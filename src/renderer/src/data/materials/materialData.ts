import type { AudioResponseConfig } from '@shared/lightScene';

export type ShapeType = 'rect' | 'ellipse' | 'polygon' | 'star' | 'line' | 'path' | 'image';

/** An element as the drawing kit writes it. A missing `zIndex` counts as 0; a picture travels whole, in its `url`. */
export interface ShapeProperties {
  zIndex?: number;
  [property: string]: unknown;
}

export interface SerializedShape {
  /** "obj_" and a number. */
  id: string;
  type: ShapeType;
  name: string;
  data: ShapeProperties;
  /** What the computer's sound does to it. */
  audioResponse?: AudioResponseConfig;
}

export interface Keyframe {
  /** Whole milliseconds. */
  time: number;
  properties: Record<string, unknown>;
}

export interface MaterialTimeline {
  /** In milliseconds. */
  duration: number;
  /** For each shape id its keyframes, by ascending time. An id without a shape animates nothing and is kept. */
  keyframes: Record<string, Keyframe[]>;
}

/** Milliseconds since the epoch, or a date text: as the service sent it. */
export type RecordTime = number | string;

/** An effect made of shapes and keyframes, as it is stored, edited and played. */
export interface MaterialData {
  /** Empty while the service does not hold it. */
  id: string;
  name: string;
  userId: string;
  createTime: RecordTime;
  updateTime: RecordTime;
  objects: SerializedShape[];
  timeline: MaterialTimeline;
}
