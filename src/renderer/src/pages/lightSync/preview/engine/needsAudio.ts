import type { Material } from '@/apis/service';
import { PresetType } from '@/data/presets';
import type { PreviewState } from './state';

/** Its shapes may be damaged. */
export const isMusicMaterial = ({ category, objects }: Material) =>
  category === PresetType.spectrum.value || objects.some((shape) => shape?.audioResponse?.enabled);

/** Whether what plays has a use for the computer's sound. */
export const needsAudio = (
  { currentMaterial, currentPreset }: Pick<PreviewState, 'currentMaterial' | 'currentPreset'>,
) =>
  Boolean(currentPreset?.requires?.audio) || currentPreset?.category === PresetType.screen.value
  || (currentMaterial !== null && isMusicMaterial(currentMaterial));
