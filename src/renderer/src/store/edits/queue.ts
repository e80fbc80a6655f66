import type { Area, WritableArea } from '@/apis/areas';
import { type Deferred, deferred } from '@/lib/deferred';
import { withHighPriorityBatch } from '@/store/deviceBatch';
import type { KeyboardConnection } from './connection';
import { Turn } from './turn';

export type Job<T> = (keyboard: Turn) => Promise<T>;
export type Accepted = Partial<Record<WritableArea, number[]>>;
/** Told what the keyboard holds now in the areas that a turn changed. */
export type Keep = (keyboard: KeyboardConnection, accepted: Accepted) => Promise<void>;

interface Entry {
  needs: readonly Area[];
  job: Job<unknown>;
  replaces?: string;
  result: Deferred<unknown>;
}

const ATTEMPTS = 3;

/** The changes of one opened keyboard, one after another. */
export class EditQueue {
  private readonly waiting: Entry[] = [];
  private running?: Promise<void>;
  private work?: Promise<void>;
  private closed = false;

  constructor(private readonly keyboard: KeyboardConnection, private readonly keep: Keep) {}

  add<T>(needs: readonly Area[], job: Job<T>, replaces?: string): Promise<T> {
    if (this.closed) return Promise.reject(new Error('Device closed'));
    let entry = this.waiting.at(-1);
    if (entry && replaces !== undefined && entry.replaces === replaces) Object.assign(entry, { needs, job });
    else this.waiting.push((entry = { needs, job, replaces, result: deferred() }));
    this.work ??= this.run();
    return entry.result.promise as Promise<T>;
  }

  /** Rejects what waits and what comes; settles when the running turn has ended. */
  async close(): Promise<void> {
    this.closed = true;
    for (const { result } of this.waiting.splice(0)) result.reject(new Error('Device closed'));
    await this.running;
  }

  open() {
    this.closed = false;
  }

  private async run() {
    await Promise.resolve();
    for (let entry; (entry = this.waiting.shift());) await (this.running = this.take(entry));
    this.work = undefined;
  }

  private async take({ needs, job, result }: Entry) {
    const turn = new Turn(this.keyboard);
    const work = async () => {
      for (const area of needs) await this.keyboard.refreshed(area);
      return job(turn);
    };
    try {
      result.resolve(await withHighPriorityBatch(this.keyboard.id, async () => {
        try {
          return await work();
        } catch (error) {
          result.reject(error);
          throw error;
        } finally {
          await this.keepChanges(turn.end());
        }
      }));
    } catch (error) {
      result.reject(error);
    }
  }

  private async keepChanges(changed: ReadonlySet<WritableArea>) {
    if (!this.keyboard.isOpen()) return;
    const accepted: Accepted = {};
    for (const area of new Set([...changed, ...this.keyboard.rejected()])) {
      const held = await this.insist(area);
      if (held) accepted[area] = held;
    }
    if (Object.keys(accepted).length) await this.keep(this.keyboard, accepted);
  }

  /** What the keyboard holds there, once a failed change has been taken back. */
  private async insist(area: WritableArea): Promise<number[] | undefined> {
    for (let attempt = 1; attempt <= ATTEMPTS && this.keyboard.isOpen(); attempt++) {
      try {
        return await this.keyboard.refreshed(area);
      } catch (error) {
        console.warn(`[Edits] ${area} 读取失败 (${attempt}/${ATTEMPTS}):`, error);
      }
    }
    return undefined;
  }
}
