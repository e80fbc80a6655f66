import { type Area, type WritableArea, writableAreas } from '@shared/keyboard';
import { Alarms, type Moment, UNSURE } from './alarms';
import { AreaCopy, rest, TRIES_AT_MOST } from './areaCopy';
import { type Change, changeOf, contentsOf, isMade, isMixtureOf, joined, type Seen, without } from './change';
import { NotTakenError, ReplacedError, UnreadError } from './errors';
import type { Identity, Note } from './notes';
import { OpenedKeyboard } from './openedKeyboard';
import { type Unfinished, Unwanted } from './unwanted';

const TAKE_BACKS_AT_MOST = 3;

/** What is changed on an opened keyboard, and taken back. `refreshed` gives what an area holds before it is changed. */
export class KeyboardConnection extends OpenedKeyboard {
  readonly alarms = new Alarms(this.device, () => this.forget());
  readonly unwanted = new Unwanted();
  private readonly areas = new Map<Area, AreaCopy>();

  /** What one of its areas holds. */
  area(area: Area): AreaCopy {
    let copy = this.areas.get(area);
    if (!copy) this.areas.set(area, copy = new AreaCopy(area, this));
    return copy;
  }

  /** These areas, or all, may have changed. */
  forget(which?: Iterable<Area>) {
    for (const area of which ?? writableAreas) {
      this.leave(area);
      this.area(area).forget();
    }
  }

  /** The profile in use may be left, with what it holds there. */
  private leave(area: Area) {
    const { profile } = this.alarms;
    if (profile !== undefined && this.alarms.areChecked()) this.area(area).leave(profile);
  }

  /** Another profile was chosen, or it was reset, here or there. */
  beginMoment() {
    this.forget();
    this.alarms.moment += 1;
  }

  /** Before each change: what could have changed unheard will be read again. */
  doubt() {
    for (const area of writableAreas) this.area(area).doubt();
  }

  /** The ground for a change: nothing unwanted is left there, and the keyboard is asked again for what it refused. */
  async refreshed(area: Area): Promise<number[]> {
    await this.takeBack(area);
    const copy = this.area(area);
    if (copy.isUnread()) await copy.read();
    return copy.held();
  }

  /**
   * `data` may be shorter than the area: the rest stays as it is. So does what the keyboard changed by itself since
   * `seen`, from which `data` was made: when it does so in the middle, the change is made again on what it then holds.
   */
  async write(area: WritableArea, data: readonly number[], note: Note, seen?: Seen): Promise<Change> {
    const copy = this.area(area);
    let change: Change | undefined;
    let since = seen?.moment ?? this.alarms.moment;
    try {
      for (let attempt = 1; attempt <= TRIES_AT_MOST; attempt++) {
        if (attempt > 2) await rest();
        const { changes } = copy;
        const now = await this.ground(area, since, change ? [change.before, change.after] : seen && [seen.bytes]);
        since = this.alarms.moment;
        if (data.length > now.length) throw new RangeError(`${area} has ${now.length} bytes, not ${data.length}`);
        change = joined(change, { ...changeOf(data, seen, { bytes: now, moment: since }), notes: [note] });
        await note.add(this.identity(), area, change);
        if (changes !== copy.changes) continue;
        this.leave(area);
        const isInterrupted = await copy.send(change.after.slice(0, data.length));
        if (isInterrupted) continue;
        if (isMade(change, await copy.held())) return change;
        throw new NotTakenError(`The keyboard refused a change of ${area}`);
      }
      throw new Error(`The keyboard does not cease to change ${area} by itself`);
    } catch (error) {
      if (change) {
        this.undo(area, change);
        await this.undoStray(area, change);
      }
      throw error;
    }
  }

  /** Takes a change back before anything else happens in that area. */
  undo(area: WritableArea, change: Change) {
    this.unwanted.add({ area, profile: this.alarms.profileAt(change.moment), changes: [change] });
  }

  /** A part that was on its way when another profile was chosen may have gone into that one. */
  private async undoStray(area: Area, { after, moment }: Pick<Change, 'after' | 'moment'>) {
    if (!(await this.alarms.wasReplaced(moment).catch(() => false))) return;
    const { profile } = this.alarms;
    const before = profile === undefined ? undefined : this.area(area).left.get(profile);
    if (before) this.unwanted.add({ area, profile, changes: [{ before, after, moment: UNSURE }] });
  }

  identity(): Identity {
    return { id: this.id, serial: this.serial, productId: this.info?._productId, profile: this.alarms.profile };
  }

  /** Whether the areas hold, of these changes and of what was there before, a part of both, and nothing else. */
  async showsPartOf(changes: readonly Unfinished[]): Promise<boolean> {
    let isFound = false;
    for (const area of new Set(changes.map((one) => one.area))) {
      const ofArea = changes.flatMap((one) => (one.area === area ? one.changes : []));
      const now = await this.area(area).held().catch(() => undefined);
      if (!now || !isMixtureOf(now, contentsOf(ofArea))) return false;
      isFound ||= String(without(ofArea, now)) !== String(now);
    }
    return isFound;
  }

  /** Takes back what a pulled cable, or the end of the program, has left. The keyboard was known by this then. */
  inherit({ serial }: Identity, unfinished: readonly Unfinished[]) {
    const moment = this.serial && this.serial === serial ? this.alarms.moment : UNSURE;
    for (const one of unfinished) {
      this.unwanted.add({ ...one, changes: one.changes.map((change) => ({ ...change, moment })) });
    }
  }

  /** Does at once what would otherwise wait for the next change. */
  async takeBackAll(): Promise<void> {
    for (const area of new Set(this.unwanted.all.map((one) => one.area))) {
      await this.takeBack(area).catch((error) => console.warn(`[Edits] ${area} 恢复失败:`, error));
    }
  }

  /** Only the bytes of those changes are touched: the keyboard may have changed others by itself since. */
  private async takeBack(area: Area): Promise<void> {
    // Saves the question for the profile.
    if (!this.unwanted.all.some((one) => one.area === area)) return;
    const unfinished = this.unwanted.find(area, await this.alarms.settledProfile()) ?? this.unwanted.find(area);
    if (!unfinished) return;
    const { profile, changes } = unfinished;
    const changedAt = Math.min(...changes.map((change) => change.moment));
    for (let attempt = 1;; attempt++) {
      if (profile !== undefined && profile !== await this.alarms.settledProfile()) return;
      const { moment } = this.alarms;
      await this.area(area).read();
      // That may be what another profile holds, which was chosen meanwhile.
      if (moment !== this.alarms.moment) continue;
      const now = this.area(area).bytes();
      if (changedAt !== this.alarms.moment && !isMixtureOf(now, contentsOf(changes))) break;
      const isHidden = ({ before, after }: Change) =>
        after.slice(now.length).some((byte, at) => byte !== before[now.length + at]);
      if (changes.some(isHidden)) throw new UnreadError(`${area} does not tell whether a failed change is left`);
      const next = without(changes, now);
      if (next.every((byte, at) => byte === now[at])) break;
      if (attempt >= TAKE_BACKS_AT_MOST) throw new NotTakenError(`A failed change of ${area} could not be taken back`);
      await this.area(area).send(next);
      await this.undoStray(area, { after: next, moment });
    }
    this.unwanted.remove(unfinished);
  }

  /** What an area holds, as long as it is still the one that had these contents then. */
  private async ground(area: Area, since: Moment, contents?: readonly (readonly number[])[]): Promise<number[]> {
    const now = await this.area(area).held();
    const isReplaced = await this.alarms.wasReplaced(since);
    if (isReplaced || (since !== this.alarms.moment && contents && !isMixtureOf(now, contents))) {
      throw new ReplacedError(`The keyboard holds other settings in ${area} now`);
    }
    return now;
  }
}
