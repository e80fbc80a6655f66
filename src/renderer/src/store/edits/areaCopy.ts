import { type AreaRead, readArea, writeArea } from '@/apis/areas';
import type { Connection } from '@/apis/hid';
import type { Area, WritableArea } from '@shared/keyboard';
import { pause } from '@shared/promises';
import { UnreadableError } from './errors';
import { countFocusLosses, type OpenedKeyboard } from './openedKeyboard';

type Show = (area: Area, bytes: number[]) => void;
const screens = new Set<Show>();

/** Tells what the areas of the active keyboard hold, whenever they were read or written. Returns the remover. */
export function onAreaBytes(show: Show): () => void {
  screens.add(show);
  return () => void screens.delete(show);
}

export const TRIES_AT_MOST = 20;
/** The pause before a third try: a hand may still be at a knob of the keyboard. The second try follows at once. */
export const shortPause = () => pause(100);

/**
 * What one area of a keyboard holds. An area can only be written back whole, so every change is made on top of this copy;
 * what stores show is never sent. `read` always asks the keyboard, `readIfNeeded` only where the copy may be out of date.
 * `bytes` and `known` never ask: `bytes` gives what may be sent back, or throws; `known` helps to decide.
 */
export class AreaCopy {
  /** What the keyboard last told or accepted; missing after `forget`. */
  copy?: AreaRead;
  /** What screens last showed: they go on showing it where the keyboard refuses to tell. */
  private lastShown?: readonly number[];
  /** The connection by which the keyboard would have reported a change of its own since the last read. */
  private reportConnection?: Connection;
  /** How often the user had left this window when the area was read. */
  private focusLosses?: number;
  /** How often the area may have changed without a report: in all, and when its last read began. */
  private staleMarks = 0;
  private staleMarksAtRead = 0;
  /** Grows when the area may have changed: a read that began earlier tells nothing. */
  version = 0;
  /** What the keyboard's own profiles held here when they were last in use. */
  readonly heldInProfile = new Map<number, readonly number[]>();

  constructor(private readonly area: Area, private readonly keyboard: OpenedKeyboard) {}

  /** Asks the keyboard, and shows what it tells. A read that a change overtook is repeated. */
  async read(): Promise<number[]> {
    for (let attempt = 1;; attempt++) {
      const { version, staleMarks } = this;
      const [reportConnection, focusLosses] = [this.keyboard.reportConnection(), countFocusLosses()];
      const found = await readArea(this.area, this.keyboard.device, this.keyboard.described());
      const settled = version === this.version;
      if (settled) {
        this.copy = found;
        this.reportConnection = reportConnection;
        this.focusLosses = focusLosses;
        this.staleMarksAtRead = staleMarks;
      }
      if (settled || attempt === TRIES_AT_MOST) return this.show(found);
      if (attempt > 1) await shortPause();
    }
  }

  /** `read` after a change that the keyboard has accepted. If it refuses to tell now, nothing fails: the next change asks. */
  async readBack(): Promise<void> {
    const { copy: accepted } = this;
    await this.read().catch((error) => console.warn(`[Edits] ${this.area} 读回失败:`, error));
    const isTold = accepted !== this.copy && !this.copy?.unreadable.length;
    if (isTold) return;
    this.copy = accepted;
    this.reportConnection = undefined;
  }

  /** The same as `bytes`, read first where the copy may be out of date. */
  async readIfNeeded(): Promise<number[]> {
    if (!this.copy || this.staleMarks > this.staleMarksAtRead) await this.read();
    return this.bytes();
  }

  /**
   * All that can be written back. Where only the end is unreadable, the part before it; a gap elsewhere makes the area
   * useless, since nobody knows what to write back there.
   */
  bytes(copy = this.copy): number[] {
    if (!copy) throw new UnreadableError(`${this.area} has not been read`);
    const { bytes, unreadable } = copy;
    const end = unreadable[0]?.[0] ?? bytes.length;
    const unreadBytes = unreadable.reduce((sum, [from, to]) => sum + to - from, 0);
    if (end + unreadBytes !== bytes.length) throw new UnreadableError(`A part of ${this.area} could not be read`);
    return bytes.slice(0, end);
  }

  /** What was last read, with zeros where the keyboard refused to tell; nothing after `forget`. */
  known(): readonly number[] {
    return this.copy?.bytes ?? [];
  }

  /** False when the area was never read, and after `forget`. */
  isKnown(): boolean {
    return this.copy !== undefined;
  }

  /** Whether the keyboard refused to tell this byte or, without `at`, any byte. */
  isUnreadable(at?: number): boolean {
    return this.copy?.unreadable.some(([from, to]) => at === undefined || (from <= at && at < to)) ?? false;
  }

  private show({ bytes, unreadable }: AreaRead) {
    const { lastShown } = this;
    const shown = [...bytes];
    if (lastShown) { for (const [from, to] of unreadable) shown.splice(from, to - from, ...lastShown.slice(from, to)); }
    this.lastShown = shown;
    if (this.keyboard.isInUse()) screens.forEach((show) => show(this.area, shown));
    return bytes;
  }

  /** Keeps what this profile holds here: the keyboard may go over to another one. */
  rememberFor(profile: number) {
    if (this.copy?.unreadable.length === 0) this.heldInProfile.set(profile, this.copy.bytes);
  }

  /** Drops the copy: the area has changed, or may have. */
  forget() {
    this.version += 1;
    delete this.copy;
  }

  /** An area that may have changed without a report is read again when it is needed. */
  markIfStale() {
    const now = this.keyboard.reportConnection();
    if (!now || now !== this.reportConnection || countFocusLosses() !== this.focusLosses) this.staleMarks += 1;
  }

  /**
   * The write stops as soon as the keyboard reports a change of the area, unless `isEcho` says that it reports what it is
   * sent. Gives whether there was a report. Afterwards the area is only known if the keyboard confirmed everything.
   */
  async send(data: readonly number[], isEcho: () => boolean): Promise<boolean> {
    const { copy } = this;
    this.forget();
    const { version } = this;
    const isReported = () => version !== this.version;
    const goesOn = () => !isReported() || isEcho();
    const { unconfirmed } = await writeArea(this.area as WritableArea, data, this.keyboard.device, { goesOn });
    if (unconfirmed.length || !copy || isReported()) return isReported();
    this.copy = { ...copy, bytes: [...data, ...copy.bytes.slice(data.length)] };
    this.show(this.copy);
    return false;
  }
}
