import { createStore, type StoreApi } from 'zustand/vanilla';
import type { Material } from '@/apis/service';
import { DEFAULT_DURATION, type Keyframes, type UI } from '@/components/stage';
import type { ShapeType } from '@/data/materials';
import type { PresetParams } from '@/data/presets';
import type { CodePreset, UserPreset } from '@/store/presets';
import type { AudioResponseConfig } from '@shared/lightScene';

/** Whose list an item was taken from. */
export type Scope = 'user' | 'network';

/** One of the user's or the network's; ours are described alike and have no `_sourceCode`. */
export type PlayablePreset = CodePreset & Pick<UserPreset, 'isFromNet'>;

export interface PreviewShape {
  id: string;
  type: ShapeType;
  name: string;
  stageElement: UI;
  audioResponse?: AudioResponseConfig;
  /** Where it stood before it heard anything. */
  originalProperties: { y: number; rotation: number };
}

/** Times in ms. */
export interface PreviewTimeline {
  duration: number;
  currentTime: number;
  isPlaying: boolean;
  isLooping: boolean;
  keyframes: Keyframes;
}

/** The keyboard that is selected on the stage, and its upper right corner there. */
interface DeviceOverlay {
  deviceId: string;
  right: number;
  top: number;
}

export interface PreviewState {
  /** Either of them, or neither. */
  currentMaterial: Material | null;
  currentPreset: PlayablePreset | null;
  /** The values of all parameters of the preset. */
  presetParams: PresetParams;
  objects: ReadonlyMap<string, PreviewShape>;
  timeline: PreviewTimeline;
  /** What plays listens to the computer's sound. */
  hasMusicElements: boolean;
  isAudioActive: boolean;
  isAudioToggling: boolean;
  isScreenCaptureActive: boolean;
  /** Keyboards on the stage keep their proportions. */
  lockRatioState: boolean;
  activeDeviceOverlay: DeviceOverlay | null;
}

export type PreviewStore = StoreApi<PreviewState>;

export const emptyTimeline = (): PreviewTimeline => ({
  duration: DEFAULT_DURATION,
  currentTime: 0,
  isPlaying: false,
  isLooping: false,
  keyframes: new Map(),
});

export const createPreviewStore = (): PreviewStore => createStore<PreviewState>(() => ({
  currentMaterial: null,
  currentPreset: null,
  presetParams: {},
  objects: new Map(),
  timeline: emptyTimeline(),
  hasMusicElements: false,
  isAudioActive: false,
  isAudioToggling: false,
  isScreenCaptureActive: false,
  lockRatioState: false,
  activeDeviceOverlay: null,
}));
