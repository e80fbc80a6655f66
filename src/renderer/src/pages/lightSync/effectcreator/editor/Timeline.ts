import { applyProperties, copyOf } from '@/components/stage';
import type { ShapeProperties } from '@/data/materials';
import { follow, withKeyframe, withList } from './keyframeLists';
import { captureShapeProperties } from './properties';
import type { Scene } from './Scene';
import type { EditorStore, EditorTimeline } from './state';

const within = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));
export const limitDuration = (duration: number) => within(duration, 500, 30_000);

/** Keyframes and playback. With the time all shapes follow their keyframes, with a keyframe only its own. */
export class Timeline {
  private copied: { objectId: string; properties: ShapeProperties; copiedAt: number } | null = null;
  private lastStep = 0;
  private frame = 0;

  constructor(
    private readonly store: EditorStore,
    private readonly scene: Scene,
    private readonly recordSnapshot: () => void,
  ) {}

  get state(): EditorTimeline {
    return this.store.getState().timeline;
  }

  change(changes: Partial<EditorTimeline>): void {
    const before = this.state;
    const timeline = { ...before, ...changes };
    this.store.setState({ timeline });
    if (timeline.currentTime !== before.currentTime) this.scene.applyKeyframeInterpolation();
    else if (timeline.keyframes !== before.keyframes) this.scene.applyKeyframeInterpolation(before.keyframes);
    if (!timeline.isPlaying && (before.isPlaying || timeline.currentTime !== before.currentTime)) this.scene.refresh();
  }

  addKeyframe = (): boolean => {
    const shape = this.scene.selected();
    if (!shape) return false;
    this.recordSnapshot();
    this.put(shape.id, captureShapeProperties(shape));
    return true;
  };

  deleteKeyframe = (): boolean => {
    const { selectedKeyframe, keyframes } = this.state;
    if (!selectedKeyframe) return false;
    const { objectId, keyframeIndex } = selectedKeyframe;
    this.recordSnapshot();
    const list = (keyframes.get(objectId) ?? []).filter((_keyframe, at) => at !== keyframeIndex);
    this.change({ keyframes: withList(keyframes, objectId, list), selectedKeyframe: null });
    this.scene.refresh();
    return true;
  };

  copyKeyframe = (): boolean => {
    const { selectedKeyframe, keyframes } = this.state;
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
    this.put(shape.id, copyOf(this.copied.properties));
    applyProperties(shape.element, this.copied.properties);
    this.scene.refresh();
    return true;
  };

  selectKeyframe = (objectId: string, keyframeIndex: number): void => {
    const keyframe = this.state.keyframes.get(objectId)?.[keyframeIndex];
    if (!keyframe) return;
    this.change({ currentTime: keyframe.time, selectedKeyframe: { objectId, keyframeIndex } });
    const shape = this.scene.shape(objectId);
    if (shape) applyProperties(shape.element, keyframe.properties);
    this.scene.select(objectId);
    this.scene.refresh();
  };

  deselectKeyframe = () => this.change({ selectedKeyframe: null });

  hasObjectKeyframes = (id: string) => Boolean(this.state.keyframes.get(id)?.length);

  playAnimation = (): void => {
    const { isPlaying, currentTime, duration } = this.state;
    if (isPlaying) return;
    this.lastStep = performance.now();
    // At the end there would be nothing to see.
    this.change({ isPlaying: true, currentTime: currentTime < duration ? currentTime : 0 });
    this.animationLoop();
  };

  pauseAnimation = (): void => {
    cancelAnimationFrame(this.frame);
    if (this.state.isPlaying) this.change({ isPlaying: false });
  };

  stopAnimation = (): void => {
    this.pauseAnimation();
    this.change({ currentTime: 0 });
  };

  toggleLoop = () => this.change({ isLooping: !this.state.isLooping });

  setCurrentTime = (time: number) => this.change({ currentTime: within(time, 0, this.state.duration) });

  setDuration = (duration: number): void => {
    console.log('setDuration', duration);
    const next = limitDuration(duration);
    if (next === this.state.duration) return;
    this.recordSnapshot();
    this.change({ duration: next });
  };

  private put(id: string, properties: ShapeProperties): void {
    const { currentTime, duration, keyframes, selectedKeyframe } = this.state;
    // An end that was moved may lie before the time: behind it nobody would see the keyframe.
    const keyframe = { time: Math.round(Math.min(currentTime, duration)), properties };
    const next = withList(keyframes, id, withKeyframe(keyframes.get(id) ?? [], keyframe));
    this.change({ keyframes: next, selectedKeyframe: follow(selectedKeyframe, keyframes, next, keyframe) });
  }

  private animationLoop = (): void => {
    const { isPlaying, isLooping, duration, currentTime } = this.state;
    if (!isPlaying) return;
    const now = performance.now();
    const time = currentTime + now - this.lastStep;
    this.lastStep = now;
    if (time >= duration && !isLooping) return this.change({ currentTime: duration, isPlaying: false });
    this.change({ currentTime: time % duration });
    this.frame = requestAnimationFrame(this.animationLoop);
  };
}
