import type { NetworkMaterialRecord } from '@/apis/service';
import { families } from '@/components/materials';
import { isStoredPresetRecord } from '@/data/materials';
import { PresetType } from '@/data/presets';

const { spectrum, screen, rhythm, waveform } = PresetType;

/** Unlike the library, this page shows all that music drives as one kind. */
function familyOf(record: NetworkMaterialRecord) {
  const isPreset = isStoredPresetRecord(record);
  const music: unknown[] = isPreset ? [spectrum.value, rhythm.value, waveform.value] : [spectrum.value];
  if (music.includes(record.category)) return families.spectrum;
  return isPreset && record.category === screen.value ? families.screen : families.ambient;
}

export const recordDisplayColor = (record: NetworkMaterialRecord) => familyOf(record).color;
export const recordTypeLabel = (record: NetworkMaterialRecord) => familyOf(record).label;
