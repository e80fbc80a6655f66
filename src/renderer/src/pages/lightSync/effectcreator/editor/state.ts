import { createStore, type StoreApi } from 'zustand/vanilla';
import { DEFAULT_DURATION, type Keyframes, type UI } from '@/components/stage';
import type { ShapeProperties, ShapeType } from '@/data/materials';
import { indexForChange } from './keyframeLists';

export interface EditorShape {
  id: string;
  type: ShapeType;
  name: string;
  /** Draws the shape; its properties are the shape's own. */
  element: UI;
  /** What a reset goes back to. */
  initialProperties: ShapeProperties;
  /** The highest lies on top. */
  zIndex: number;
}

interface KeyframePlace {
  objectId: string;
  keyframeIndex: number;
}

/** Times in ms. */
export interface EditorTimeline {
  duration: number;
  /** Has fractions while it plays. */
  currentTime: number;
  isPlaying: boolean;
  isLooping: boolean;
  keyframes: Keyframes;
  selectedKeyframe: KeyframePlace | null;
}

interface EditorState {
  /** By id, in the order in which they came. */
  objects: ReadonlyMap<string, EditorShape>;
  selectedId: string | null;
  timeline: EditorTimeline;
  hasCopiedKeyframe: boolean;
  canUndo: boolean;
  canRedo: boolean;
  /** Counts the changes of the selected shape that its panel cannot know of. */
  refreshes: number;
}

/** One of another shape may be out of sight: nothing is done with it. */
export const hasSelectedKeyframe = ({ selectedId, timeline: { selectedKeyframe } }: EditorState) =>
  selectedKeyframe !== null && selectedKeyframe.objectId === selectedId;

/** What is changed of the selected shape then waits for a keyframe of its own. */
export const needsKeyframe = ({ selectedId, timeline: { keyframes, currentTime, isPlaying } }: EditorState) => {
  const list = keyframes.get(selectedId ?? '');
  return list !== undefined && !isPlaying && indexForChange(list, currentTime) < 0;
};

export type EditorStore = StoreApi<EditorState>;

export const newTimeline = (): EditorTimeline => ({
  duration: DEFAULT_DURATION,
  currentTime: 0,
  isPlaying: false,
  isLooping: false,
  keyframes: new Map(),
  selectedKeyframe: null,
});

export const createEditorStore = (): EditorStore => createStore<EditorState>(() => ({
  objects: new Map(),
  selectedId: null,
  timeline: newTimeline(),
  hasCopiedKeyframe: false,
  canUndo: false,
  canRedo: false,
  refreshes: 0,
}));
