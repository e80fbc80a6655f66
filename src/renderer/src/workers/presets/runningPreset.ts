import type { AudioInput, PresetParams, ScreenFrame } from '@/data/presets';
import type { CaptureName, CaptureNews } from './stage/stageMembers';

/** A preset that draws on the worker's surface: one of ours, or a stranger's inside the interpreter. */
export interface RunningPreset {
  /** Whether it draws frames. Another one may have painted its only picture during its setup. */
  readonly isMoving: boolean;
  setup(params: PresetParams): void;
  setParams(params: PresetParams): void;
  setAudio(audio: AudioInput | undefined): void;
  setScreen(frame: ScreenFrame | undefined): void;
  /** It also uses the preview's stage and captures, and sees how long a stall was. */
  readonly isOnStage?: boolean;
  setCapture?(service: CaptureName, news: CaptureNews, frame?: ScreenFrame): void;
  takeChanges?(): string;
  render(deltaTime: number, elapsedTime: number): void;
  /** Gives what it still has to say to the page. */
  cleanup(): string | void;
}
