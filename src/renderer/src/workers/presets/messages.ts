import type { AudioInput, PresetParams } from '@/data/presets';
import type { PixelFrame } from '@/lib/screenRegions';
import type { CaptureName, CaptureNews } from './stage/stageMembers';

interface Load {
  params?: PresetParams;
  width?: number;
  height?: number;
}

/** What the preset worker is told. */
export type PresetRequest =
  | { type: 'load-preset'; presetId: string } & Load
  /** `onStage` is for a user's own preset that is not marked `canvas2d`: it also finds the preview's stage. */
  | { type: 'load-custom-preset'; code: string; onStage?: boolean } & Load
  | { type: 'unload-preset' }
  | { type: 'update-params'; params?: PresetParams }
  | { type: 'update-audio'; audio?: Omit<AudioInput, 'frequencyData'> & { frequencyData: Uint8Array | number[] } }
  | { type: 'update-screen'; screenFrame?: PixelFrame }
  | { type: 'update-capture'; service: CaptureName; news: CaptureNews; frame?: PixelFrame }
  /** The last changes of the stage are drawn. */
  | { type: 'update-stage' }
  | { type: 'start'; interval?: number }
  | { type: 'stop' };

/** A picture of the whole surface: four bytes for each pixel, not premultiplied, in rows from the top. */
export interface PresetFrame {
  data: Uint8ClampedArray<ArrayBuffer>;
  width: number;
  height: number;
}

/** What it answers and sends by itself. */
export type PresetReply =
  | { type: 'preset-loaded'; success: boolean; message?: string }
  | { type: 'preset-unloaded' }
  | { type: 'started' }
  | { type: 'stopped' }
  | { type: 'frame'; imageData: PresetFrame }
  /** For `playOnStage`; the preset waits until they are drawn. */
  | { type: 'stage'; changes: string }
  | { type: 'error'; message: string };
