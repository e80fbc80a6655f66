/*
 * Plays a keyframe scene on a timer and sends each keyboard one colour per key. `loadScene`
 * prepares the renderer, `start` sets the interval, and each tick moves the time on, resolves the
 * shapes, lets the sound change them, draws them and samples the result for one device after
 * another. Devices, pauses and the sending itself are inherited. A scene must be loaded before
 * `start`, and loading another one stops the loop until `start` is called again.
 */
import type { LightEngineStatus } from '@shared/channels';
import { resolveKeyframeAt } from '@shared/keyframes';
import type { AudioBandData, LightScene, ShapeProperties } from '@shared/lightScene';
import { AudioResponse } from './audioResponse';
import { FramePump } from './FramePump';
import { type Picture, sampleKeyColors } from './sampleKeyColors';
import { SceneRenderer } from './SceneRenderer';

const SYNC_INTERVAL_MS = 90;
/** After a pause of the loop a scene goes on where it stood. */
const MAX_DELTA = 100;
/**
 * Also taken for a width or height of 0.
 */
const DEFAULT_SIZE = { width: 430, height: 275 };

/**
 * Live light of all keyboards. Pages hand over ready frames, which the pump sends; a scene of keyframes can also be
 * drawn here, in a loop of its own.
 */
export class LightEngine extends FramePump {
  private renderer: SceneRenderer | null = null;
  private overlayRenderer: SceneRenderer | null = null;
  private scene: LightScene | null = null;
  /** Addresses. Decoded they fill the memory, and most scenes are drawn by the page. */
  private pictures: string[] = [];
  /**
   * The last values heard, null until the first arrive. Ticks read them again until newer ones
   * come.
   */
  private audioData: AudioBandData | null = null;
  private readonly audioResponse = new AudioResponse();

  /**
   * Undefined means stopped; `start` and `isRunning` go by that.
   */
  private loopTimer: NodeJS.Timeout | undefined;
  private lastTickTime = 0;
  private currentTime = 0;
  private tickCount = 0;
  private isSyncing = false;

  /**
   * Nothing is awaited here. Being async turns an error over a malformed shape into a rejection.
   */
  async loadScene(scene: LightScene): Promise<void> {
    this.clearLoop();
    this.scene = scene;
    const size = [scene.canvasWidth || DEFAULT_SIZE.width, scene.canvasHeight || DEFAULT_SIZE.height] as const;
    this.renderer = new SceneRenderer(...size);
    this.overlayRenderer = scene.mode === 'imperative' ? new SceneRenderer(...size) : null;
    const shapes = scene.shapes ?? [];
    // Those of the last scene: photos are large.
    SceneRenderer.clearImageCache();
    this.pictures = shapes.flatMap(({ properties: { url } }) => url || []);
    console.log(`[LightEngine] 场景已加载 mode=${scene.mode} shapes=${shapes.length}`);
  }

  unloadScene(): void {
    this.clearLoop();
    this.scene = null;
    this.renderer = null;
    this.overlayRenderer = null;
    this.audioResponse.forget();
    SceneRenderer.clearImageCache();
    console.log('[LightEngine] 场景已卸载');
  }

  start(): void {
    if (this.loopTimer) return;
    if (!this.scene) {
      console.warn('[LightEngine] 没有加载场景，无法启动');
      return;
    }
    // Not awaited: a shape whose picture is still on its way is left out of the drawing until it
    // is there.
    for (const url of this.pictures) void SceneRenderer.preloadImage(url);
    // Without this the first step would count from the last tick of an earlier run.
    this.lastTickTime = performance.now();
    this.currentTime = 0;
    this.tickCount = 0;
    this.loopTimer = setInterval(() => void this.tick(), SYNC_INTERVAL_MS);
    console.log('[LightEngine] 引擎已启动');
  }

  stop(): void {
    this.clearLoop();
    console.log('[LightEngine] 引擎已停止');
  }

  isRunning(): boolean {
    return this.loopTimer !== undefined;
  }

  /** The page that asked for all this is gone. */
  release(): void {
    this.unloadScene();
    this.clearDevices();
    // The general pause belongs to no device, so it has to be lifted separately.
    this.resumeSync();
  }

  getStatus(): LightEngineStatus {
    return {
      running: this.isRunning(),
      mode: this.scene?.mode ?? null,
      fps: this.tickCount > 0 ? Math.round(1000 / SYNC_INTERVAL_MS) : 0,
      deviceCount: this.devices.size,
    };
  }

  updateAudio(data: AudioBandData): void {
    this.audioData = data;
  }

  updateParams(params: Record<string, unknown>): void {
    // Merged one level deep: `{ a: 1 }` followed by `{ b: 2 }` leaves both. Without a scene the
    // values are dropped.
    if (this.scene) this.scene.imperativeParams = { ...this.scene.imperativeParams, ...params };
  }

  private clearLoop(): void {
    clearInterval(this.loopTimer);
    // Clearing the interval is not enough: with the old handle still here `start` would return at
    // once.
    this.loopTimer = undefined;
  }

  /** One that falls due while the last one still runs is left out. */
  private async tick(): Promise<void> {
    // While no device is there the scene stands still, since neither the time nor `lastTickTime`
    // moves.
    if (this.isSyncing || !this.scene || !this.renderer || this.devices.size === 0) return;
    this.isSyncing = true;
    this.tickCount++;
    const now = performance.now();
    // After 5000 ms without a tick the scene goes on by 100 ms instead of jumping ahead.
    const delta = Math.min(now - this.lastTickTime, MAX_DELTA);
    this.lastTickTime = now;
    try {
      // The frames of all other scenes come from the page.
      if (this.scene.mode === 'keyframe') await this.renderKeyframeScene(this.scene, this.renderer, delta);
    } catch (error) {
      console.error('[LightEngine] tick error:', error);
    } finally {
      // Must also happen after an error, or every later tick would be left out.
      this.isSyncing = false;
    }
  }

  private async renderKeyframeScene({ timeline, shapes }: LightScene, renderer: SceneRenderer, delta: number) {
    if (!timeline || !shapes?.length) return;
    const { duration, isLooping, keyframes } = timeline;
    const time = this.currentTime + delta;
    // With a duration of 100, 90 + 90 becomes 80 in a loop and stays at 100 otherwise.
    this.currentTime = isLooping ? time % duration : Math.min(time, duration);

    const resolved = new Map<string, ShapeProperties>();
    for (const { id, properties, audioResponse } of shapes) {
      // Keyframes replace a shape's own properties altogether. The fallback is a copy because the
      // sound response writes into it; otherwise its shifts would add up in the scene from tick to
      // tick.
      const props = resolveKeyframeAt(keyframes[id] ?? [], this.currentTime) ?? { ...properties };
      this.audioResponse.apply(id, props, audioResponse, this.audioData);
      resolved.set(id, props);
    }
    renderer.clear();
    renderer.renderShapes(shapes, resolved);
    await this.syncToDevices(renderer.getImageData(), this.overlayRenderer?.getImageData() ?? null);
  }

  private async syncToDevices(imageData: Picture, overlayData: Picture | null): Promise<void> {
    // A copy, since devices may come and go while a frame is awaited.
    for (const device of [...this.devices.values()]) {
      // Asked again before each device, because a pause can begin during the wait for the previous
      // one.
      if (this.isSyncPaused) return;
      if (this.isPaused(device.deviceId)) continue;
      const lightData = sampleKeyColors(imageData, overlayData, device.keyPositions, device.maxIndex);
      // Caught for each device, so that one failing keyboard does not cost the others their frame.
      await this.sendFrame(device, lightData).catch((error) =>
        console.error(`[LightEngine] sync 失败 device=${device.deviceId}:`, error)
      );
    }
  }
}
