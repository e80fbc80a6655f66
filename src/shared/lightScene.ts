/** What page and host tell each other about live light. Colours are "#" and six digits where they are to be blended. */

/** One light frame: R, G and B of light n stand at 3n, 3n + 1 and 3n + 2. */
export type LightData = readonly number[];

type SceneMode = 'keyframe' | 'imperative' | 'music-compute' | 'screen-capture';

/** Lengths in pixels, angles in degrees, `opacity` and `innerRadius` from 0 to 1. */
export interface ShapeProperties {
  x?: number;
  y?: number;
  width?: number;
  height?: number;
  rotation?: number;
  scaleX?: number;
  scaleY?: number;
  opacity?: number;
  fill?: string;
  stroke?: string;
  strokeWidth?: number;
  cornerRadius?: number | number[];
  sides?: number;
  corners?: number;
  innerRadius?: number;
  dashPattern?: number[];
  strokeCap?: string;
  startAngle?: number;
  endAngle?: number;
  curve?: number;
  /** x0, y0, x1, y1, … in scene coordinates. */
  points?: number[];
  path?: string;
  url?: string;
  naturalWidth?: number;
  naturalHeight?: number;
}

export interface AudioResponseConfig {
  enabled: boolean;
  type: 'none' | 'scale' | 'opacity' | 'rotation' | 'position' | 'color';
  frequencyBand: AudioBand;
  sensitivity: number;
  /** Energies below it count as 0. */
  threshold?: number;
  /** The weight of the value before, 0 to 1. */
  smoothing?: number;
  minValue: number;
  maxValue: number;
  colorMapping?: { lowColor: string; highColor: string };
  scaleDirection?: 'both' | 'vertical' | 'y' | 'horizontal' | 'x';
}

export type AudioBand = 'bass' | 'mid' | 'treble' | 'average';

/** One analysis of the sound; the bands go from 0 to 1. */
export interface AudioBandData extends Record<AudioBand, number> {
  timestamp: number;
  peakDetected: boolean;
  peakValue: number;
  spectrum: Float32Array;
}

export interface SceneShape {
  id: string;
  type: string;
  name?: string;
  properties: ShapeProperties;
  /** The lowest is drawn first. */
  zIndex: number;
  audioResponse?: AudioResponseConfig;
}

export interface Keyframe {
  /** In ms; a list ascends. */
  time: number;
  properties: ShapeProperties;
}

export interface Timeline {
  duration: number;
  isLooping: boolean;
  /** By shape id. */
  keyframes: Record<string, Keyframe[]>;
}

export interface LightScene {
  mode: SceneMode;
  /** 0 or absent: 430 × 275. */
  canvasWidth?: number;
  canvasHeight?: number;
  shapes?: SceneShape[];
  timeline?: Timeline;
  imperativePresetId?: string;
  imperativeParams?: Record<string, unknown>;
}

/** Where a key is sampled, and the place of its red value in the frame. */
export interface KeySamplePoint {
  rgbIndex: number;
  centerX: number;
  centerY: number;
}

/** A keyboard registered for live light. */
export interface LightEngineDevice {
  /** Frames and the removal name it by this id. */
  deviceId: string;
  path: string;
  /** In which its frames are cut: see `lightFrameDataLength`. */
  dataLength: number;
  /** The length of its frame. */
  maxIndex: number;
  keyPositions: readonly KeySamplePoint[];
  /** The id of its open connection, where `deviceId` is another one. Pauses name a keyboard by it. */
  actualDeviceId?: string;
}
