import type { AudioInput, PresetParams, ScreenFrame } from '@/data/presets';

/** A preset that draws on the worker's surface: one of ours, or a stranger's inside the interpreter. */
export interface RunningPreset {
  setup(params: PresetParams): void;
  setParams(params: PresetParams): void;
  setAudio(audio: AudioInput | undefined): void;
  setScreen(frame: ScreenFrame | undefined): void;
  render(deltaTime: number, elapsedTime: number): void;
  cleanup(): void;
}
