import { Later } from '@/lib/later';
import type { Generation } from './onboardProfile';
import type { KeyboardConnection } from './connection';
import { newestConnection } from './connections';

/** When something was meant, and for which opened keyboard: each one counts its own generations. */
export interface EditTarget {
  keyboard: KeyboardConnection;
  generation: Generation;
}

let fixedTarget: EditTarget | undefined;

/** When the user meant what is now asked of the keyboard in use. */
export function editTarget(): EditTarget | undefined {
  const keyboard = newestConnection();
  return fixedTarget ?? (keyboard && { keyboard, generation: keyboard.onboard.generation });
}

/**
 * Does what the user meant some time ago: its edits fail when the keyboard has got another profile since, or was opened
 * anew. That holds only for edits that `act` begins before it first waits: from then on others may begin theirs.
 */
export function withTarget<T>(target: EditTarget | undefined, act: () => T): T {
  const around = fixedTarget;
  fixedTarget = target;
  try {
    return act();
  } finally {
    fixedTarget = around;
  }
}

/** Choices that are held back, in the order in which they were made. */
const laterEdits = new Set<LaterEdit>();

/** Queues at once what was held back in case the user chose again. */
export function queueLaterEdits(): void {
  const changes = [...laterEdits];
  // Each of them calls `edit`, which comes here first.
  laterEdits.clear();
  for (const change of changes) change.flush();
}

/**
 * A change that is made when the user has stopped choosing, or earlier: before any other change, and before the
 * keyboard is left. A keyboard that took its place never gets the change, nor does another profile.
 */
export class LaterEdit extends Later {
  override run<T>(act: () => Promise<T>): Promise<T | undefined> {
    const target = editTarget();
    const made = super.run(() => withTarget(target, act));
    laterEdits.add(this);
    return made;
  }

  protected override end(): void {
    laterEdits.delete(this);
    super.end();
  }
}
