import { getDongleAndKeyboardStatus } from '@/apis/areas';
import { unlessStalled } from '@/lib/outside';
import { withHighPriorityBatch } from '@/store/activeDevice';
import type { Area } from '@shared/keyboard';
import { type Deferred, deferred, pause } from '@shared/promises';
import type { Generation } from './onboardProfile';
import type { Accepted } from './change';
import type { KeyboardConnection } from './connection';
import { Refusal } from './tell';
import { Turn } from './turn';

export type Job<T> = (turn: Turn) => Promise<T>;
/** Is told what each turn changed. */
export type Listener = (keyboard: KeyboardConnection, accepted: Accepted) => Promise<void>;

interface Entry {
  needs: readonly Area[];
  job: Job<unknown>;
  replaces?: string;
  /** When the user asked for the job. */
  asked: Generation;
  result: Deferred<unknown>;
}

const STALLED = 'This change waits for nothing that could still come. Does its job await another edit?';

/** How often a receiver is asked, in ms, whether its keyboard is back. That does not wake the radio. */
const LOOK_EVERY = 2000;

let changesUnderWay = 0;

/** Whether any keyboard is being changed, or has a change taken back. */
export const isWriting = () => changesUnderWay > 0;

function underWay(work: Promise<void>): Promise<void> {
  changesUnderWay += 1;
  return work.finally(() => void (changesUnderWay -= 1));
}

/** So long, in ms, may changes that wait for their turn keep the user from another keyboard. */
export const closeLimit = { ms: 2000 };

/** The changes of one opened keyboard, one after another. */
export class EditQueue {
  private readonly waiting: Entry[] = [];
  private work?: Promise<void>;
  private closings = 0;
  private look?: ReturnType<typeof setTimeout>;

  constructor(private readonly keyboard: KeyboardConnection, private readonly listener: Listener) {}

  add<T>(needs: readonly Area[], job: Job<T>, replaces?: string, asked = this.keyboard.onboard.generation): Promise<T> {
    if (this.closings) return Promise.reject(new Error('Device closed'));
    let entry = this.waiting.at(-1);
    if (entry && replaces !== undefined && entry.replaces === replaces)
      [entry.needs, entry.job, entry.asked] = [needs, job, asked];
    else this.waiting.push(entry = { needs, job, replaces, asked, result: deferred() });
    this.work ??= underWay(this.run());
    return entry.result.promise as Promise<T>;
  }

  /** Refuses new changes until `disconnect` is done. Waiting ones are made before it, unless that takes too long. */
  async close(disconnect: () => Promise<void>): Promise<void> {
    this.closings += 1;
    try {
      await Promise.race([this.work, pause(closeLimit.ms)]);
      for (const { result } of this.waiting.splice(0)) result.reject(new Error('Device closed'));
      // The running turn is not cut off, and always ends.
      await this.work;
      await disconnect();
    } finally {
      this.closings -= 1;
    }
  }

  private async run() {
    // Of several that are asked for at once and replace each other, only the last is made.
    await Promise.resolve();
    for (let entry; (entry = this.waiting.shift());) await this.runEntry(entry);
    this.work = undefined;
  }

  /** Whether it sleeps, or is out of its receiver's reach: then everything that it is asked waits in vain. */
  private async isAsleep(): Promise<boolean> {
    const { keyboard } = this;
    return keyboard.isBehindReceiver() && keyboard.isOpen() && !(await getDongleAndKeyboardStatus(keyboard.device));
  }

  /** A keyboard that is asleep, also since the middle of this, is put right when it is back. */
  private async takeBackOrWait() {
    // The receiver is asked only where something is to be taken back.
    const isInVain = async () => this.keyboard.unwanted.all.length > 0 && await this.isAsleep();
    clearTimeout(this.look);
    if (!(await isInVain())) await this.keyboard.takeBackAll();
    if (await isInVain()) this.look = setTimeout(() => void this.add([], async () => {}).catch(() => {}), LOOK_EVERY);
  }

  /** A keyboard that fell asleep behind its receiver only needs somebody to wake it. */
  private async reasonFor(error: unknown): Promise<unknown> {
    return (await this.isAsleep()) ? new Refusal('toast.dongleKeyboardOffline') : error;
  }

  /** What became of the copies elsewhere says nothing about the change itself: the keyboard has it. */
  private async passOn(turn: Turn) {
    const accepted = turn.end();
    // Saves time: there is nothing to note or to keep.
    if (Object.keys(accepted).length === 0) return;
    await turn.note.markFinished(Object.keys(accepted));
    await unlessStalled(this.listener(this.keyboard, accepted), STALLED)
      .catch((error) => console.error('[Edits] 保存副本失败:', error));
  }

  /** The caller hears of a failure before what it left on the keyboard is taken back. */
  private async runEntry({ needs, job, asked, result }: Entry) {
    const turn = new Turn(this.keyboard, asked);
    const work = async () => {
      if (await this.isAsleep()) throw new Refusal('toast.dongleKeyboardOffline');
      this.keyboard.markStaleAreas();
      for (const area of needs) await turn.latest(area);
      return job(turn);
    };
    await withHighPriorityBatch(this.keyboard.id, async () => {
      try {
        return await unlessStalled(work(), STALLED).finally(() => this.passOn(turn));
      } catch (error) {
        const reason = await this.reasonFor(error);
        result.reject(reason);
        throw reason;
      } finally {
        await this.takeBackOrWait();
      }
    }).then(result.resolve, result.reject);
  }
}
