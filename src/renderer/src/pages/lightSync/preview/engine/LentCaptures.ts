import { cameraCapturerService, type CaptureConfig, type FrameListener, screenCapturerService } from '@/apis/capture';
import type { PresetRequest } from '@/workers/presets';
import { messageOf } from '@shared/messageOf';

const services = { screen: screenCapturerService, camera: cameraCapturerService };
type Name = keyof typeof services;

/** A preset may ask for any size; these can be borne. */
const limits = { sampleWidth: 1920, sampleHeight: 1200, frameRate: 60 };

function configOf(argument: unknown): Partial<CaptureConfig> {
  const asked = (argument ?? {}) as Record<string, unknown>;
  return Object.fromEntries(
    Object.entries(limits).flatMap(([key, most]) => {
      const value = asked[key];
      return typeof value === 'number' && value >= 1 ? [[key, Math.min(most, value)]] : [];
    }),
  );
}

/** Lends the screen and the camera to a preset that runs in a worker, and takes back what it leaves running. */
export class LentCaptures {
  /** Whoever asked for something last. */
  private static last: LentCaptures | undefined;
  private readonly started = new Set<Name>();
  private isOver = false;
  private isResting = false;
  private readonly listeners: Readonly<Record<Name, FrameListener>>;

  constructor(private readonly post: (message: PresetRequest) => void) {
    const passOn = (service: Name): FrameListener => (frame) =>
      post({ type: 'update-capture', service, news: this.news(service), frame });
    this.listeners = { screen: passOn('screen'), camera: passOn('camera') };
    for (const name of Object.keys(services) as Name[]) {
      services[name].onFrame(this.listeners[name]);
      this.tell(name);
    }
  }

  /** The preset hears of the end under this number. */
  call = async (number: number, name: Name, method: string, argument: unknown): Promise<void> => {
    // One that cleans up puts back what it changed, unless the next one has wishes of its own by now. What runs is its own.
    if (this.isOver && (LentCaptures.last !== this || method === 'start' || method === 'stop')) return;
    LentCaptures.last = this;
    let error: string | undefined;
    try {
      await this.act(name, method, argument);
    } catch (failure) {
      error = messageOf(failure);
    }
    this.tell(name, { number, error });
  };

  /** What the preset has switched on is off while nobody sees it. */
  setResting(isResting: boolean): void {
    if (isResting === this.isResting) return;
    this.isResting = isResting;
    for (const name of this.started) {
      const change = isResting ? services[name].stop() : services[name].start();
      change.catch((error) => console.error('[Preview] 捕获切换失败:', error));
    }
  }

  end(): void {
    this.isOver = true;
    for (const name of Object.keys(services) as Name[]) services[name].offFrame(this.listeners[name]);
    for (const name of this.started) void services[name].stop();
    this.started.clear();
  }

  private act(name: Name, method: string, argument: unknown): void | Promise<void> {
    const service = services[name];
    switch (method) {
      case 'start':
        this.started.add(name);
        return this.isResting ? undefined : service.start();
      case 'stop':
        this.started.delete(name);
        return service.stop();
      case 'updateConfig':
        return service.updateConfig(configOf(argument));
      case 'setMirror':
        return cameraCapturerService.setMirror(Boolean(argument));
    }
  }

  private news(name: Name, answer?: { number: number; error?: string }) {
    const { width: sampleWidth, height: sampleHeight } = services[name].getSampleSize();
    const isRunning = services[name].isRunning();
    return { isRunning, mirror: cameraCapturerService.getMirror(), sampleWidth, sampleHeight, answer };
  }

  private tell(service: Name, answer?: { number: number; error?: string }): void {
    if (!this.isOver) this.post({ type: 'update-capture', service, news: this.news(service, answer) });
  }
}
