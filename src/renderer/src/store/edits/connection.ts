import { type Area, type WritableArea, writableAreas } from '@shared/keyboard';
import { OnboardProfile, type Generation, UNKNOWN_GENERATION } from './onboardProfile';
import { AreaCopy, shortPause, TRIES_AT_MOST } from './areaCopy';
import { type Change, changeOf, holds, isLeftBy, joined, type Seen, noChange, without } from './change';
import { NotTakenError, OutdatedError, UnreadableError } from './errors';
import type { Identity, Note } from './notes';
import { OpenedKeyboard } from './openedKeyboard';
import { type AreaChanges, Unwanted } from './unwanted';

/** So many reports in a row are of what was sent. One or two may be a hand at a knob. */
const ECHOES_FOR_CERTAIN = 3;
/** Enough tries for a keyboard that has yet to show that it reports what it is sent. */
const TAKE_BACKS_AT_MOST = ECHOES_FOR_CERTAIN + 2;

/** Changes an opened keyboard, and takes changes back. `prepared` gives what an area holds before it is changed. */
export class KeyboardConnection extends OpenedKeyboard {
  readonly onboard = new OnboardProfile(this.device, () => this.forget());
  readonly unwanted = new Unwanted();
  private readonly areas = new Map<Area, AreaCopy>();
  /** Reports in a row that came during a write, though only the written bytes had changed. */
  private echoes = 0;

  /** What one area of the keyboard holds. */
  area(area: Area): AreaCopy {
    let copy = this.areas.get(area);
    if (!copy) this.areas.set(area, copy = new AreaCopy(area, this));
    return copy;
  }

  /** These areas may have changed; without `which`, all that can be written. */
  forget(which?: Iterable<Area>) {
    for (const area of which ?? writableAreas) {
      this.rememberForProfile(area);
      this.area(area).forget();
    }
  }

  /** Remembers what the profile in use holds in this area: the keyboard may leave that profile now. */
  private rememberForProfile(area: Area) {
    const { profile } = this.onboard;
    if (profile !== undefined && this.onboard.isChecked()) this.area(area).rememberFor(profile);
  }

  /** Another profile was chosen, or the keyboard was reset, by the program or by hand. */
  beginGeneration() {
    this.forget();
    this.onboard.generation += 1;
  }

  /** Called before each change: marks what may have changed without a report, to be read again when it is needed. */
  markStaleAreas() {
    for (const area of writableAreas) this.area(area).markIfStale();
  }

  /** What an area holds before it is changed: nothing unwanted is left there, and what was not told is asked for again. */
  async prepared(area: Area): Promise<number[]> {
    await this.takeBack(area);
    const copy = this.area(area);
    if (copy.isUnreadable()) await copy.read();
    return copy.readIfNeeded();
  }

  /**
   * `data` may be shorter than the area: the rest stays as it is. What the keyboard changed by itself since `seen`, from
   * which `data` was made, stays too. If it does so during the write, the change is made again on what it then holds.
   */
  async write(area: WritableArea, data: readonly number[], note: Note, seen?: Seen): Promise<Change> {
    const copy = this.area(area);
    let change: Change | undefined;
    let since = seen?.generation ?? this.onboard.generation;
    try {
      for (let attempt = 1; attempt <= TRIES_AT_MOST; attempt++) {
        if (attempt > 2) await shortPause();
        const { version } = copy;
        const now = await this.heldUnlessReplaced(area, since, change ?? (seen && noChange(seen)));
        since = this.onboard.generation;
        if (data.length > now.length) throw new RangeError(`${area} has ${now.length} bytes, not ${data.length}`);
        const made = changeOf(area, data, seen, { bytes: now, generation: since });
        change = joined(area, change, { ...made, notes: [note] });
        await note.add(this.identity(), area, change);
        if (version !== copy.version) continue;
        this.rememberForProfile(area);
        const isInterrupted = await this.send(area, change.after.slice(0, data.length));
        if (isInterrupted) continue;
        if (holds(await copy.readIfNeeded(), change.after)) return change;
        throw new NotTakenError(`The keyboard refused a change of ${area}`);
      }
      throw new Error(`The keyboard does not cease to change ${area} by itself`);
    } catch (error) {
      if (change) {
        this.takeBackLater(area, change);
        await this.takeBackLaterInNewProfile(area, change);
      }
      throw error;
    }
  }

  /**
   * Whether the change has to be made again, because the keyboard reported one of its own meanwhile. Some keyboards also
   * report what they are sent: once that is certain, reports no longer stop a write.
   */
  private async send(area: Area, data: readonly number[]): Promise<boolean> {
    const copy = this.area(area);
    const [before, { generation }] = [copy.bytes(), this.onboard];
    const isEcho = () => this.echoes >= ECHOES_FOR_CERTAIN && generation === this.onboard.generation;
    const isReported = await copy.send(data, isEcho);
    const isUnchanged = isReported && isLeftBy([{ before, after: data, generation }], await copy.readIfNeeded());
    const isWhole = isUnchanged && isEcho();
    this.echoes = isUnchanged ? this.echoes + 1 : 0;
    return isReported && !isWhole;
  }

  /** The change is taken back at the end of the turn, or in the first one that finds the changed profile in use again. */
  takeBackLater(area: WritableArea, change: Change) {
    this.unwanted.add({ area, profile: this.onboard.profileAt(change.generation), changes: [change] });
  }

  /** The part of a change that was on its way when another profile was chosen may have gone into that profile. */
  private async takeBackLaterInNewProfile(area: Area, { after, generation }: Pick<Change, 'after' | 'generation'>) {
    if (!(await this.onboard.wasReplaced(generation).catch(() => false))) return;
    const { profile } = this.onboard;
    const before = profile === undefined ? undefined : this.area(area).heldInProfile.get(profile);
    if (before) this.unwanted.add({ area, profile, changes: [{ before, after, generation: UNKNOWN_GENERATION }] });
  }

  identity(): Identity {
    return { id: this.id, serial: this.serial, productId: this.info?._productId, profile: this.onboard.profile };
  }

  /** Whether all areas of these changes can be what the changes have left, and at least one shows a trace of them. */
  async hasTracesOf(changes: readonly AreaChanges[]): Promise<boolean> {
    let isFound = false;
    for (const area of new Set(changes.map((one) => one.area))) {
      const ofArea = changes.flatMap((one) => (one.area === area ? one.changes : []));
      const now = await this.area(area).readIfNeeded().catch(() => undefined);
      if (!now || !isLeftBy(ofArea, now)) return false;
      isFound ||= String(without(area, ofArea, now)) !== String(now);
    }
    return isFound;
  }

  /** Takes over what a pulled cable, or the end of the program, has left half done on the keyboard with this `serial`. */
  takeBackLeftoversLater({ serial }: Identity, unfinished: readonly AreaChanges[]) {
    const generation = this.serial && this.serial === serial ? this.onboard.generation : UNKNOWN_GENERATION;
    for (const one of unfinished) {
      this.unwanted.add({ ...one, changes: one.changes.map((change) => ({ ...change, generation })) });
    }
  }

  /** Takes back at once what would otherwise wait for the next change. */
  async takeBackAll(): Promise<void> {
    for (const area of new Set(this.unwanted.all.map((one) => one.area))) {
      await this.takeBack(area).catch((error) => console.warn(`[Edits] ${area} 恢复失败:`, error));
    }
  }

  /** Only the bytes of unwanted changes are touched: the keyboard may have changed others by itself since. */
  private async takeBack(area: Area): Promise<void> {
    // Saves asking the keyboard for its profile.
    if (!this.unwanted.all.some((one) => one.area === area)) return;
    const unfinished = this.unwanted.find(area, await this.onboard.settledProfile()) ?? this.unwanted.find(area);
    if (!unfinished) return;
    const { profile, changes } = unfinished;
    const oldest = Math.min(...changes.map((change) => change.generation));
    for (let attempt = 1;; attempt++) {
      if (profile !== undefined && profile !== await this.onboard.settledProfile()) return;
      const { generation } = this.onboard;
      await this.area(area).read();
      // What was read may belong to another profile, which was chosen meanwhile.
      if (generation !== this.onboard.generation) continue;
      const now = this.area(area).bytes();
      if (oldest !== this.onboard.generation && !isLeftBy(changes, now)) break;
      const isHidden = ({ before, after }: Change) =>
        after.slice(now.length).some((byte, at) => byte !== before[now.length + at]);
      if (changes.some(isHidden)) throw new UnreadableError(`${area} does not tell whether a failed change is left`);
      const next = without(area, changes, now);
      if (next.every((byte, at) => byte === now[at])) break;
      if (attempt >= TAKE_BACKS_AT_MOST) throw new NotTakenError(`A failed change of ${area} could not be taken back`);
      await this.send(area, next);
      await this.takeBackLaterInNewProfile(area, { after: next, generation });
    }
    this.unwanted.remove(unfinished);
  }

  /** What an area holds. Throws if the keyboard has got other settings there since it was seen or changed. */
  private async heldUnlessReplaced(area: Area, since: Generation, last?: Change): Promise<number[]> {
    const now = await this.area(area).readIfNeeded();
    const isReplaced = await this.onboard.wasReplaced(since);
    if (isReplaced || (since !== this.onboard.generation && last && !isLeftBy([last], now))) {
      throw new OutdatedError(`The keyboard holds other settings in ${area} now`);
    }
    return now;
  }
}
