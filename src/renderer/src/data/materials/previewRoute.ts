import type { PresetParams } from '../presets';

export const PREVIEW_PATH = '/light-sync/preview';

/** What the way to the preview carries with it: what to play. */
export interface PreviewRouteState {
  materialId?: string;
  presetId?: string;
  /** Which of the two ids counts. */
  source?: 'material' | 'preset';
  /** Whose list it was taken from. */
  scope?: 'user' | 'network';
  /** For a preset, in place of the values that it had last. */
  savedParams?: PresetParams;
  /** The user wants nothing to play. */
  stopped?: true;
}
