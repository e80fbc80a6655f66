import type { Area } from '@/apis/areas';
import { Refusal, type Turn } from '@/store/edits';
import {
  type AdvancedKeyMaps, applyAdvancedMapsToKeyRect, mergeKeyMapsToFlat, parseKeyRectToAdvancedDeviceState,
} from './advancedKeys';

/** What an edit needs that changes advanced keys. */
export const ADVANCED_KEY_AREAS: readonly Area[] = ['advancedKeyMatrix', 'currentKeyRect', 'defaultKeyRect'];

export const readAdvancedKeys = (kb: Turn) =>
  parseKeyRectToAdvancedDeviceState(kb.bytes('currentKeyRect'), kb.bytes('advancedKeyMatrix'));

/** Writes the records anew, and the keys of the Windows layer that point at them. */
export async function writeAdvancedKeys(kb: Turn, maps: AdvancedKeyMaps): Promise<void> {
  const records = mergeKeyMapsToFlat(maps);
  const area = kb.bytes('advancedKeyMatrix').fill(0);
  if (records.length > area.length) throw new Refusal('toast.advancedKeySizeExceeded');
  const table = applyAdvancedMapsToKeyRect({
    defaultKeyRect: kb.bytes('defaultKeyRect'), currentKeyRect: kb.bytes('currentKeyRect'), maps,
  });
  await kb.writeTogether(
    ['advancedKeyMatrix', area.toSpliced(0, records.length, ...records)], ['currentKeyRect', table],
  );
  await kb.read('currentKeyRect');
}
