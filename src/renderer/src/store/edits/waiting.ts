import { Later } from '@/lib/later';
import type { Generation } from './onboardProfile';
import type { KeyboardConnection } from './connection';
import { lastConnection } from './connections';

/** When something was meant, and for which opened keyboard: the moments of another one say nothing about it. */
export interface Moment {
  keyboard: KeyboardConnection;
  generation: Generation;
}

let meantAt: Moment | undefined;

/** When what is asked of the keyboard in use now was meant. */
export function thisMoment(): Moment | undefined {
  const keyboard = lastConnection();
  return meantAt ?? (keyboard && { keyboard, generation: keyboard.onboard.generation });
}

/**
 * Does what the user meant some time ago: its edits fail when the keyboard has got another profile since, or was opened
 * anew. Only those that `act` begins before it waits for anything, since others may begin theirs meanwhile.
 */
export function asMeantAt<T>(moment: Moment | undefined, act: () => T): T {
  const around = meantAt;
  meantAt = moment;
  try {
    return act();
  } finally {
    meantAt = around;
  }
}

/** In the order in which they were chosen. */
const waiting = new Set<LaterEdit>();

/** Puts everything into the queue that still waits for another choice of the user. */
export function sendWaiting(): void {
  const changes = [...waiting];
  // Each of them is an edit, which comes here first.
  waiting.clear();
  for (const change of changes) change.flush();
}

/**
 * A change that is made when the user has stopped to choose, or earlier: before any other change, and before the
 * keyboard is left. One that took its place never gets it, nor does another profile.
 */
export class LaterEdit extends Later {
  override run<T>(act: () => Promise<T>): Promise<T | undefined> {
    const moment = thisMoment();
    const made = super.run(() => asMeantAt(moment, act));
    waiting.add(this);
    return made;
  }

  protected override end(): void {
    waiting.delete(this);
    super.end();
  }
}
