/** Tells whether a click is the second of two quick clicks on one key. */
export class ClickPair<Key> {
  private armed: { key: Key; timer: ReturnType<typeof setTimeout> } | null = null;
  private last?: Key;

  constructor(readonly windowMs: number, readonly onArm: (key: Key | null) => void) {}

  /**
   * `clicks` is the platform's own count, 2 for the second click of a double click. The first may have closed something
   * that lay over the key.
   */
  click(key: Key, clicks: number): boolean {
    const second = this.armed?.key === key || (clicks >= 2 && this.last === key);
    this.last = key;
    this.disarm();
    if (second) return true;
    this.armed = { key, timer: setTimeout(() => this.disarm(), this.windowMs) };
    this.onArm(key);
    return false;
  }

  disarm(): void {
    if (!this.armed) return;
    clearTimeout(this.armed.timer);
    this.armed = null;
    this.onArm(null);
  }
}
