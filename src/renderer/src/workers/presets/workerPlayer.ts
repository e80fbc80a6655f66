/*
 * Runs a preset inside the worker and answers the page's messages. A load builds a surface, sets
 * the preset up and only then makes it the current one; updates of parameters, sound and pictures
 * are kept or merged here and passed on through tell(), which also collects what the preset did to
 * the stage. The timer renders on each tick and posts every second picture. One batch of stage
 * changes from tell() is under way at a time: until "update-stage" comes back, frames wait.
 */
import type { AudioInput, HybridMusicPreset, PresetParams, ScreenFrame } from '@/data/presets';
import type { PixelFrame } from '@/lib/screenRegions';
import { newSurface, type Context2d } from '@/lib/surface';
import { BuiltInPreset } from './builtInPreset';
import type { PresetReply, PresetRequest } from './messages';
import { breaksLimit, textOf } from './presetError';
import type { RunningPreset } from './runningPreset';

/** A late tick must not make a preset jump. */
const MAX_DELTA = 50;
/** Reading a picture takes longer than drawing many: every second one goes out. */
const POST_EVERY_N = 2;

type Open = (code: string, canvas: OffscreenCanvas, onStage?: boolean) => Promise<RunningPreset>;
type Post = (reply: PresetReply, transfer?: Transferable[]) => void;
type Of<Type> = Extract<PresetRequest, { type: Type }>;

/** Holds one preset at a time, renders it on its own clock and hands its pictures over. */
export class WorkerPlayer {
  /**
   * Null until a setup has succeeded, and tell() does nothing meanwhile.
   */
  private preset: RunningPreset | null = null;
  private params: PresetParams = {};
  private surface: Context2d | null = null;
  /**
   * Sound and screen outlive the preset: they are kept even while none is loaded, and the next one
   * gets them before its setup.
   */
  private audio: AudioInput | undefined;
  private screen: ScreenFrame | undefined;
  /**
   * Goes on when one preset replaces another. Its value stays after clearInterval, so it doesn't
   * tell whether the timer runs.
   */
  private loop: ReturnType<typeof setInterval> | undefined;
  private startTime = 0;
  private lastFrameTime = 0;
  private frameCounter = 0;
  /** The page still draws what the preset did to the stage. */
  private isStageBusy = false;
  /** A frame had to wait for that. */
  private isFrameDue = false;
  /** Its last frame did. Without pictures the page ends it, like one that hangs. */
  private hasBrokenLimit = false;

  constructor(
    private readonly builtIn: ReadonlyMap<string, HybridMusicPreset>,
    private readonly open: Open,
    private readonly post: Post,
  ) {}

  /** Messages are answered in their order: the next one waits for this. */
  async take(message: PresetRequest): Promise<void> {
    switch (message.type) {
      case 'load-preset':
        return this.loadBuiltIn(message);
      case 'load-custom-preset':
        return this.loadCode(message);
      case 'unload-preset':
        return this.unload();
      case 'update-params':
        return this.updateParams(message.params);
      case 'update-audio':
        return this.updateAudio(message.audio);
      case 'update-screen':
        return this.updateScreen(message.screenFrame);
      case 'update-capture':
        return this.updateCapture(message);
      case 'update-stage':
        // A frame that came due while the page was drawing is made up for at once and not at the
        // next tick.
        this.isStageBusy = false;
        if (this.isFrameDue) this.renderFrame();
        return;
      case 'start':
        return this.start(message.interval);
      case 'stop':
        return this.stop();
    }
  }

  private loadBuiltIn(message: Of<'load-preset'>): void {
    const preset = this.builtIn.get(message.presetId);
    if (!preset) return this.refuse(`未知的 canvas2d 预设: ${message.presetId}`);
    const surface = newSurface(message.width ?? 800, message.height ?? 500);
    this.replace(new BuiltInPreset(preset, surface), surface, message.params, '');
  }

  /**
   * The former preset stays and keeps rendering until the code has been opened, and remains if
   * that fails. A failing setup is dealt with in replace() and comes after the former one has
   * gone.
   */
  private async loadCode(message: Of<'load-custom-preset'>): Promise<void> {
    if (!message.code) return this.refuse('未提供预设代码');
    const surface = newSurface(message.width ?? 800, message.height ?? 500);
    try {
      const preset = await this.open(message.code, surface.canvas, message.onStage);
      this.replace(preset, surface, message.params, '自定义预设 setup 失败: ');
    } catch (error) {
      this.refuse(`自定义预设代码解析失败: ${textOf(error)}`);
    }
  }

  private refuse(message: string): void {
    this.post({ type: 'preset-loaded', success: false, message });
  }

  private replace(
    preset: RunningPreset,
    surface: Context2d,
    params: PresetParams = {},
    trouble: string,
  ): void {
    this.cleanUp();
    this.surface = surface;
    this.params = params;
    try {
      preset.setAudio(this.audio);
      preset.setScreen(this.screen);
      preset.setup(params);
    } catch (error) {
      // This surface is already the current one, so what a failed setup drew would still go out
      // with the next picture.
      clear(surface);
      return this.refuse(trouble + textOf(error));
    }
    // What setup did to the stage is not sent here; it goes with the next tell().
    this.preset = preset;
    this.post({ type: 'preset-loaded', success: true });
  }

  private cleanUp(): void {
    const { preset } = this;
    this.preset = null;
    this.params = {};
    try {
      // Posted even while the page is still drawing, and without marking the stage busy, so no
      // answer is waited for.
      const changes = preset?.cleanup();
      if (changes) this.post({ type: 'stage', changes });
    } catch {
      // It goes either way.
    }
  }

  private unload(): void {
    clearInterval(this.loop);
    this.cleanUp();
    this.surface = null;
    this.post({ type: 'preset-unloaded' });
  }

  private updateParams(params: PresetParams | undefined): void {
    if (!params) return;
    // Only the given parameters change: { a: 1, b: 2 } with { b: 3 } gives { a: 1, b: 3 }, and the
    // preset gets the whole set.
    this.params = { ...this.params, ...params };
    this.tell((preset) => preset.setParams(this.params));
  }

  private updateAudio(audio: Of<'update-audio'>['audio']): void {
    this.audio = audio && { ...audio, frequencyData: Uint8Array.from(audio.frequencyData) };
    this.tell((preset) => preset.setAudio(this.audio));
  }

  private updateScreen(frame: Of<'update-screen'>['screenFrame']): void {
    // Four bytes a pixel: 160 by 100 needs 64000. A picture of another length is passed over and
    // the last one stays, while a missing one clears it.
    if (frame && frame.data.length !== 4 * frame.width * frame.height) return;
    this.screen = frame && copyOf(frame);
    this.tell((preset) => preset.setScreen(this.screen));
  }

  private updateCapture({ service, news, frame }: Of<'update-capture'>): void {
    // Unlike the screen's picture, this one isn't kept for a later preset.
    this.tell((preset) => preset.setCapture?.(service, news, frame && copyOf(frame)));
  }

  /**
   * Clears a running timer first, so a second start changes the pace and doesn't add a loop. The
   * preset's time begins at 0 again.
   */
  private start(interval = 16): void {
    clearInterval(this.loop);
    this.startTime = this.lastFrameTime = performance.now();
    this.frameCounter = 0;
    this.loop = setInterval(() => this.tick(), interval);
    this.post({ type: 'started' });
  }

  private stop(): void {
    clearInterval(this.loop);
    this.post({ type: 'stopped' });
  }

  private tick(): void {
    this.renderFrame();
    if (++this.frameCounter % POST_EVERY_N === 0 && !this.hasBrokenLimit) this.postFrame();
  }

  private renderFrame(): void {
    const { surface } = this;
    // Set only when this frame has to wait, and cleared by the next one that doesn't.
    this.isFrameDue = this.isStageBusy;
    if (!this.preset?.isMoving || !surface || this.isStageBusy) return;
    const now = performance.now();
    // After a gap of 200 ms a preset on a canvas gets 50, one on the stage the full 200. The total
    // time passed to render() isn't cut.
    const deltaTime = Math.min(now - this.lastFrameTime, this.preset.isOnStage ? Infinity : MAX_DELTA);
    this.lastFrameTime = now;
    clear(surface);
    // Each frame starts afresh; attempt() sets it again when rendering breaks a limit.
    this.hasBrokenLimit = false;
    this.tell((preset) => preset.render(deltaTime, now - this.startTime));
  }

  private postFrame(): void {
    if (!this.surface) return;
    const { width, height } = this.surface.canvas;
    try {
      const { data } = this.surface.getImageData(0, 0, width, height);
      // The buffer is handed over and not copied, which leaves it empty on this side. The next
      // picture reads a new one.
      this.post({ type: 'frame', imageData: { data, width, height } }, [data.buffer]);
    } catch {
      // The next picture comes in a moment.
    }
  }

  private postChanges(): void {
    // While the page is busy the changes aren't even taken, as taking empties the preset's list.
    // They gather there until a later tell().
    const changes = this.isStageBusy ? '' : this.preset?.takeChanges?.();
    if (!changes) return;
    this.isStageBusy = true;
    this.post({ type: 'stage', changes });
  }

  private tell(act: (preset: RunningPreset) => void): void {
    this.attempt(() => this.preset && act(this.preset));
    // Also what it did before it failed.
    this.attempt(() => this.postChanges());
  }

  private attempt(step: () => void): void {
    try {
      step();
    } catch (error) {
      const message = textOf(error);
      // Kept once set, so another error in the same frame, as when changes are taken, doesn't undo
      // it.
      this.hasBrokenLimit ||= breaksLimit(message);
      this.post({ type: 'error', message });
    }
  }
}

/** Whatever matrix the last frame left behind. */
function clear(surface: Context2d): void {
  // Only the clearing is done without the matrix; restore() brings it back for the next frame.
  surface.save();
  surface.resetTransform();
  surface.clearRect(0, 0, surface.canvas.width, surface.canvas.height);
  surface.restore();
}

const copyOf = ({ data, width, height }: PixelFrame): ScreenFrame => ({
  data: Uint8ClampedArray.from(data),
  width,
  height,
});
