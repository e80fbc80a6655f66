import { Later } from '@/lib/later';
import type { Generation } from './onboardProfile';
import type { KeyboardConnection } from './connection';
import { newestConnection } from './connections';

/** When something was meant, and for which opened keyboard: the moments of another one say nothing about it. */
export interface EditTarget {
  keyboard: KeyboardConnection;
  generation: Generation;
}

let fixedTarget: EditTarget | undefined;

/** When what is asked of the keyboard in use now was meant. */
export function editTarget(): EditTarget | undefined {
  const keyboard = newestConnection();
  return fixedTarget ?? (keyboard && { keyboard, generation: keyboard.onboard.generation });
}

/**
 * Does what the user meant some time ago: its edits fail when the keyboard has got another profile since, or was opened
 * anew. Only those that `act` begins before it waits for anything, since others may begin theirs meanwhile.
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

/** In the order in which they were chosen. */
const laterEdits = new Set<LaterEdit>();

/** Puts everything into the queue that still waits for another choice of the user. */
export function queueLaterEdits(): void {
  const changes = [...laterEdits];
  // Each of them is an edit, which comes here first.
  laterEdits.clear();
  for (const change of changes) change.flush();
}

/**
 * A change that is made when the user has stopped choosing, or earlier: before any other change, and before the
 * keyboard is left. One that took its place never gets it, nor does another profile.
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
