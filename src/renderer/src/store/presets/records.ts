/*
 * Turns records from the service or the page's storage into presets by evaluating their code.
 * evaluated() does this for fresh records and pairs each preset, which the views show, with the
 * plain record to keep; user and network records differ only in the function that builds the pair.
 * presetsOf() rebuilds presets alone from records that were kept. Code that gives no preset drops
 * out in both ways.
 */
import type { NetworkMaterialRecord, UserMaterialRecord } from '@/apis/service';
import { MaterialType } from '@/data/materials';
import { evalPresetCodes } from './evaluate';
import type { CodePreset, NetworkPreset, StoredNetworkRecord, StoredPresetRecord, UserPreset } from './types';

export const NO_ICON = '📦';

interface Source {
  id: string;
  type?: unknown;
  createTime?: unknown;
  backGround?: string;
}

/** What every preset takes over from the record that holds its code. */
function annotated(preset: CodePreset, { id, type, createTime, backGround }: Source): CodePreset {
  // The record's id wins over the one in the code, which serves only when the record's is empty.
  return { ...preset, id: id || preset.id, type: type as MaterialType, createTime: createTime as number, backGround };
}

/**
 * Name and type come from the record if it has them, and an empty name counts as one. Icon and
 * description come from the code alone.
 */
const common = (preset: CodePreset, record: UserMaterialRecord | NetworkMaterialRecord) => ({
  id: record.id,
  code: record.code!,
  name: record.name ?? preset.name,
  icon: preset.icon || NO_ICON,
  description: preset.description || '',
  userId: record.userId || '',
  type: record.type ?? MaterialType.hybridMusicPreset,
  createTime: record.createTime,
  updateTime: record.updateTime,
  backGround: record.backGround || '',
});

interface Entry<Preset, Stored> {
  preset: Preset;
  stored: Stored;
}

/** Leaves out what gives no preset. Of records with the same id the last one stays, in its place. */
async function evaluated<R extends Source & { code?: string }, Preset, Stored>(
  records: readonly R[],
  make: (preset: CodePreset, record: R) => Entry<Preset, Stored>,
): Promise<Map<string, Entry<Preset, Stored>>> {
  const entries = new Map<string, Entry<Preset, Stored>>();
  // Results come in the order of the records, so the index links the two.
  const results = await evalPresetCodes(records.map(({ code }) => code));
  results.forEach(({ preset, error }, at) => {
    const record = records[at];
    if (!preset) return console.warn(`Material ${record.id} is no preset:`, error);
    // A Map keeps the old place when a key is set again. Deleting first moves it: ids 1, 2, 1 end
    // as 2, 1.
    entries.delete(record.id);
    entries.set(record.id, make(annotated(preset, record), record));
  });
  return entries;
}

/**
 * The submitted mark goes only into the stored part, so ask the record for it, not the preset.
 */
const ownEntry = (preset: CodePreset, record: UserMaterialRecord): Entry<UserPreset, StoredPresetRecord> => ({
  preset: { ...preset, isFromNet: record.isFromNet, updateTime: record.updateTime },
  stored: {
    ...common(preset, record),
    category: record.category || 0,
    isUpload: record.isUpload,
    isFromNet: record.isFromNet,
  },
});

export const userEntries = (records: readonly UserMaterialRecord[]) => evaluated(records, ownEntry);

/** For a record whose code has been read just now. */
export const entryOf = (preset: CodePreset, record: UserMaterialRecord) => ownEntry(annotated(preset, record), record);

/**
 * The category is taken from the evaluated code here, while a user's own entry takes it from the
 * record.
 */
export const networkEntries = (records: readonly NetworkMaterialRecord[]) =>
  evaluated(records, (preset, record): Entry<NetworkPreset, StoredNetworkRecord> => ({
    preset: {
      ...preset,
      creator: record.creator || '',
      isOfficial: record.isOfficial || false,
      officialScore: record.officialScore,
      downloadCount: record.downloadCount,
    },
    stored: { ...common(preset, record), category: preset.category, officialScore: record.officialScore },
  }));

/** Presets of records that are already here; each must hold its code. */
export async function presetsOf<Stored extends Source & { code: string }, Preset extends CodePreset>(
  records: readonly Stored[],
  more: (record: Stored) => Partial<Preset>,
): Promise<Preset[]> {
  const results = await evalPresetCodes(records.map(({ code }) => code));
  // Unlike evaluated(), this keeps records with equal ids. What `more` gives is spread last and
  // wins.
  return results.flatMap(({ preset }, at) =>
    preset ? [{ ...annotated(preset, records[at]), ...more(records[at]) } as Preset] : []
  );
}
