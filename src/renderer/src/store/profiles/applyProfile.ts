import { RefusedError, type Turn, UnreadError } from '@/store/edits';
import type { WritableArea } from '@shared/keyboard';
import { toByte } from '@shared/protocol';
import { areasOf } from './snapshot';
import type { ProfileData } from './types';

/** Keys point into the memory of advanced keys. */
const inseparable: readonly WritableArea[] = ['currentKeyRect', 'advancedKeyMatrix'];

/**
 * Writes every part that the profile holds. A part that the keyboard refuses does not keep the others back: what went
 * wrong with it is given back. Silence ends it at once, since the keyboard is gone.
 */
export async function applyProfileToDevice(keyboard: Turn, data: ProfileData): Promise<Error | undefined> {
  const refusals = new Map<WritableArea, Error>();
  for (const [area, part] of Object.entries(areasOf(data)) as [WritableArea, number[] | undefined][]) {
    if (!part?.length) continue;
    try {
      const { length } = await keyboard.refreshed(area);
      await keyboard.write(area, part.slice(0, length).map(toByte));
    } catch (error) {
      if (!(error instanceof RefusedError || error instanceof UnreadError)) throw error;
      refusals.set(area, error);
    }
  }
  if (inseparable.some((area) => refusals.has(area))) keyboard.undo(...inseparable);
  return refusals.values().next().value;
}
