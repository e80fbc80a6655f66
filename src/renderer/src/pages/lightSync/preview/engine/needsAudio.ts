import type { Material } from '@/apis/service';
import { PresetType } from '@/data/presets';
import type { PlayablePreset, PreviewState } from './state';

/** Its shapes may be damaged. */
export const isMusicMaterial = ({ category, objects }: Material) =>
  category === PresetType.spectrum.value || objects.some((shape) => shape?.audioResponse?.enabled);

/** Code that does not say what it requires may use the sound all the same. */
export const isMusicPreset = ({ requires, _sourceCode = '' }: PlayablePreset) =>
  requires?.audio ?? /\baudio\b/.test(_sourceCode);

/** Whether what plays has a use for the computer's sound. */
export const needsAudio = (
  { currentMaterial, currentPreset }: Pick<PreviewState, 'currentMaterial' | 'currentPreset'>,
) =>
  (currentPreset !== null && (isMusicPreset(currentPreset) || currentPreset.category === PresetType.screen.value))
  || (currentMaterial !== null && isMusicMaterial(currentMaterial));
