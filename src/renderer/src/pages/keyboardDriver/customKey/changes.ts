import type { TextKey } from '@/locales';
import { appToast } from '@/locales/appToast';
import {
  createCustomKey, type CustomKeyInput, type CustomKeyItem, deleteCustomKey, slotToTriplet, updateCustomKey,
} from '@/store/customKeys';
import { releaseKeys } from '@/store/keymap';

/** An error says itself what went wrong, if it can. */
export function tellFailure(error: unknown, otherwise: TextKey) {
  if (error instanceof Error && error.message) appToast.raw('error', error.message);
  else appToast.error(otherwise);
}

/** Stores a new custom key, or what became of the edited one. Rejects when that failed, for another try. */
export async function saveCustomKey(productId: number, input: CustomKeyInput, edited?: CustomKeyItem): Promise<void> {
  if (!productId) return appToast.error('toast.noConnectedDevice');
  try {
    if (edited) {
      const { coverImage = null, coverMode = null } = input;
      await updateCustomKey(productId, edited.slot, { ...input, coverImage, coverMode });
      appToast.success('toast.saved');
    } else if (!await createCustomKey(productId, input)) appToast.error('toast.keyCountLimitReached');
  } catch (error) {
    tellFailure(error, 'toast.saveFailed');
    throw error;
  }
}

/** Gives the keys of this slot their factory functions back. False when a layer that has one can't be written. */
async function restoreCustomKeySlotBindingsToDefault(slot: number): Promise<boolean> {
  const triplet = String(slotToTriplet(slot));
  try {
    await releaseKeys((held) => String(held) === triplet);
    return true;
  } catch (error) {
    console.error('[customKey] 恢复默认映射失败:', error);
    return false;
  }
}

/** As long as a key still has it, it keeps its slot: the next one there would open something else from that key. */
export async function removeCustomKey(productId: number, { slot }: CustomKeyItem): Promise<void> {
  if (!await restoreCustomKeySlotBindingsToDefault(slot)) return appToast.error('toast.deleteFailedRetry');
  try {
    await deleteCustomKey(productId, slot);
    appToast.success('toast.deleted');
  } catch (error) {
    tellFailure(error, 'toast.deleteFailedRetry');
  }
}
