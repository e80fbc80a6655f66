import { type Material, saveUserMaterial } from '@/apis/service';
import type { StoredScene } from '@/components/stage';
import { type MaterialData, MaterialType } from '@/data/materials';
import { PresetType } from '@/data/presets';
import { useMaterialStore } from '@/store/materials';
import type { Drawing } from './Drawing';

/** Saves a scene as a new material of a user. Without a user it is only put together. */
export async function saveScene(
  drawing: Drawing,
  { objects, timeline }: StoredScene,
  name: string,
  userId: string,
): Promise<MaterialData> {
  const now = Date.now();
  const isSavedIn = drawing.saving();
  const stored = userId
    ? await saveUserMaterial({
      name,
      userId,
      objects: JSON.stringify(objects),
      timeline: JSON.stringify({ timeline }),
      thumbnail: '',
      category: PresetType.ambient.value,
      type: MaterialType.materialData,
    }, userId)
    : null;
  const material: Material = {
    id: stored?.id ?? '',
    name,
    userId,
    category: PresetType.ambient.value,
    createTime: stored?.createTime ?? now,
    objects: [...objects],
    timeline,
    updateTime: stored?.updateTime ?? now,
  };
  if (stored) {
    useMaterialStore.getState().addMaterial(material);
    isSavedIn(material.id);
  }
  return material;
}

/** Saves a scene in the place of what a material was. */
export async function updateScene(drawing: Drawing, { objects, timeline }: StoredScene, id: string): Promise<void> {
  const isSavedIn = drawing.saving();
  const { findMaterial, updateMaterial } = useMaterialStore.getState();
  await findMaterial(id);
  await updateMaterial(id, { objects: [...objects], timeline });
  isSavedIn(id);
}
