import { liveQuery } from 'dexie';
import type { Material } from '@/apis/service';
import type { PresetParams } from '@/data/presets';
import { db } from '@/store/database';
import type { LastMaterialRow } from './types';

const ID = 'last_material';

/** What the preview remembers of its user. Every call fails with the storage's error. */
export const userPreferenceService = {
  getLastMaterial: async (): Promise<LastMaterialRow | null> => (await db.userPreferences.get(ID)) ?? null,

  async saveLastMaterial(material: Material): Promise<void> {
    const about = { id: ID, materialType: 'declarative', updatedAt: Date.now() } as const;
    await db.userPreferences.put({ ...about, materialId: material.id, materialData: material });
  },

  async saveLastPreset(presetId: string, params: PresetParams = {}): Promise<void> {
    const about = { id: ID, materialType: 'imperative', updatedAt: Date.now() } as const;
    await db.userPreferences.put({ ...about, materialId: presetId, presetId, params });
  },

  clearLastMaterial: () => db.userPreferences.delete(ID),

  /** What was deleted does not come back from its copy. */
  async forgetMaterials(ids: readonly string[]): Promise<void> {
    await db.userPreferences.filter(({ materialId }) => ids.includes(materialId)).delete();
  },

  async savePresetParams(presetId: string, params: PresetParams): Promise<void> {
    await db.presetParams.put({ presetId, params, updatedAt: Date.now() });
  },

  /** A copy is tuned as its original. */
  async copyPresetParams(from: string, to: string): Promise<void> {
    const tuned = await db.presetParams.get(from);
    if (tuned) await db.presetParams.put({ ...tuned, presetId: to, updatedAt: Date.now() });
  },

  getAllPresetParams: async (): Promise<Map<string, PresetParams>> =>
    new Map((await db.presetParams.toArray()).map(({ presetId, params }) => [presetId, params])),

  /** Tells them now and after each change, until the function that it returns is called. */
  followPresetParams(next: (params: Map<string, PresetParams>) => void, fail: (error: unknown) => void): () => void {
    const reading = liveQuery(userPreferenceService.getAllPresetParams).subscribe(next, fail);
    return () => reading.unsubscribe();
  },
};
