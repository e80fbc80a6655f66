import type { Turn } from '@/store/edits';
import { toByte } from '@shared/protocol';
import { profileAreas } from './snapshot';
import type { ProfileData } from './types';

/**
 * Writes every part that the profile holds. A part that the keyboard refuses does not keep the others back; what went
 * wrong is told at the end. Silence ends it at once, since the keyboard is gone.
 */
export async function applyProfileToDevice(keyboard: Turn, data: ProfileData): Promise<void> {
  const refusals: unknown[] = [];
  for (const [area, part] of profileAreas) {
    const held = part(data);
    if (!held?.length) continue;
    try {
      const size = (await keyboard.refreshed(area)).length;
      await keyboard.write(area, held.slice(0, size).map(toByte));
    } catch (error) {
      if (!isRefusal(error)) throw error;
      refusals.push(error);
    }
  }
  if (refusals.length) throw refusals[0];
}

const isRefusal = (error: unknown) => error instanceof Error && /^(Refused|Unread)Error$/.test(error.name);
