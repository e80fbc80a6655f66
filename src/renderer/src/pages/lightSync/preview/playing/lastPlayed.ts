/*
 * Looks up what was stored as played last and returns it as an item of the user's own, or
 * undefined if it is gone or may not start by itself.
 */
import type { PresetParams } from '@/data/presets';
import { useMaterialStore } from '@/store/materials';
import { useUserImperativePresetsStore } from '@/store/presets';
import { userPreferenceService } from '@/store/preview';
import { useUserStore } from '@/store/user';
import type { Playable } from '../drawer/items';
import { hasEndedPage, hasSurvived } from '../engine';

/** What played last, if it can be played again. A preset comes with the values that it had. */
export async function lastPlayed(): Promise<{ item: Playable; params?: PresetParams } | undefined> {
  const last = await userPreferenceService.getLastMaterial();
  if (!last) return undefined;
  if (last.materialType === 'declarative') {
    const { materialData: kept } = last;
    const data = kept && (useMaterialStore.getState().getMaterial(kept.id) ?? kept);
    const isOwn = (data?.userId ?? '') === useUserStore.getState().userInfo.id;
    return isOwn && hasSurvived(data.id) && Array.isArray(data?.objects)
      ? { item: { id: data.id, type: 'material', scope: 'user', data } }
      : undefined;
  }
  // Presets pass a looser test than materials. With the mark 'survived a', material b is refused
  // because nothing vouches for it, while preset b is let through: only a bare 'b' would hold it
  // back.
  if (hasEndedPage(last.presetId)) return undefined;
  const data = useUserImperativePresetsStore.getState().getUserPreset(last.presetId);
  return data && { item: { id: data.id, type: 'preset', scope: 'user', data }, params: last.params };
}
