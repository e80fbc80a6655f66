/*
 * Splits the chosen ids between the preset store and the material store, and has each delete its
 * share. Either way the selection is emptied. A success then refetches the own list before its
 * toast; a failure is told only if `isTold` does not hold for the error.
 */
import { appToast } from '@/locales/appToast';
import { useMaterialStore } from '@/store/materials';
import { useUserImperativePresetsStore } from '@/store/presets';
import { isTold, reasonOf } from './acts';
import { refetch } from './fetching';
import { endBatchMode, type Library, ownItems, selectable } from './library';

/** Deletes both kinds, each with one call. When the second call fails, the list shows at once what the first one did. */
export async function deleteItems(library: Library, ids: readonly string[]): Promise<void> {
  const isOwnPreset = new Set(useUserImperativePresetsStore.getState().userPresets.map(({ id }) => id));
  const presetIds = ids.filter((id) => isOwnPreset.has(id));
  const materialIds = ids.filter((id) => !isOwnPreset.has(id));
  let isChanged = false;
  try {
    if (materialIds.length) {
      await useMaterialStore.getState().deleteMaterial(materialIds);
      isChanged = true;
    }
    if (presetIds.length) await useUserImperativePresetsStore.getState().removeUserPreset(presetIds);
    library.setState({ selection: new Set() });
    // Ids just deleted count as gone even where a store still holds them. With a, b and c in the
    // list and a and b deleted, c remains and batch mode goes on.
    if (selectable(ownItems()).every(({ id }) => ids.includes(id))) endBatchMode(library);
    await refetch(library);
    appToast.success('toast.deleteMaterialSuccess');
  } catch (error) {
    library.setState({ selection: new Set() });
    if (isTold(error)) return;
    appToast.error('toast.deleteFailedRetry', undefined, { description: reasonOf(error) });
    if (isChanged) await refetch(library);
  }
}
