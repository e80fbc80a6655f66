import { appToast } from '@/locales/appToast';
import {
  createCustomKey,
  type CustomKeyInput,
  type CustomKeyItem,
  deleteCustomKey,
  slotToTriplet,
  updateCustomKey,
} from '@/store/customKeys';
import { useKeyboardStore } from '@/store/device';
import { tell } from '@/store/edits';
import { LAYERS, layerTables, releaseKeys } from '@/store/keymap';
import { tripletAt, tripletStarts } from '@shared/keyboard';

/** Those of the keyboard in use. Some may come from another computer, whose custom keys are not in this list. */
function slotsOnKeys(): number[] {
  const keyboard = useKeyboardStore.getState();
  return LAYERS.map((layer) => keyboard[layerTables[layer].current])
    .flatMap((table) => tripletStarts(table).map((start) => tripletAt(table, start)))
    .filter((triplet) => String(triplet) === String(slotToTriplet(triplet[1])))
    .map(([, slot]) => slot);
}

/** Stores a new custom key, or what became of the edited one. False when that failed, for another try. */
export function saveCustomKey(productId: number, input: CustomKeyInput, edited?: CustomKeyItem): Promise<boolean> {
  const store = async () => {
    if (!productId) return appToast.error('toast.noConnectedDevice');
    if (edited) {
      const { coverMode = null } = input;
      // The page knows only a passing address of the stored picture: what is missing stays.
      const coverImage = input.coverImage === edited.coverImage ? undefined : input.coverImage ?? null;
      await updateCustomKey(productId, edited.slot, { ...input, coverImage, coverMode });
      appToast.success('toast.saved');
    } else if (!await createCustomKey(productId, input, slotsOnKeys())) appToast.error('toast.keyCountLimitReached');
  };
  return tell(store(), { log: '[customKey] 保存失败:', failure: 'toast.saveFailed' });
}

/** As long as a key still has it, it keeps its slot: the next one there would open something else from that key. */
export async function removeCustomKey(productId: number, { slot }: CustomKeyItem): Promise<void> {
  const triplet = String(slotToTriplet(slot));
  const free = releaseKeys((held) => String(held) === triplet);
  await tell(free.then(() => deleteCustomKey(productId, slot)), {
    log: '[customKey] 删除失败:',
    failure: 'toast.deleteFailedRetry',
    success: { text: 'toast.deleted' },
  });
}
