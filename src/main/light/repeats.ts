const QUIET_FOR = 10_000;

/**
 * A keyboard that is gone fails hundreds of times a second. Each keyboard's first failure is told at once, those that
 * follow as a number.
 */
export class Repeats {
  private readonly told = new Map<string, { until: number; more: number }>();

  constructor(private readonly quietFor = QUIET_FOR) {}

  tell(who: string, text: string, error?: unknown): void {
    const last = this.told.get(who);
    if (last && performance.now() < last.until) {
      last.more++;
      return;
    }
    const more = last?.more ? ` (${last.more} more before)` : '';
    console.error(`${text}${more}`, ...(error === undefined ? [] : [error]));
    this.told.set(who, { until: performance.now() + this.quietFor, more: 0 });
  }

  forget(who?: string): void {
    if (who === undefined) this.told.clear();
    else this.told.delete(who);
  }
}
