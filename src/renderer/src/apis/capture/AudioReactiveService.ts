/*
 * Keeps the latest loudness figures of the computer's sound and hands them out. `start` opens a
 * source, which then calls `hear` with each set of figures; `hear` stores them and tells the
 * listeners, while shapes fetch their changes through `applyAudioResponse`. `stop` forgets
 * figures, listeners and smoothing, so listeners have to be added again after the next start.
 */
import { isHostEnvironment } from '@/lib/environment';
import type { AudioBandData, AudioResponseConfig } from '@shared/lightScene';
import { AudioResponder, type PropertyUpdates } from './AudioResponder';
import { Opening } from './Opening';
import { openDesktopCapturer, openRtAudio, type SoundSource } from './soundSources';

type Listener = (data: AudioBandData) => void;

/** How loud the computer's own sound is, and what that does to shapes. */
export class AudioReactiveService {
  private readonly opening = new Opening<SoundSource>();
  private latest: AudioBandData | null = null;
  private readonly listeners = new Set<Listener>();
  private readonly responder = new AudioResponder();
  /** Somebody ended the capture outside the program. */
  onEnded: () => void = () => {};

  /** Rejects with what the system or the user said. */
  async start(preferSystemAudio = true): Promise<void> {
    // A second start resolves without doing anything, and `preferSystemAudio` is then ignored.
    if (this.isRunning()) return console.warn('DesktopCapturer 已在运行');
    try {
      await this.opening.start(() => this.open(preferSystemAudio));
    } catch (error) {
      console.error('❌ DesktopCapturer 启动失败:', error);
      throw error;
    }
  }

  async stop(): Promise<void> {
    // Awaited only at the end, so that the clearing below is done before `stop` first yields, also
    // for callers that do not wait for it.
    const isStopped = this.opening.stop();
    this.latest = null;
    this.listeners.clear();
    this.responder.forget();
    await isStopped;
  }

  getLatestData = () => this.latest;
  isRunning = () => this.opening.current !== null;
  getCapturerType = () => this.opening.current?.type ?? null;

  /** Until the next stop; nobody listens while it is stopped. */
  onData(listener: Listener): void {
    // Dropped without a word while nothing runs, so add listeners after `start` has resolved.
    if (this.isRunning()) this.listeners.add(listener);
  }

  offData = (listener: Listener) => void this.listeners.delete(listener);

  /** The properties that the sound changes at this moment. */
  applyAudioResponse = (element: object, config: AudioResponseConfig): PropertyUpdates =>
    this.responder.respond(element, config, this.latest);

  private async open(preferSystemAudio: boolean): Promise<SoundSource> {
    if (preferSystemAudio && isHostEnvironment()) {
      try {
        return await openRtAudio(this.hear);
      } catch (error) {
        console.warn('RtAudio 启动失败，降级使用 DesktopCapturer:', error);
      }
    }
    const source = await openDesktopCapturer(this.hear, () => {
      // The end of a source that is no longer the current one must not stop its successor.
      if (this.opening.current !== source) return;
      void this.stop();
      this.onEnded();
    });
    console.log('🎵 使用 DesktopCapturer 屏幕音频捕获');
    return source;
  }

  private hear = (data: AudioBandData): void => {
    // Figures that come before the source counts as open, or after it was stopped, are dropped.
    if (!this.isRunning()) return;
    this.latest = data;
    for (const listener of this.listeners) {
      // One listener that throws keeps neither the others from the figures nor the source from
      // going on.
      try {
        listener(data);
      } catch (error) {
        console.error('音频数据回调执行失败:', error);
      }
    }
  };
}
