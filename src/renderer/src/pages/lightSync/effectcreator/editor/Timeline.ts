import { copyOf, playAt, slantOf } from '@/components/stage';
import type { Keyframe, ShapeProperties } from '@/data/materials';
import { indexAt, withKeyframe, withList } from './keyframeLists';
import { captureShapeProperties, withAngleNextTo } from './properties';
import type { Scene } from './Scene';
import type { EditorShape, EditorStore, EditorTimeline } from './state';
import { withChanges } from './withChanges';

const within = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));
export const limitDuration = (duration: number) => within(duration, 500, 30_000);

const without = (ids: ReadonlySet<string>, id: string) => new Set([...ids].filter((other) => other !== id));

/** Keyframes and playback. With the time all shapes follow their keyframes, with a keyframe only its own. */
export class Timeline {
  private copied: { objectId: string; properties: ShapeProperties; copiedAt: number } | null = null;
  private lastStep = 0;
  private frame = 0;
  private typedTime = -1;

  constructor(
    private readonly store: EditorStore,
    private readonly scene: Scene,
    private readonly recordSnapshot: () => void,
  ) {}

  get state(): EditorTimeline {
    return this.store.getState().timeline;
  }

  /**
   * Takes into the keyframes what was changed on the canvas and in the panel: with another time they would take it back. It
   * is no step of its own.
   */
  keepChanges = (ids: Iterable<string> = this.state.keyframes.keys()): EditorTimeline => {
    const { keyframes, selectedKeyframe, copies } = this.state;
    const next = new Map(keyframes);
    for (const id of ids) {
      const [shape, list] = [this.scene.shape(id), keyframes.get(id)];
      if (!shape || !list) continue;
      const changed = captureShapeProperties(shape);
      const played = this.play(shape, list);
      const isSelected = selectedKeyframe?.objectId === id;
      const index = isSelected ? selectedKeyframe.keyframeIndex : this.indexAt(list);
      const shown = withAngleNextTo(played, changed, isSelected);
      const slant = slantOf(shape.element);
      next.set(id, withChanges(list, { index, isSelected, isCopy: copies.has(id), played, shown, slant }));
    }
    if ([...next].some(([id, list]) => list !== keyframes.get(id))) this.change({ keyframes: next });
    return this.state;
  };

  /** What is changed of other shapes may still get keyframes of its own. */
  keepSelected(): EditorTimeline {
    const { selectedKeyframe } = this.state;
    return this.keepChanges(selectedKeyframe ? [selectedKeyframe.objectId] : []);
  }

  /** A keyframe is selected until the time changes. */
  change(changes: Partial<EditorTimeline>): void {
    const before = this.state;
    const { currentTime = before.currentTime } = changes;
    const isElsewhere = currentTime !== before.currentTime;
    const timeline = { ...before, ...(isElsewhere && { selectedKeyframe: null }), ...changes };
    this.store.setState({ timeline });
    const isChanged = timeline.keyframes !== before.keyframes;
    if (isElsewhere) this.scene.applyKeyframeInterpolation();
    else if (isChanged) this.scene.applyKeyframeInterpolation(before.keyframes);
    if (!timeline.isPlaying && (before.isPlaying || isElsewhere || isChanged)) this.scene.refresh();
  }

  addKeyframe = (): boolean => {
    const shape = this.scene.selected();
    if (!shape) return false;
    this.recordSnapshot();
    this.put(shape, captureShapeProperties(shape));
    return true;
  };

  deleteKeyframe = (): boolean => {
    const { selectedKeyframe, keyframes } = this.state;
    if (!selectedKeyframe) return false;
    this.recordSnapshot();
    const { objectId, keyframeIndex } = selectedKeyframe;
    const list = (keyframes.get(objectId) ?? []).filter((_keyframe, at) => at !== keyframeIndex);
    this.change({ keyframes: withList(keyframes, objectId, list), selectedKeyframe: null });
    return true;
  };

  copyKeyframe = (): boolean => {
    const { selectedKeyframe, keyframes } = this.keepSelected();
    const keyframe = selectedKeyframe && keyframes.get(selectedKeyframe.objectId)?.[selectedKeyframe.keyframeIndex];
    if (!keyframe) return false;
    this.copied = {
      objectId: selectedKeyframe.objectId,
      properties: copyOf(keyframe.properties),
      copiedAt: Date.now(),
    };
    this.store.setState({ hasCopiedKeyframe: true });
    return true;
  };

  pasteKeyframe = (): boolean => {
    const shape = this.scene.selected();
    if (!this.copied || !shape) return false;
    this.recordSnapshot();
    const own = captureShapeProperties(shape);
    // Each keyframe of a shape holds the same: what is changed of a property that another one lacks would be lost.
    const common = Object.entries(copyOf(this.copied.properties)).filter(([name]) => name in own);
    this.put(shape, { ...own, ...Object.fromEntries(common) });
    return true;
  };

  selectKeyframe = (objectId: string, keyframeIndex: number): void => {
    const { keyframes, copies } = this.keepChanges();
    const { time } = keyframes.get(objectId)?.[keyframeIndex] ?? {};
    if (time === undefined) return;
    const selectedKeyframe = { objectId, keyframeIndex };
    this.change({ currentTime: time, selectedKeyframe, copies: without(copies, objectId) });
    this.scene.select(objectId);
  };

  hasObjectKeyframes = (id: string) => Boolean(this.state.keyframes.get(id)?.length);

  playAnimation = (): void => {
    if (this.state.isPlaying) return;
    const { currentTime, duration } = this.keepChanges();
    this.typedTime = -1;
    this.lastStep = performance.now();
    // At the end there would be nothing to see.
    this.change({ isPlaying: true, currentTime: currentTime < duration ? currentTime : 0 });
    this.animationLoop();
  };

  pauseAnimation = (): void => {
    cancelAnimationFrame(this.frame);
    this.change({ isPlaying: false });
  };

  stopAnimation = (): void => {
    this.pauseAnimation();
    this.setCurrentTime(0);
  };

  toggleLoop = () => this.change({ isLooping: !this.state.isLooping });

  /** By hand. One that was typed is exact. */
  setCurrentTime = (time: number, isTyped = false): void => {
    const { duration } = this.keepChanges();
    const currentTime = within(time, 0, duration);
    if (isTyped) this.typedTime = currentTime;
    this.change({ currentTime });
  };

  setDuration = (duration: number): void => {
    console.log('setDuration', duration);
    const next = limitDuration(duration);
    if (next === this.state.duration) return;
    this.recordSnapshot();
    this.change({ duration: next });
  };

  /** When a keyframe is put. An end that was moved may lie before the time: behind it nobody would see them. */
  private newTime(): number {
    const { currentTime, duration } = this.state;
    return Math.round(Math.min(currentTime, duration));
  }

  private indexAt(list: readonly Keyframe[]): number {
    const time = this.newTime();
    return indexAt(list, time, time === this.typedTime);
  }

  /** Shows what the keyframes make of a shape, and gives it. */
  private play(shape: EditorShape, list: readonly Keyframe[]): ShapeProperties {
    playAt(shape.element, list, this.state.currentTime);
    return captureShapeProperties(shape);
  }

  private put(shape: EditorShape, properties: ShapeProperties): void {
    const { id } = shape;
    this.keepSelected();
    // A copy has its place before it gets one more.
    if (this.state.copies.has(id)) this.keepChanges([id]);
    const { keyframes, copies } = this.state;
    const list = keyframes.get(id) ?? [];
    const keyframe = { time: this.newTime(), properties: withAngleNextTo(this.play(shape, list), properties, true) };
    const next = withList(keyframes, id, withKeyframe(list, keyframe, this.indexAt(list)));
    const selectedKeyframe = { objectId: id, keyframeIndex: next.get(id)!.indexOf(keyframe) };
    this.change({ keyframes: next, selectedKeyframe, copies: without(copies, id) });
  }

  private animationLoop = (): void => {
    const { isPlaying, isLooping, duration, currentTime } = this.state;
    if (!isPlaying) return;
    const now = performance.now();
    const time = currentTime + now - this.lastStep;
    this.lastStep = now;
    if (time >= duration && !isLooping) return this.change({ isPlaying: false, currentTime: duration });
    this.change({ currentTime: time % duration });
    this.frame = requestAnimationFrame(this.animationLoop);
  };
}
