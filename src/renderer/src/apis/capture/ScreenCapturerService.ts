import type { PixelFrame } from '@/lib/screenRegions';
import { pause, within } from '@shared/promises';
import { DirectScreen } from './DirectScreen';
import { openHostScreen } from './hostScreen';
import { PixelCapturer, type PictureSource } from './PixelCapturer';

interface ScreenSource extends PictureSource {
  restart?(delay: number): Promise<void>;
}

export const isHostCapture = () => typeof window !== 'undefined' && Boolean(window.screenCapture);

/** The whole screen as small pictures: from the host, or else captured by the page. */
export class ScreenCapturerService extends PixelCapturer<ScreenSource> {
  protected get logs() {
    const mode = `[ScreenCapturer] ${isHostCapture() ? '主进程' : '浏览器'}模式`;
    return {
      alreadyRunning: '[ScreenCapturer] 已在运行中',
      started: `${mode}已启动`,
      failed: `${mode}启动失败:`,
      stopped: `${mode}已停止`,
      listenerFailed: '[ScreenCapturer] 帧数据回调执行失败:',
    };
  }

  protected open(show: (frame: PixelFrame | null) => void): Promise<ScreenSource> {
    return isHostCapture() ? openHostScreen(this.config, show) : new DirectScreen(this.config, show).open();
  }

  /** Does nothing when it is stopped. */
  async restart(delay = 1000): Promise<void> {
    const source = this.opening.current;
    if (!source) return;
    if (source.restart) return source.restart(delay);
    await this.stop();
    await pause(delay);
    await this.start();
  }

  async waitForFirstFrame(timeoutMs = 3000): Promise<PixelFrame> {
    const frame = this.getLatestFrame();
    if (frame) return frame;
    if (!this.isRunning()) throw new Error('屏幕捕获未运行');
    let listener = (_frame: PixelFrame) => {};
    const first = new Promise<PixelFrame>((resolve) => {
      listener = resolve;
    });
    this.onFrame(listener);
    return within(timeoutMs, first, '等待首帧超时').finally(() => this.offFrame(listener));
  }
}
