import { type BrowserWindow, desktopCapturer } from 'electron';
import type { ScreenCaptureOptions } from '@shared/channels';
import { send } from '../channels';
import { liveWindow } from '../state';

const intervalOf = (frameRate: number) => Math.round(1000 / frameRate);

/** Sends small pictures of the first screen to the window that started it. */
export class MainScreenCapture {
  private timer: NodeJS.Timeout | undefined;
  private target: BrowserWindow | null = null;
  private size = { width: 0, height: 0 };
  private isCapturing = false;

  /** One that runs stays as it is. */
  start(
    target: BrowserWindow,
    { sampleWidth = 160, sampleHeight = 100, frameRate = 20 }: ScreenCaptureOptions = {},
  ): void {
    if (this.timer) return;
    this.target = target;
    this.size = { width: sampleWidth, height: sampleHeight };
    this.runEvery(intervalOf(frameRate));
    console.log(
      `[MainScreenCapture] 已启动 (${sampleWidth}x${sampleHeight} @${Math.round(1000 / intervalOf(frameRate))}fps)`,
    );
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
    this.target = null;
    console.log('[MainScreenCapture] 已停止');
  }

  isRunning(): boolean {
    return this.timer !== undefined;
  }

  /** Counts until the next start. */
  updateConfig(
    { sampleWidth = this.size.width, sampleHeight = this.size.height, frameRate }: ScreenCaptureOptions,
  ): void {
    this.size = { width: sampleWidth, height: sampleHeight };
    if (frameRate && this.timer) this.runEvery(intervalOf(frameRate));
  }

  private runEvery(interval: number): void {
    clearInterval(this.timer);
    this.timer = setInterval(() => void this.captureFrame(), interval);
  }

  /** Listing the screens can take longer than a frame: one at a time. A picture that fails is left out. */
  private async captureFrame(): Promise<void> {
    if (this.isCapturing || this.target !== liveWindow()) return;
    this.isCapturing = true;
    try {
      const [source] = await desktopCapturer.getSources({ types: ['screen'], thumbnailSize: this.size });
      const { width, height } = source.thumbnail.getSize();
      const data = source.thumbnail.toBitmap();
      if (data.length && this.timer && this.target === liveWindow()) {
        send('screen-capture:frame-data', { data: redFirst(data), width, height });
      }
    } catch {
      // The next one comes in a moment.
    } finally {
      this.isCapturing = false;
    }
  }
}

/** The system gives blue, green, red and alpha. */
function redFirst(pixels: Buffer): Buffer {
  for (let at = 0; at < pixels.length; at += 4) [pixels[at], pixels[at + 2]] = [pixels[at + 2], pixels[at]];
  return pixels;
}
