/*
 * Keeps a user's materials in a store that is written to storage, in front of the service. The
 * module-wide `saved` holds the records themselves; the store's state is a picture of it, so
 * actions change `saved` first and then call show. Updates appear before the service answers,
 * while deletions, imports and copies wait for it. On a start, merge fills `saved` from the stored
 * entry before it builds the state.
 */
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import {
  deleteUserMaterial,
  emptyTimeline,
  findUserPresetById,
  type Material,
  parseApiObjects,
  parseApiTimeline,
  saveUserMaterial,
  updateUserPreset,
  type UserMaterialRecord,
} from '@/apis/service';
import { MaterialType } from '@/data/materials';
import { PresetType } from '@/data/presets';
import { isObject, parseJson } from '@/lib/json';
import { userPreferenceService } from '@/store/preview';
import { moment, SavedRecords } from '@/store/saved';
import { recordStorage } from '@/store/settings/recordStorage';
import type { MaterialStore } from './types';

export const MATERIALS_ENTRY = 'effect-creator-materials';

/** The service holds shapes and timeline as texts. */
const textsOf = ({ objects, timeline }: Pick<Material, 'objects' | 'timeline'>) => ({
  objects: JSON.stringify(objects),
  timeline: JSON.stringify(timeline),
});

/** Equal for equal drawings, whatever else their records say. */
export const contentOf = ({ objects, timeline }: { objects: unknown; timeline: unknown }) =>
  JSON.stringify([objects, timeline]);

/**
 * Checks only what drawing needs. Name, id and times may still be missing, so importMaterial
 * supplies its own.
 */
const isMaterial = (value: unknown): value is Material =>
  isObject(value) && Array.isArray(value.objects) && isObject(value.timeline) && isObject(value.timeline.keyframes);

const materialOf = (record: UserMaterialRecord) =>
  ({
    ...record,
    objects: parseApiObjects(record.objects),
    timeline: parseApiTimeline(record.timeline),
  }) as Material;

/** One more for its user. */
const saveNew = (material: Material, name: string) =>
  saveUserMaterial({
    name,
    userId: material.userId,
    ...textsOf(material),
    thumbnail: '',
    category: PresetType.ambient.value,
    type: MaterialType.materialData,
    backGround: material.backGround ?? '',
  }, material.userId);

const saved = new SavedRecords<Material>();
const shown = () => ({ materials: saved.list(), allMaterials: saved.list('all') });

/** A change of the shapes is always another list of them. */
const isSaved = (id: string) => saved.get(id)?.objects === saved.kept(id)?.objects;

interface Stored {
  materials: Material[];
  /** Ids of those that the service has otherwise. */
  unsaved: string[];
}

export const useMaterialStore = create<MaterialStore>()(
  persist<MaterialStore, [], [], Stored>(
    (set, get) => {
      const show = () => set(shown());
      /** Sends a material as it will be; the screen shows it at once. */
      const update = async (id: string, changes: Partial<Material>) => {
        // Whoever keeps the picture says nothing of it.
        const picture = changes.backGround === '' ? { backGround: '' } : {};
        // The whole material is sent, not just the changes: a rename also writes the shapes and
        // timeline known here.
        const answered = saved.save(id, changes, (material) =>
          updateUserPreset(id, {
            name: material.name || '',
            userId: material.userId,
            ...textsOf(material),
            type: MaterialType.materialData,
            ...picture,
          }));
        show();
        // A refusal throws here. The change stays on show, and changed shapes stay marked as
        // unsaved until a later save or fetch settles them.
        await answered;
        // Stored again, as saved.
        show();
      };
      return {
        ...shown(),
        addMaterial(material) {
          saved.add(material);
          show();
        },
        // The default suits lists that are current now. Whoever waited for the service should pass
        // the moment from before asking, or changes made meanwhile look older than the list.
        setMaterialsFromApi(records, asked = moment(), looks) {
          saved.setList(records.map(materialOf), asked, looks);
          show();
        },
        updateMaterial: (id, { objects, timeline }) => update(id, { objects, timeline }),
        attributeMaterial: (id, name, backGround) => update(id, { name, ...(backGround === '' && { backGround }) }),
        async deleteMaterial(ids) {
          try {
            // The service goes first: if it fails, the material stays in the lists.
            await deleteUserMaterial(ids);
          } catch (error) {
            console.error('删除用户素材失败', error);
            throw error;
          }
          saved.delete(ids);
          show();
          // Not awaited: the deletion is already done, and a failure here is only logged.
          userPreferenceService.forgetMaterials(ids).catch((error) =>
            console.warn('What was deleted may play again:', error)
          );
        },
        async findMaterial(id) {
          // Taken before the request, so that a change made while waiting counts as later than the
          // answer.
          const asked = moment();
          const record = await findUserPresetById(id);
          if (record) {
            saved.learn(materialOf(record), asked);
            saved.takeBack(id);
            show();
          }
          // Without a record from the service, the material as known here will do; only an id
          // unknown to both fails.
          const material = saved.get(id);
          if (!material) throw new Error(`Material ${id} is not known here`);
          return material;
        },
        getMaterial: saved.get,
        isDeleted: saved.isDeleted,
        isSaved,
        exportMaterial(id) {
          const material = get().getMaterial(id);
          return material ? JSON.stringify(material, null, 2) : null;
        },
        async importMaterial(text, userId) {
          const parsed = parseJson(text);
          if (!isMaterial(parsed)) return null;
          const name = `${parsed.name ?? ''} (导入)`;
          const { objects } = parsed;
          // Of a film without a length the service's readers would take no keyframes.
          const duration = Number(parsed.timeline.duration) || emptyTimeline().duration;
          const timeline = { ...parsed.timeline, duration };
          // The exported id is not sent; the copy lives under the one that the service returns.
          const stored = await saveNew({ ...parsed, timeline, userId }, name);
          const { id, createTime = Date.now(), updateTime = createTime } = stored;
          const material = { id, name, userId, category: PresetType.ambient.value, createTime, updateTime };
          get().addMaterial({ ...material, objects, timeline });
          return get().getMaterial(id) ?? null;
        },
        async duplicateMaterial(id) {
          const material = get().getMaterial(id);
          if (!material) return null;
          const name = `${material.name} (副本)`;
          const copy = material.userId ? await saveNew(material, name) : null;
          // A deep clone, so that edits to the copy can't reach the original. It is not added to
          // the store.
          return { ...structuredClone(material), id: copy?.id ?? '', name };
        },
        clear() {
          saved.clear();
          show();
        },
      };
    },
    {
      name: MATERIALS_ENTRY,
      storage: recordStorage(),
      // Stores all known materials, not only the list fetched last, so unsaved work outside that
      // list survives a start.
      partialize: ({ allMaterials: materials }) => ({
        materials,
        unsaved: materials.map(({ id }) => id).filter((id) => !isSaved(id)),
      }),
      // A damaged entry must not break each start.
      merge: (stored, current) => {
        const { materials, unsaved } = (stored ?? {}) as Partial<Stored>;
        if (Array.isArray(materials)) saved.setList(materials.filter(isMaterial), 0);
        // Identity of lists is lost in JSON, so isSaved needs the stored ids to tell unsaved
        // shapes after a start.
        if (Array.isArray(unsaved)) saved.doubt(unsaved);
        return { ...current, ...shown() };
      },
    },
  ),
);
