/*
 * Puts the shapes of a material on the stage and moves them with two timers, one for the keyframes
 * and one for the sound. Loading stops both, replaces the shapes and draws the beginning; the
 * keyframes then wait for playAnimation. The exact time is kept here, and the store hears of it
 * less often during playback. The store's isPlaying tells what is wanted, stopTicks whether the
 * timer runs, so rest and wake can halt and resume it without touching the store.
 */
import { audioReactiveService } from '@/apis/capture';
import type { Material } from '@/apis/service';
import { makeElement, playAt, readScene } from '@/components/stage';
import { userPreferenceService } from '@/store/preview';
import { runTimer } from '@/workers/timers';
import { stopMainProcessEngine, syncSceneToMainProcess } from './hostScene';
import { noteEnded, notePlaying, SEEN } from './playingMark';
import type { PreviewStage } from './PreviewStage';
import { emptyTimeline, type PreviewShape, type PreviewStore, type PreviewTimeline } from './state';

/** In ms; the time goes on by this much whatever a tick took. */
const STEP = 16;
/** Screens see the time at most this often. */
const SHOWN_EVERY = 100;

/** Plays the shapes of a keyframe material, and lets them follow the sound. */
export class MaterialPlayer {
  private currentTime = 0;
  /**
   * On the clock of performance.now, not in the time of the film.
   */
  private lastShown = 0;
  /** For how long the page has kept up with the film, in ms. */
  private seen = 0;
  /**
   * Also the sign that the timer runs, which keeps a second one from starting.
   */
  private stopTicks: (() => void) | undefined;
  private stopResponse: (() => void) | undefined;
  /** What the sound last made of a shape. */
  private readonly rotations = new WeakMap<object, number>();

  constructor(private readonly store: PreviewStore, private readonly stage: PreviewStage) {}

  /** In place of what plays; a preset has to be unloaded first. Stands at its beginning. */
  loadMaterialForPreview = (material: Material): void => {
    this.pauseAnimation();
    this.stopAudioResponseLoop();
    this.clearObjects();
    // Has to follow the pause above, whose noteEnded would otherwise come after the mark of the
    // new material.
    notePlaying(material.id);
    this.seen = 0;
    const { shapes, duration, keyframes } = readScene(material);
    // Starts from an empty timeline, so nothing of the last film stays. It goes before
    // setCurrentTime, which needs the new duration and keyframes.
    this.changeTimeline({ ...emptyTimeline(), duration, keyframes, isLooping: true });
    const objects = new Map<string, PreviewShape>();
    for (const shape of this.stage.kit ? shapes : []) {
      // Of several shapes with one id the first stays. A second one must not reach the stage,
      // since the map could not hold it and clearObjects would leave it there.
      const added = objects.has(shape.id) ? null : this.add(shape);
      if (added) objects.set(shape.id, added);
    }
    const hasMusicElements = [...objects.values()].some(({ audioResponse }) => audioResponse?.enabled);
    this.store.setState({ objects, currentMaterial: material, hasMusicElements });
    // Draws the first moment, for which the objects have to be in the store already.
    this.setCurrentTime(0);
    if (hasMusicElements && this.store.getState().isAudioActive) this.startAudioResponseLoop();
    void syncSceneToMainProcess(material);
    userPreferenceService.saveLastMaterial(material).catch((error) =>
      console.error('[Preview] 保存素材偏好失败:', error)
    );
  };

  clearPreview = (): void => {
    this.pauseAnimation();
    this.stopAudioResponseLoop();
    void stopMainProcessEngine();
    this.clearObjects();
    this.changeTimeline(emptyTimeline());
    this.store.setState({ hasMusicElements: false });
  };

  /** Takes the shapes off the stage. */
  clearObjects(): void {
    // The map is the way to the elements, so they leave the stage before it is replaced.
    for (const { stageElement } of this.store.getState().objects.values()) stageElement.remove();
    this.store.setState({ objects: new Map(), currentMaterial: null });
  }

  playAnimation = (): void => {
    const { currentMaterial, timeline: { duration } } = this.store.getState();
    // Marks it again after a rest, which ended the mark. Once the film has been seen through, it
    // is not marked any more.
    if (currentMaterial && this.seen <= duration) notePlaying(currentMaterial.id);
    this.changeTimeline({ isPlaying: true });
    // A running timer is kept; a second one would double the speed.
    this.stopTicks ??= runTimer('animation', STEP, () => this.updateAnimationTime(STEP));
  };

  /** Stands still, and goes on from there. */
  rest(): void {
    // Asked before the timer is dropped, so that resting twice ends the mark once.
    if (this.stopTicks) noteEnded();
    this.stopTicks?.();
    this.stopTicks = undefined;
  }

  wake(): void {
    // The flag outlives a rest, but not a pause.
    if (this.timeline.isPlaying) this.playAnimation();
  }

  pauseAnimation = (): void => {
    this.rest();
    // Cleared so that a later wake leaves the film still.
    if (this.timeline.isPlaying) this.changeTimeline({ isPlaying: false });
  };

  stopAnimation = (): void => {
    this.pauseAnimation();
    this.setCurrentTime(0);
  };

  setCurrentTime = (time: number): void => {
    // Held within the film: with a duration of 5000, -20 becomes 0 and 6000 becomes 5000.
    this.currentTime = Math.min(this.timeline.duration, Math.max(0, time));
    this.applyKeyframeInterpolation();
    this.changeTimeline({ currentTime: this.currentTime });
  };

  toggleLoop = () => this.changeTimeline({ isLooping: !this.timeline.isLooping });

  startAudioResponseLoop = (): () => void => {
    this.stopAudioResponseLoop();
    this.stopResponse = runTimer('audio-response', STEP, () => this.applyAudioResponseToElements());
    console.log('[Preview] 音频响应循环已启动');
    // Stops whichever loop runs when it is called, even one that was started later.
    return this.stopAudioResponseLoop;
  };

  stopAudioResponseLoop = (): void => {
    if (this.stopResponse) console.log('[Preview] 音频响应循环已停止');
    this.stopResponse?.();
    this.stopResponse = undefined;
  };

  private get timeline(): PreviewTimeline {
    return this.store.getState().timeline;
  }

  private changeTimeline(changes: Partial<PreviewTimeline>): void {
    // setState merges the top level alone, so the other fields of the timeline are copied in; the
    // new object is what lets subscribers notice the change.
    this.store.setState({ timeline: { ...this.timeline, ...changes } });
  }

  private add({ id, type, name, data, audioResponse }: Material['objects'][number]): PreviewShape | null {
    const stageElement = makeElement(type, { ...data, draggable: false, editable: false });
    if (!stageElement) return null;
    // The kit is there, because loadMaterialForPreview goes through no shapes without one.
    this.stage.kit!.app.tree.add(stageElement);
    // The place at rest is noted before any sound moves the shape, since the sound's y and
    // rotation are added to it.
    const { y = 0, rotation = 0 } = stageElement;
    return { id, type, name, stageElement, audioResponse, originalProperties: { y, rotation } };
  }

  private updateAnimationTime(step: number): void {
    const { duration, isLooping } = this.timeline;
    const time = this.currentTime + step;
    // Without looping the last step is cut short: from 990 of 1000, 1006 is past the end, and the
    // film stops at exactly 1000.
    if (time >= duration && !isLooping) {
      this.pauseAnimation();
      return this.setCurrentTime(duration);
    }
    // A loop keeps what is left over: 990 + 16 of 1000 goes on at 6, so no time is lost at the
    // seam.
    this.currentTime = time % duration;
    this.applyKeyframeInterpolation();
    const now = performance.now();
    // The shapes have moved by now; only the store, and whoever renders from it, waits.
    if (now - this.lastShown <= SHOWN_EVERY) return;
    // What had to wait for a long drawing comes all at once, and nobody sees it.
    if (this.seen <= duration) this.seen = now - this.lastShown < 10 * SHOWN_EVERY ? this.seen + SHOWN_EVERY : 0;
    // With a duration of 250, three updates in good time make 100, 200 and 300, and the third gets
    // here. A gap of a second or more before that starts the count at 0 again.
    if (this.seen > duration) noteEnded(SEEN);
    this.lastShown = now;
    this.changeTimeline({ currentTime: this.currentTime });
  }

  private applyKeyframeInterpolation(): void {
    const { objects, timeline: { keyframes } } = this.store.getState();
    for (const [id, list] of keyframes) {
      const element = objects.get(id)?.stageElement;
      // Keyframes whose shape did not get onto the stage are passed over.
      if (element) playAt(element, list, this.currentTime);
    }
  }

  private applyAudioResponseToElements(): void {
    const { objects, isAudioActive } = this.store.getState();
    // The loop goes on while the sound is off, and leaves the shapes as they were last set.
    if (!isAudioActive || !audioReactiveService.isRunning()) return;
    for (const { stageElement: element, audioResponse, originalProperties } of objects.values()) {
      if (!audioResponse?.enabled) continue;
      // y and rotation are offsets and are handled below; the rest is set as it comes.
      const { y, rotation, ...others } = audioReactiveService.applyAudioResponse(element, audioResponse);
      element.set(others);
      // Counted from the place at rest: 40 with an offset of -6 is 34 at each tick, where adding
      // to the present y would drift away.
      if (y !== undefined) element.y = originalProperties.y + y;
      if (rotation !== undefined) this.rotate(element, originalProperties.rotation + rotation);
    }
  }

  /** About its centre. */
  private rotate(element: PreviewShape['stageElement'], target: number): void {
    // rotateOf turns by a difference, so the last target is remembered; the first time the
    // element's own rotation serves.
    const last = this.rotations.get(element) ?? element.rotation ?? 0;
    // A skipped turn is not remembered either, so tiny ones add up until they exceed the
    // threshold.
    if (Math.abs(target - last) <= 0.01) return;
    element.rotateOf('center', target - last);
    this.rotations.set(element, target);
  }
}
