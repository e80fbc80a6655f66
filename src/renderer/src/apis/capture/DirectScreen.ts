/*
 * Samples a shared screen and hands the frames to `show`, with null whenever the stream is let go.
 * The timer runs from `open` to `close` and outlives single streams; a restart changes only the
 * sampler that its ticks read. An ended track, a dead or stalled sampler and the computer's waking
 * all lead to `handleStreamLost`, which allows one restart at a time and a limited number in a
 * row. Closing is final.
 */
import type { PixelFrame } from '@/lib/screenRegions';
import { runFrameTimer } from '@/workers/timers';
import { pause } from '@shared/promises';
import type { CaptureConfig, PictureSource } from './PixelCapturer';
import { stopTracks, VideoSampler } from './VideoSampler';

/**
 * Counted in timer ticks: at 30 frames per second it takes about two seconds.
 */
const STALE_FRAME_THRESHOLD = 60;
const MAX_RESTART_ATTEMPTS = 3;
/**
 * Indexed by the attempts already made, so it needs an entry for each of `MAX_RESTART_ATTEMPTS`.
 */
const RESTART_DELAYS = [100, 500, 2000];
/** A stream that lasts so long is well. */
const GRACE_PERIOD_MS = 1500;

const sizeOf = ({ sampleWidth: width, sampleHeight: height }: CaptureConfig) => ({ width, height });

/**
 * The page captures the screen itself, and begins anew when the stream ends or stalls. That asks the user what to share, so
 * a dark scene is no reason.
 */
export class DirectScreen implements PictureSource {
  private sampler: VideoSampler | null = null;
  private timer: ReturnType<typeof runFrameTimer> | undefined;
  private stopListening: (() => void) | undefined;
  private isClosed = false;
  private isRestarting = false;
  private restartAttempts = 0;
  private staleFrames = 0;
  private streamStartTime = 0;

  constructor(private config: CaptureConfig, private readonly show: (frame: PixelFrame | null) => void) {}

  async open(): Promise<this> {
    await this.acquireStream();
    this.timer = runFrameTimer('screen', this.config.frameRate, () => this.extractCurrentFrame());
    this.stopListening = window.ipcBridge?.ipcRenderer.on('power:resume', () => {
      // Waking gives a fresh set of attempts, even if earlier losses had used them up.
      this.restartAttempts = 0;
      void this.handleStreamLost();
    });
    return this;
  }

  configure(config: CaptureConfig): void {
    this.config = config;
    this.sampler?.resize(sizeOf(config));
    this.timer?.setFrameRate(config.frameRate);
  }

  close(): void {
    // Set before anything is released, because a stream still being acquired checks it after each
    // wait and then gives itself up.
    this.isClosed = true;
    this.timer?.stop();
    this.stopListening?.();
    this.releaseStream();
  }

  /** Renews the stream alone. */
  async restart(delay: number): Promise<void> {
    console.log('[ScreenCapturer] 正在重启屏幕捕获...');
    this.releaseStream();
    await pause(delay);
    // The capture may have been closed during the pause; the user must not be asked to share again
    // then.
    if (!this.isClosed) await this.acquireStream();
  }

  private async acquireStream(): Promise<void> {
    const { frameRate } = this.config;
    const stream = await navigator.mediaDevices.getDisplayMedia({
      video: {
        displaySurface: 'monitor',
        width: { ideal: 1920 },
        height: { ideal: 1080 },
        frameRate: { ideal: frameRate },
      },
      audio: false,
    });
    // The user may answer the dialog after `close`. Nobody would be left to end that stream, so it
    // is stopped here.
    if (this.isClosed) return stopTracks(stream);
    const sampler = new VideoSampler(stream, sizeOf(this.config));
    stream.getVideoTracks()[0]?.addEventListener('ended', () => {
      // A stream that was released or replaced must not cause a restart of the present one.
      if (this.sampler !== sampler) return;
      console.warn('[ScreenCapturer] 视频轨道已结束，将自动重启...');
      void this.handleStreamLost();
    });
    try {
      await sampler.play();
      await sampler.firstPicture();
    } catch (error) {
      // The sampler is not yet in the field, so `releaseStream` could not close it.
      sampler.close();
      throw error;
    }
    if (this.isClosed) return sampler.close();
    this.sampler = sampler;
    this.staleFrames = 0;
    this.streamStartTime = performance.now();
  }

  private releaseStream(): void {
    this.sampler?.close();
    this.sampler = null;
    this.show(null);
  }

  private extractCurrentFrame(): void {
    const { sampler } = this;
    if (!sampler) return;
    if (sampler.isDead()) return this.lose();
    if (!sampler.hasPicture()) {
      // Only ticks in a row count, as a picture sets the number back to 0.
      if (++this.staleFrames >= STALE_FRAME_THRESHOLD) this.lose();
      return;
    }
    this.staleFrames = 0;
    const frame = sampler.read();
    // One picture is not enough to clear the attempts: a stream that keeps dying right after it
    // would otherwise ask the user again without end.
    if (performance.now() - this.streamStartTime >= GRACE_PERIOD_MS) this.restartAttempts = 0;
    this.show(frame);
  }

  private lose(): void {
    this.staleFrames = 0;
    void this.handleStreamLost();
  }

  /** Failures count as attempts. */
  private async handleStreamLost(): Promise<void> {
    if (this.isClosed || this.isRestarting || this.restartAttempts >= MAX_RESTART_ATTEMPTS) return;
    this.isRestarting = true;
    try {
      // The number goes up before the wait: with one attempt made, this pauses for 500 ms and
      // leaves the count at 2.
      await this.restart(RESTART_DELAYS[this.restartAttempts++]);
    } catch (error) {
      console.error('[ScreenCapturer] 重启失败:', error);
    } finally {
      this.isRestarting = false;
    }
  }
}
