import { type BrowserWindow, desktopCapturer, type SourcesOptions } from 'electron';
import type { CaptureSource } from '@shared/channels';
import { type Send, sendTo } from '../channels';
import { listCaptureSources } from '../screen/captureSources';

const DEFAULT_RATE = 5;

/** Sends whole pictures of one window or screen to the page, a few a second. */
export class ScreenCaptureManager {
  private timer: NodeJS.Timeout | undefined;
  private targetSourceId: string | null = null;
  private frameRate = DEFAULT_RATE;
  private readonly send: Send;

  constructor(window: BrowserWindow) {
    this.send = sendTo(window);
  }

  async getSources({
    types = ['window', 'screen'],
    thumbnailSize = { width: 150, height: 150 },
    fetchWindowIcons = false,
  }: Partial<SourcesOptions> = {}): Promise<CaptureSource[]> {
    try {
      return await listCaptureSources({ types, thumbnailSize, fetchWindowIcons });
    } catch (error) {
      console.error('获取捕获源失败:', error);
      throw error;
    }
  }

  async findGameWindow(windowTitle: string): Promise<CaptureSource | null> {
    const title = windowTitle.toLowerCase();
    const windows = await this.getSources({ types: ['window'] });
    return windows.find(({ name }) => name.toLowerCase().includes(title)) ?? null;
  }

  setTargetSource(sourceId: string): void {
    this.targetSourceId = sourceId;
  }

  setFrameRate(fps: number): void {
    if (!(fps >= 1 && fps <= 60)) throw new Error('FPS must be between 1 and 60');
    this.frameRate = fps;
    if (!this.timer) return;
    this.stop();
    this.start();
  }

  start(): void {
    if (this.timer) return console.warn('捕获已在运行');
    if (!this.targetSourceId) throw new Error('未设置目标捕获源,请先调用 setTargetSource');
    this.timer = setInterval(() => void this.captureFrame(), 1000 / this.frameRate);
    console.log(`屏幕捕获已启动,帧率: ${this.frameRate} FPS`);
  }

  stop(): void {
    if (!this.timer) return;
    clearInterval(this.timer);
    this.timer = undefined;
    console.log('屏幕捕获已停止');
  }

  async captureFrame(): Promise<void> {
    const sourceId = this.targetSourceId;
    if (!sourceId) return;
    try {
      const source = await findSource(sourceId);
      // It may have been stopped for good, or pointed elsewhere, in the meantime.
      if (this.targetSourceId !== sourceId) return;
      if (!source) return console.warn('未找到目标捕获源');
      const image = source.thumbnail.toDataURL();
      this.send('screen-capture:frame', { sourceId, sourceName: source.name, image, timestamp: Date.now() });
    } catch (error) {
      console.error('捕获帧失败:', error);
    }
  }

  /** The whole picture: whoever asked cuts the region out of it. */
  async captureROI(_region: Electron.Rectangle): Promise<string> {
    if (!this.targetSourceId) throw new Error('未设置目标捕获源');
    const source = await findSource(this.targetSourceId);
    if (!source) throw new Error('未找到目标捕获源');
    return source.thumbnail.toDataURL();
  }

  dispose(): void {
    this.stop();
    this.targetSourceId = null;
  }
}

async function findSource(sourceId: string): Promise<Electron.DesktopCapturerSource | undefined> {
  const thumbnailSize = { width: 1920, height: 1080 };
  const sources = await desktopCapturer.getSources({ types: ['window', 'screen'], thumbnailSize });
  return sources.find(({ id }) => id === sourceId);
}
