import type { PixelFrame } from '@/lib/screenRegions';
import { Opening } from './Opening';

export interface CaptureConfig {
  /** In pixels of a frame. */
  sampleWidth: number;
  sampleHeight: number;
  frameRate: number;
}

export type FrameListener = (frame: PixelFrame) => void;

export interface PictureSource {
  configure(config: CaptureConfig): void;
  close(): void | Promise<void>;
}

/** What the log says; each text begins with the capturer's tag. */
interface LogTexts {
  alreadyRunning: string;
  started: string;
  failed: string;
  stopped: string;
  listenerFailed: string;
}

/** A source of small pictures that the whole program shares. */
export abstract class PixelCapturer<Source extends PictureSource> {
  protected readonly opening = new Opening<Source>();
  protected config: CaptureConfig;
  private latest: PixelFrame | null = null;
  private readonly listeners = new Set<FrameListener>();

  constructor(config: Partial<CaptureConfig> = {}) {
    this.config = { sampleWidth: 160, sampleHeight: 100, frameRate: 30, ...config };
  }

  protected abstract readonly logs: LogTexts;

  /** Tells each new frame to `show`, and null when the last one counts no more. */
  protected abstract open(show: (frame: PixelFrame | null) => void): Promise<Source>;

  /** Rejects with what the system or the user said. */
  async start(): Promise<void> {
    if (this.isRunning()) return console.warn(this.logs.alreadyRunning);
    try {
      await this.opening.start(() => this.open((frame) => this.show(frame)));
      if (this.isRunning()) console.log(this.logs.started);
    } catch (error) {
      this.latest = null;
      console.error(this.logs.failed, error);
      throw error;
    }
  }

  async stop(): Promise<void> {
    const isStopped = this.opening.stop();
    this.latest = null;
    await isStopped;
    console.log(this.logs.stopped);
  }

  isRunning = () => this.opening.current !== null;
  getLatestFrame = () => this.latest;
  getSampleSize = () => ({ width: this.config.sampleWidth, height: this.config.sampleHeight });
  onFrame = (listener: FrameListener) => void this.listeners.add(listener);
  offFrame = (listener: FrameListener) => void this.listeners.delete(listener);

  /** Takes effect at once. */
  updateConfig(config: Partial<CaptureConfig>): void {
    this.config = { ...this.config, ...config };
    this.opening.current?.configure(this.config);
  }

  private show(frame: PixelFrame | null): void {
    if (frame && !this.isRunning()) return;
    this.latest = frame;
    if (!frame) return;
    for (const listener of this.listeners) {
      try {
        listener(frame);
      } catch (error) {
        console.error(this.logs.listenerFailed, error);
      }
    }
  }
}
