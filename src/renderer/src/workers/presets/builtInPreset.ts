/*
 * Adapts a preset object to the `RunningPreset` interface. The setters only store the latest
 * values; `render` passes them on together with the state that `setup` got from the preset, so
 * `setup` has to come first.
 */
import type {
  AudioInput,
  HybridMusicPreset,
  InputData,
  PresetContext,
  PresetParams,
  ScreenFrame,
} from '@/data/presets';
import type { RunningPreset } from './runningPreset';

/** Our own presets run as they are. */
export class BuiltInPreset implements RunningPreset {
  private state: unknown;
  private params: PresetParams = {};
  private audio: InputData['audio'];
  private screen: InputData['screen'];

  constructor(private readonly preset: HybridMusicPreset, private readonly canvas2d: PresetContext['canvas2d']) {}

  get isMoving(): boolean {
    // A setup that returns nothing counts as a still picture, and `cleanup` then skips the preset.
    return Boolean(this.state);
  }

  setup(params: PresetParams): void {
    this.params = params;
    this.state = this.preset.setup(this.context(), params);
  }

  setParams(params: PresetParams): void {
    this.params = params;
  }

  setAudio(audio: AudioInput | undefined): void {
    this.audio = audio;
  }

  setScreen(frameData: ScreenFrame | undefined): void {
    // Only the frame itself is passed on; the other fields are neutral fillers.
    this.screen = frameData && { regions: [], dominantColor: '', brightness: 0, frameData };
  }

  render(deltaTime: number, elapsedTime: number): void {
    const { audio, screen } = this;
    this.preset.render(this.context(), this.state, { audio, screen, deltaTime, elapsedTime }, this.params);
  }

  cleanup(): void {
    if (this.state) this.preset.cleanup?.(this.context(), this.state);
  }

  private context(): PresetContext {
    // Read at every call, so a resized canvas shows in the next frame.
    const { width, height } = this.canvas2d.canvas;
    return { width, height, canvas2d: this.canvas2d };
  }
}
