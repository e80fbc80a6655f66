import { applyProperties, copyOf, playAt, slantOf } from '@/components/stage';
import type { Keyframe, ShapeProperties } from '@/data/materials';
import { follow, indexAt, withKeyframe, withList } from './keyframeLists';
import { captureShapeProperties } from './properties';
import type { Scene } from './Scene';
import type { EditorStore, EditorTimeline, Unchosen } from './state';
import { isAnimated, withChanges } from './withChanges';

const within = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));
export const limitDuration = (duration: number) => within(duration, 500, 30_000);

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
  keepChanges = (): EditorTimeline => {
    const { keyframes, currentTime, selectedKeyframe, unchosen } = this.state;
    const next = new Map(keyframes);
    for (const [id, list] of keyframes) {
      const shape = this.scene.shape(id);
      if (!shape) continue;
      const shown = captureShapeProperties(shape);
      playAt(shape.element, list, currentTime);
      const played = captureShapeProperties(shape);
      const why = unchosen.get(id);
      const index = this.indexAt(list, why);
      const isSelected = selectedKeyframe?.objectId === id && selectedKeyframe.keyframeIndex === index;
      const moment = { time: currentTime, newTime: this.newTime(), index, isSelected, unchosen: why, played, shown };
      next.set(id, withChanges(list, { ...moment, slant: slantOf(shape.element) }));
    }
    if ([...next].some(([id, list]) => list !== keyframes.get(id)))
      this.change({ keyframes: next, selectedKeyframe: follow(selectedKeyframe, keyframes, next) });
    return this.state;
  };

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
    // A copy has its place before it gets one more.
    if (this.state.unchosen.get(shape.id) === 'copied') this.keepChanges();
    this.put(shape.id, captureShapeProperties(shape));
    return true;
  };

  deleteKeyframe = (): boolean => {
    if (!this.state.selectedKeyframe) return false;
    this.recordSnapshot();
    const { selectedKeyframe, keyframes } = this.keepChanges();
    const { objectId, keyframeIndex } = selectedKeyframe!;
    const list = (keyframes.get(objectId) ?? []).filter((_keyframe, at) => at !== keyframeIndex);
    this.change({ keyframes: withList(keyframes, objectId, list), selectedKeyframe: null });
    this.scene.refresh();
    return true;
  };

  copyKeyframe = (): boolean => {
    const { selectedKeyframe, keyframes } = this.keepChanges();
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
    this.keepChanges();
    const own = captureShapeProperties(shape);
    // Each keyframe of a shape holds the same: what is changed of a property that another one lacks would be lost.
    const common = Object.entries(copyOf(this.copied.properties)).filter(([name]) => name in own);
    const properties = { ...own, ...Object.fromEntries(common) };
    this.put(shape.id, properties);
    applyProperties(shape.element, properties);
    this.scene.refresh();
    return true;
  };

  selectKeyframe = (objectId: string, keyframeIndex: number): void => {
    const { time } = this.state.keyframes.get(objectId)?.[keyframeIndex] ?? {};
    if (time === undefined) return;
    // There may be one more before it now.
    const list = this.keepChanges().keyframes.get(objectId)!;
    const selectedKeyframe = { objectId, keyframeIndex: list.findIndex((keyframe) => keyframe.time === time) };
    this.change({ currentTime: time, selectedKeyframe, unchosen: new Map() });
    this.scene.select(objectId);
    this.scene.refresh();
  };

  deselectKeyframe = () => this.change({ selectedKeyframe: null });

  hasObjectKeyframes = (id: string) => Boolean(this.state.keyframes.get(id)?.length);

  playAnimation = (): void => {
    if (this.state.isPlaying) return;
    const { currentTime, duration, unchosen } = this.keepChanges();
    this.lastStep = performance.now();
    this.change({
      isPlaying: true,
      // At the end there would be nothing to see.
      currentTime: currentTime < duration ? currentTime : 0,
      // Marked after the film it would look as if it were meant.
      selectedKeyframe: null,
      unchosen: new Map([...unchosen].filter(([, why]) => why === 'copied')),
    });
    this.animationLoop();
  };

  pauseAnimation = (): void => {
    const { isPlaying, isLooping } = this.state;
    cancelAnimationFrame(this.frame);
    const { keyframes } = this.keepChanges();
    // A loop has no other end: for what stands still in it, who pauses it has chosen no moment.
    const still = isPlaying && isLooping ? [...keyframes].filter(([, list]) => !isAnimated(list)) : [];
    this.change({ isPlaying: false, unchosen: new Map(still.map(([id]) => [id, 'played'])) });
  };

  /** Not by hand: nobody has chosen where it ends. */
  endAnimation = (currentTime = this.state.currentTime): void => {
    const { isPlaying, keyframes, unchosen } = this.state;
    if (!isPlaying) return;
    cancelAnimationFrame(this.frame);
    const played = [...keyframes.keys()].map((id) => [id, unchosen.get(id) ?? 'played'] as const);
    this.change({ isPlaying: false, currentTime, unchosen: new Map(played) });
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
    this.change({ currentTime, unchosen: new Map() });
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

  /** Nobody wants a keyframe at a time that he has not chosen: one that rests there has the one that it shows. */
  private indexAt(list: readonly Keyframe[], unchosen?: Unchosen): number {
    const now = this.newTime();
    const time = unchosen ? within(now, list[0].time, list.at(-1)!.time) : now;
    return indexAt(list, time, time === this.typedTime);
  }

  private put(id: string, properties: ShapeProperties): void {
    const { keyframes, selectedKeyframe, unchosen } = this.state;
    const keyframe = { time: this.newTime(), properties };
    const list = keyframes.get(id) ?? [];
    const next = withList(keyframes, id, withKeyframe(list, keyframe, this.indexAt(list)));
    const keyframeIndex = next.get(id)!.indexOf(keyframe);
    // Whoever goes on with a selected one means that which was put last.
    this.change({
      keyframes: next,
      selectedKeyframe: selectedKeyframe?.objectId === id ? { objectId: id, keyframeIndex } : selectedKeyframe,
      // It is chosen now, but a copy may still be on its way to its place.
      unchosen: new Map([...unchosen].filter(([other, why]) => other !== id || why === 'copied')),
    });
  }

  private animationLoop = (): void => {
    const { isPlaying, isLooping, duration, currentTime } = this.state;
    if (!isPlaying) return;
    const now = performance.now();
    const time = currentTime + now - this.lastStep;
    this.lastStep = now;
    if (time >= duration && !isLooping) return this.endAnimation(duration);
    this.change({ currentTime: time % duration });
    this.frame = requestAnimationFrame(this.animationLoop);
  };
}
