export type ParamValue = number | string | boolean;

/** One adjustable parameter, as the preview's panel shows it. */
export interface PresetParam {
  key: string;
  name: string;
  type: 'number' | 'color' | 'boolean' | 'select';
  default: ParamValue;
  min?: number;
  max?: number;
  step?: number;
  options?: { label: string; value: ParamValue }[];
  description?: string;
}

/** The values by `key`: the defaults, with what the user chose laid over them. */
export type PresetParams = Record<string, ParamValue | undefined>;

export interface AudioInput {
  /** One byte for each frequency, the lowest first. */
  frequencyData: Uint8Array;
  /** From 0 to 1, like the next three. */
  bass: number;
  mid: number;
  treble: number;
  average: number;
  binCount: number;
}

/** Four bytes for each pixel, in rows from the top. */
export interface ScreenFrame {
  data: Uint8ClampedArray<ArrayBuffer>;
  width: number;
  height: number;
}

export interface InputData {
  /** Absent while nobody listens to the computer's sound. */
  audio?: AudioInput;
  screen?: { regions: []; dominantColor: ''; brightness: 0; frameData: ScreenFrame };
  /** Milliseconds since the last frame, and since the start. */
  deltaTime: number;
  elapsedTime: number;
}

export interface PresetContext {
  width: number;
  height: number;
  canvas2d: OffscreenCanvasRenderingContext2D;
}

export interface PresetRequirements {
  audio?: boolean;
  screen?: { regions: string; regionCount: number; captureRate: number };
}

/** What can be known of a preset without running it. */
export interface PresetInfo {
  id: string;
  name: string;
  icon: string;
  description: string;
  /** A value of `PresetType`. */
  category: number;
  mode: 'imperative' | 'declarative' | (string & {});
  /** Made for the preset worker. */
  canvas2d?: boolean;
  requires?: PresetRequirements;
  params: PresetParam[];
  /** The text that a user wrote or downloaded; built-in presets have none. */
  _sourceCode?: string;
}

/** A preset whose code is part of the program. It paints one whole picture a frame, on an empty surface. */
export interface HybridMusicPreset<State = unknown> extends PresetInfo {
  setup(context: PresetContext, params: PresetParams): State;
  render(context: PresetContext, state: State, input: InputData, params: PresetParams): void;
  cleanup?(context: PresetContext, state: State): void;
}
