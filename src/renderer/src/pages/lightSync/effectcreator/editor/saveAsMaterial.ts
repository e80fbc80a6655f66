import { type Material, saveUserMaterial, saving } from '@/apis/service';
import type { StoredScene } from '@/components/stage';
import { type MaterialData, MaterialType } from '@/data/materials';
import { PresetType } from '@/data/presets';
import { contentOf, useMaterialStore } from '@/store/materials';
import { inLine } from '@shared/promises';
import { type Drawing, sent } from './Drawing';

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

/** The user's own last update is no news to the next one. */
const updates = inLine();

/** Saves a scene in the place of what a material was. False, and nothing is saved, when that was changed elsewhere. */
export function updateScene(drawing: Drawing, { objects, timeline }: StoredScene, id: string): Promise<boolean> {
  const { name } = drawing;
  const isSavedIn = drawing.saving();
  return saving(() => updates(async () => {
    const { findMaterial, updateMaterial } = useMaterialStore.getState();
    const changes = { objects: [...objects], timeline };
    const now = await findMaterial(id);
    const content = contentOf(changes);
    if (drawing.isOvertaken(now, name) && contentOf(now) !== content) return false;
    sent.set(id, content);
    await updateMaterial(id, changes);
    isSavedIn(id);
    return true;
  }));
}
