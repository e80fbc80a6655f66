import type { NetworkMaterialRecord } from '@/apis/service';
import { families, familyOfCategory } from '@/components/materials';
import { isStoredPresetRecord } from '@/data/materials';
import { PresetType } from '@/data/presets';

function familyOf(record: NetworkMaterialRecord) {
  if (isStoredPresetRecord(record)) return familyOfCategory(record.category);
  return record.category === PresetType.spectrum.value ? families.spectrum : families.ambient;
}

export const recordDisplayColor = (record: NetworkMaterialRecord) => familyOf(record).color;
export const recordTypeLabel = (record: NetworkMaterialRecord) => familyOf(record).label;
