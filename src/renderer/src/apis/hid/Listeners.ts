/*
 * Keeps callbacks in a set and passes the same arguments to each of them; adding one twice keeps
 * it once, and the function handed back takes it out again.
 */
import type { Remove } from '@shared/bridge';

/** Calls every listener in the order of adding, also behind one that throws. */
export class Listeners<Args extends unknown[]> {
  private readonly listeners = new Set<(...args: Args) => void>();

  constructor(private readonly failureText: string) {}

  add(listener: (...args: Args) => void): Remove {
    this.listeners.add(listener);
    return () => this.remove(listener);
  }

  remove(listener: (...args: Args) => void) {
    this.listeners.delete(listener);
  }

  notify(...args: Args) {
    // The copy fixes who is called: a listener added or removed during the round changes only the
    // next round.
    for (const listener of [...this.listeners]) {
      try {
        listener(...args);
      } catch (error) {
        console.error(this.failureText, error);
      }
    }
  }

  clear() {
    this.listeners.clear();
  }
}
