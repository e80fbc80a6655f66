import { create } from 'zustand';
import { combine } from 'zustand/middleware';
import { edit, type Turn, UnreadableError } from '@/store/edits';
import { type KeyTravel, recordCount, withTravel } from '@shared/keyboard';
import { readArea } from './reading';

const AREA = 'keyTravelArea';

/** One travel record for each key of a magnetic keyboard. */
export const useKeyTravelStore = create(combine({
  keyTravelArea: [] as number[],
}, () => ({
  getKeyTravelArea: () => readArea('keyTravelArea'),
})));

/** For jobs that change more than travel, or all keys. They need 'keyTravelArea'. */
export async function writeTravelArea(
  kb: Turn,
  change: (area: number[]) => readonly number[],
  slots: readonly number[] = Array.from({ length: kb.info.keyTraveSize / kb.info.keyTravelStep }, (_, slot) => slot),
) {
  await kb.write(AREA, change(kb.bytes(AREA)));
  kb.choose(AREA, slots.map((slot) => slot * kb.info.keyTravelStep));
  await kb.read(AREA);
}

/**
 * Changes values of the keys in these slots, in place of a waiting change of the same ones. `isCoupled` sets rapid
 * trigger's press and release to one value. Rejects when the keyboard does not take them.
 */
export function changeTravel(
  slots: readonly number[],
  values: Partial<KeyTravel>,
  { isCoupled = false } = {},
): Promise<void> {
  return edit(
    [AREA],
    (kb) =>
      writeTravelArea(kb, (area) => {
        const { keyTravelStep, keyTraveSize, setPrMax } = kb.info;
        const [held, all] = [recordCount(area, keyTravelStep), keyTraveSize / keyTravelStep];
        if (slots.some((slot) => slot >= held && slot < all)) throw new UnreadableError("A key's travel is unreadable");
        return withTravel(area, slots, keyTravelStep, values, { isCoupled, setPrMax });
      }, slots),
    `travel:${Object.keys(values).toSorted()}:${isCoupled}:${slots}`,
  );
}
