import { NotTakenError, type Turn, UnreadableError } from '@/store/edits';
import type { ProfileArea } from '@shared/keyboard';
import { given, inseparable, partsOf } from './snapshot';
import type { ProfileData } from './types';

/** A damaged part is not the keyboard's to judge. */
function bytesOf(bytes: number[]): number[] {
  if (bytes.some((byte) => !Number.isInteger(byte) || byte < 0 || byte > 255)) {
    throw new UnreadableError('The profile holds values that are no bytes');
  }
  return bytes;
}

/**
 * Writes every part that the profile holds. A part that the keyboard refuses does not keep the others back: what went
 * wrong with it is given back. Silence ends it at once, since the keyboard is gone.
 */
export async function applyProfileToDevice(keyboard: Turn, data: ProfileData) {
  const refusals = new Map<ProfileArea, Error>();
  for (const [area, part] of partsOf(data)) {
    try {
      const held = await keyboard.latest(area);
      await keyboard.write(area, given(area, bytesOf(part.slice(0, held.length)), held));
    } catch (error) {
      if (!(error instanceof NotTakenError || error instanceof UnreadableError)) throw error;
      refusals.set(area, error);
    }
  }
  const half = inseparable.find((area) => refusals.has(area));
  if (half) {
    keyboard.undo(...inseparable);
    for (const area of inseparable) refusals.set(area, refusals.get(half)!);
  }
  return refusals;
}
