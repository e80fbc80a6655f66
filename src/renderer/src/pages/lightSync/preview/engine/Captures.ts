import { audioReactiveService, isHostCapture, screenCapturerService } from '@/apis/capture';
import { needsAudio } from './needsAudio';
import type { PreviewStore } from './state';

const captures = {
  isAudioActive: { service: audioReactiveService, name: '音频' },
  isScreenCaptureActive: { service: screenCapturerService, name: '屏幕' },
} as const;
type Capture = keyof typeof captures;

/** What the user, or a material, switches on and off. Failures are logged; the switch then shows how it is. */
export class Captures {
  constructor(private readonly store: PreviewStore) {
    audioReactiveService.onEnded = () => {
      store.setState({ isAudioActive: false });
      // As when a headset is pulled out. Elsewhere the user would be asked.
      if (isHostCapture()) setTimeout(() => needsAudio(store.getState()) && this.startAudioCapture(), 1000);
    };
  }

  startAudioCapture = () => this.start('isAudioActive');
  stopAudioCapture = () => this.stop('isAudioActive');
  toggleAudioCapture = async (): Promise<void> => {
    this.store.setState({ isAudioToggling: true });
    await this.toggle('isAudioActive');
    this.store.setState({ isAudioToggling: false });
  };
  startScreenCapture = () => this.start('isScreenCaptureActive');
  stopScreenCapture = () => this.stop('isScreenCaptureActive');
  toggleScreenCapture = () => this.toggle('isScreenCaptureActive');

  private toggle = (capture: Capture) => (this.store.getState()[capture] ? this.stop(capture) : this.start(capture));

  private async start(capture: Capture): Promise<void> {
    const { service, name } = captures[capture];
    try {
      if (!service.isRunning()) await service.start();
      this.store.setState({ [capture]: service.isRunning() });
      console.log(`[Preview] ${name}捕获已启动`);
    } catch (error) {
      console.error(`[Preview] 启动${name}捕获失败:`, error);
    }
  }

  private async stop(capture: Capture): Promise<void> {
    const { service, name } = captures[capture];
    try {
      const isClosed = service.stop();
      // Whoever wants it again before all is closed finds it off.
      this.store.setState({ [capture]: false });
      await isClosed;
      console.log(`[Preview] ${name}捕获已停止`);
    } catch (error) {
      console.error(`[Preview] 停止${name}捕获失败:`, error);
    }
  }
}
