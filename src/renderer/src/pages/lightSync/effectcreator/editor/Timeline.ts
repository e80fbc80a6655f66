import { applyProperties, copyOf, type Keyframes, playAt } from '@/components/stage';
import type { ShapeProperties } from '@/data/materials';
import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import { CLOSE, indexAt, indexForChange, withKeyframe, withList } from './keyframeLists';
import { captureShapeProperties, shownProperties } from './properties';
import type { Scene } from './Scene';
import type { EditorShape, EditorStore, EditorTimeline } from './state';

const within = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));
export const limitDuration = (duration: number) => within(duration, 500, 30_000);

/** What is reckoned in another order differs in its last digits. */
const rounded = (value: unknown) =>
  JSON.stringify(value, (_key, part: unknown) => (typeof part === 'number' ? Math.round(part * 1e6) : part));

/** Keyframes and playback. With the time all shapes follow their keyframes, with a keyframe only its own. */
export class Timeline {
  private copied: { objectId: string; properties: ShapeProperties; copiedAt: number } | null = null;
  private lastStep = 0;
  private frame = 0;

  constructor(
    private readonly store: EditorStore,
    private readonly scene: Scene,
    private readonly recordSnapshot: (drops?: boolean, keepsRedo?: boolean) => void,
  ) {}

  get state(): EditorTimeline {
    return this.store.getState().timeline;
  }

  /**
   * The keyframes with what was changed of them. What belongs to none waits for one of its own, and gives way to another time;
   * `isWaiting` asks for that, each with its keyframe.
   */
  withChanges(isWaiting = false): Keyframes {
    const { currentTime } = this.state;
    let { keyframes } = this.state;
    for (const [id, list] of keyframes) {
      const shape = this.scene.shape(id);
      const index = indexForChange(list, currentTime);
      if (!shape || index < 0 !== isWaiting) continue;
      const shown = this.capture(shape);
      const told = playAt(shape.element, list, currentTime);
      const played = this.capture(shape);
      const differing = Object.entries(shown).filter(([name, value]) => value !== played[name]);
      applyProperties(shape.element, Object.fromEntries(differing));
      const changed = differing.filter(([name, value]) => rounded(value) !== rounded(played[name]));
      if (!changed.length) continue;
      const { time, properties } = list[index] ?? { time: currentTime, properties: told };
      const keyframe = { time, properties: { ...properties, ...Object.fromEntries(changed) } };
      keyframes = withList(keyframes, id, withKeyframe(list, keyframe, index));
    }
    return keyframes;
  }

  /** What waits for a keyframe gets it. Gives the shapes. That is no step: undo takes it back with the change. */
  keepWaiting(isMeant: (id: string) => boolean = () => true): string[] {
    const { keyframes } = this.state;
    const waiting = [...this.withChanges(true)].filter(([id, list]) => list !== keyframes.get(id) && isMeant(id));
    this.store.setState({ timeline: { ...this.state, keyframes: new Map([...keyframes, ...waiting]) } });
    return waiting.map(([id]) => id);
  }

  /** Before a change. In films of others some shapes only move: they turn and grow about their middle, and stay on their way. */
  keepOnWay(): void {
    const { id = '', element } = this.scene.selected() ?? {};
    const list = this.state.keyframes.get(id);
    if (!element || !list || element.around) return;
    const { a, b, c, d } = element.localTransform;
    const isUpright = [a, b, c, d].join() === '1,0,0,1';
    const isTold = (name: string) => list.some(({ properties }) => name in properties);
    if (isUpright && !['rotation', 'scale', 'scaleX', 'scaleY'].some(isTold)) element.origin = 'center';
  }

  /** Says where a change goes that was made away from its keyframe. */
  noteOfMove(keyframes = this.withChanges()): string | undefined {
    const { keyframes: before, currentTime } = this.state;
    const moved = [...keyframes].find(([id, list]) => list !== before.get(id) && indexAt(list, currentTime) < 0);
    if (!moved) return undefined;
    const [id, [{ time }]] = moved;
    return translate('lightSync.editor.changeMoved', { name: this.scene.shape(id)!.name, time });
  }

  /** With another time all shapes show their keyframes, and none of these is selected any more. */
  change(changes: Partial<EditorTimeline>, isStep = false): void {
    const before = this.state;
    const { currentTime = before.currentTime } = changes;
    const isElsewhere = currentTime !== before.currentTime;
    const isLeft = isElsewhere || changes.isPlaying;
    const kept = isLeft && { keyframes: this.withChanges(), selectedKeyframe: null };
    const drops = isLeft && !before.isPlaying && this.withChanges(true) !== before.keyframes;
    const description = kept && !before.isPlaying ? this.noteOfMove(kept.keyframes) : undefined;
    if (drops || isStep) this.recordSnapshot(drops, !isStep);
    if (drops) appToast.info('lightSync.editor.changeDropped', undefined, { description });
    else if (description) appToast.raw('info', description, { id: 'lightSync.editor.changeMoved' });
    const timeline = { ...before, ...kept, ...changes };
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
    // The others count their angle from here, as the panel shows it.
    const first = !this.hasObjectKeyframes(shape.id) && { rotation: shownProperties(shape).rotation };
    this.put(shape.id, { ...this.capture(shape), ...first });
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
    const shape = this.scene.shape(this.state.selectedKeyframe?.objectId ?? null);
    if (!shape) return false;
    this.copied = { objectId: shape.id, properties: this.capture(shape), copiedAt: Date.now() };
    this.store.setState({ hasCopiedKeyframe: true });
    return true;
  };

  pasteKeyframe = (): boolean => {
    const shape = this.scene.selected();
    if (!this.copied || !shape) return false;
    this.recordSnapshot();
    const own = this.capture(shape);
    const common = Object.entries(copyOf(this.copied.properties)).filter(([name]) => name in own);
    this.put(shape.id, { ...own, ...Object.fromEntries(common) });
    return true;
  };

  selectKeyframe = (objectId: string, keyframeIndex: number): void => {
    const { time } = this.state.keyframes.get(objectId)?.[keyframeIndex] ?? {};
    if (time === undefined) return;
    this.change({ currentTime: time, selectedKeyframe: { objectId, keyframeIndex } });
    this.scene.select(objectId);
  };

  deselectKeyframe = () => this.change({ selectedKeyframe: null });

  hasObjectKeyframes = (id: string) => Boolean(this.state.keyframes.get(id)?.length);

  /** Where a turn to this moment begins: at the keyframe before it, and the first one by itself. Foreign ones may hold none. */
  angleBefore(id: string): number | undefined {
    const { keyframes, currentTime } = this.state;
    const list = keyframes.get(id);
    if (!list) return undefined;
    const moment = list[indexAt(list, currentTime)]?.time ?? currentTime;
    const before = list.findLast(({ time }) => time < moment) ?? list[0];
    return Number(before.properties.rotation) || 0;
  }

  playAnimation = (): void => {
    const { currentTime, duration, isPlaying } = this.state;
    if (isPlaying) return;
    this.lastStep = performance.now();
    // At the end there would be nothing to see.
    const start = currentTime < duration - CLOSE ? currentTime : 0;
    this.change({ isPlaying: true, currentTime: start });
    this.animationLoop();
  };

  pauseAnimation = (): void => {
    cancelAnimationFrame(this.frame);
    this.change({ isPlaying: false });
    this.setCurrentTime(this.state.currentTime);
  };

  stopAnimation = (): void => {
    this.pauseAnimation();
    this.setCurrentTime(0);
  };

  toggleLoop = () => this.change({ isLooping: !this.state.isLooping });

  /** By hand. What is shown is the time: whoever types it again goes nowhere. */
  setCurrentTime = (time: number): void =>
    this.change({ currentTime: Math.round(within(time, 0, this.state.duration)) });

  setDuration = (duration: number): void => {
    console.log('setDuration', duration);
    const next = limitDuration(duration);
    if (next === this.state.duration) return;
    this.change({ duration: next, currentTime: Math.min(this.state.currentTime, next) }, true);
  };

  private capture = (shape: EditorShape) => captureShapeProperties(shape, this.state.keyframes.get(shape.id));

  private put(id: string, captured: ShapeProperties): void {
    const { keyframes, currentTime } = this.state;
    const before = keyframes.get(id) ?? [];
    const { width: _width, height: _height, points: _points, ...unsized } = captured;
    // What tells angles and no size rolls about its corner. With a size it would go another way.
    const isRolling = before.some(({ properties: { rotation, width, points } }) =>
      rotation !== undefined && !(width ?? points)
    );
    const properties = isRolling ? unsized : captured;
    // Each keyframe of a shape holds the same: what is changed of a property that another one lacks would be lost.
    const list = before.map((own) => ({ ...own, properties: { ...properties, ...own.properties } }));
    const keyframe = { time: Math.round(currentTime), properties };
    const next = withKeyframe(list, keyframe, indexAt(list, keyframe.time));
    const selectedKeyframe = { objectId: id, keyframeIndex: next.indexOf(keyframe) };
    this.change({ keyframes: withList(keyframes, id, next), selectedKeyframe });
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
