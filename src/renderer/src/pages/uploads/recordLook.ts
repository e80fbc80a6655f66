import type { NetworkMaterialRecord } from '@/apis/service';
import { families } from '@/components/materials';
import { isStoredPresetRecord } from '@/data/materials';
import { PresetType } from '@/data/presets';

const { spectrum, screen, rhythm, waveform } = PresetType;
const musical: readonly (number | undefined)[] = [spectrum.value, rhythm.value, waveform.value];

/** Submissions are sorted by what they need, not as the cards of the library are. */
function familyOf(record: NetworkMaterialRecord) {
  const { category } = record;
  if (!isStoredPresetRecord(record)) return category === spectrum.value ? families.spectrum : families.ambient;
  if (category === screen.value) return families.screen;
  return musical.includes(category) ? families.spectrum : families.ambient;
}

export const recordDisplayColor = (record: NetworkMaterialRecord) => familyOf(record).color;
export const recordTypeLabel = (record: NetworkMaterialRecord) => familyOf(record).label;
