import { type AreaRead, readArea, writeArea } from '@/apis/areas';
import { type Connection, deviceManager, type IHIDDevice } from '@/apis/hid';
import { isDonglePid } from '@/data/deviceConfig';
import { getActiveDevice } from '@/store/activeDevice';
import { type Area, type DeviceInfoData, type WritableArea, writableAreas } from '@shared/keyboard';
import { Alarms } from './alarms';
import { type AreaState, knownPart, untilQuiet } from './areaState';
import { type Change, changeOf, contentsOf, isMade, isMixtureOf, joined, type Seen, UNSURE, without } from './change';
import { countDepartures } from './departures';
import { ReplacedError, NotTakenError, UnreadError } from './errors';
import type { Identity, Note } from './notes';
import { type Unfinished, Unwanted } from './unwanted';

type Show = (area: Area, bytes: number[]) => void;
const screens = new Set<Show>();

/** Tells of each area that the active keyboard was read for. Returns the remover. */
export function onAreaRead(show: Show): () => void {
  screens.add(show);
  return () => void screens.delete(show);
}

const READS_AT_MOST = 4;
const ATTEMPTS_AT_MOST = 10;
const TAKE_BACKS_AT_MOST = 3;

/**
 * One opened keyboard and what it holds. Areas can only be written back whole, so the copies here are the ground
 * on which every change is made; stores show them, but are never sent.
 *
 * To get an area: `refreshed` before it is changed, `held` to use what it holds, `read` to see what it holds this moment.
 * Two never ask the keyboard: `bytes` gives what may be sent back, and throws without it; `known` helps to decide.
 */
export class KeyboardConnection {
  /** Sizes of this keyboard's areas; missing until its description was read. */
  info?: DeviceInfoData;
  serial?: string;
  readonly alarms: Alarms;
  readonly unwanted = new Unwanted();
  private readonly states = new Map<Area, AreaState>();

  constructor(readonly id: string, readonly device: IHIDDevice, readonly opening: Connection | undefined) {
    this.alarms = new Alarms(device, () => this.forget());
  }

  isOpen() {
    return this.opening !== undefined && this.device.getConnection() === this.opening;
  }

  isBehindReceiver() {
    return isDonglePid(this.device.getDeviceInfo()?.productId ?? 0);
  }

  /** Whether the device pages work on it. */
  isInUse() {
    return this.isOpen() && getActiveDevice() === this.device;
  }

  /** These areas, or all, may have changed. */
  forget(which?: Iterable<Area>) {
    const { profile } = this.alarms;
    const isSure = profile !== undefined && this.alarms.areChecked();
    for (const area of which ?? writableAreas) {
      const state = this.state(area);
      // Also before each write, in the middle of which the profile may be left; never with the rest of a failed one.
      const isWhole = state.copy?.unread.length === 0 && !this.unwanted.find(area, profile);
      if (isSure && isWhole) state.left.set(profile, state.copy!.bytes);
      state.changes += 1;
      delete state.copy;
      if (!which) delete state.told;
    }
  }

  /** The program has chosen another profile, or has reset the keyboard: then what was left elsewhere is gone, too. */
  replace({ isReset = false } = {}) {
    this.forget();
    for (const one of this.unwanted.all)
      if (isReset || one.profile === undefined) this.unwanted.remove(one);
    if (isReset) this.states.forEach(({ left }) => left.clear());
    this.alarms.profile = undefined;
  }

  /** Before a change that was asked for after so many alarms. What could have changed unheard will be read again. */
  async prepare(alarms: number) {
    if (await this.alarms.wasReplaced(alarms)) throw new ReplacedError('The keyboard uses another profile now');
    const ear = this.ear();
    for (const area of writableAreas) {
      const state = this.state(area);
      state.isDoubtful = !ear || ear !== state.ear || countDepartures() !== state.departures;
      // What is being read at this moment may be older, too.
      if (state.isDoubtful) state.changes += 1;
    }
  }

  /** Reads an area from the keyboard and shows it. A read that a change overtook is repeated. */
  async read(area: Area): Promise<number[]> {
    const state = this.state(area);
    for (let turn = 1;; turn++) {
      await state.writing?.catch(() => {});
      const { changes } = state;
      const [ear, departures] = [this.ear(), countDepartures()];
      const found = await readArea(area, this.device, this.described());
      const settled = changes === state.changes;
      if (settled) Object.assign(state, { copy: found, ear, departures, isDoubtful: false });
      if (settled || turn === READS_AT_MOST) return this.show(area, found);
      if (turn > 1) await untilQuiet(state);
    }
  }

  /** The same behind a change that the keyboard has accepted: if it does not tell now, the next change asks again. */
  async readBack(area: Area): Promise<void> {
    const state = this.state(area);
    const { copy: accepted, changes } = state;
    await this.read(area).catch((error) => console.warn(`[Edits] ${area} 读回失败:`, error));
    const isTold = accepted !== state.copy && !state.copy?.unread.length;
    if (accepted && !isTold && changes === state.changes) Object.assign(state, { copy: accepted, ear: undefined });
  }

  /**
   * What the keyboard holds. Where only the end is unread, the part before it; a gap elsewhere makes the area
   * useless, since nobody knows what to write back there.
   */
  bytes(area: Area): number[] {
    const { copy } = this.state(area);
    if (!copy) throw new UnreadError(`${area} has not been read`);
    return knownPart(area, copy);
  }

  /** The same, read first where nothing is known for certain. */
  async held(area: Area): Promise<number[]> {
    const { copy, isDoubtful } = this.state(area);
    if (!copy || isDoubtful) await this.read(area);
    return this.bytes(area);
  }

  /** Shows an area that a screen may have lost since. False when it must be read first. */
  showAgain(area: Area): boolean {
    const { copy } = this.state(area);
    if (copy) this.show(area, copy);
    return copy !== undefined;
  }

  /** What was last read, with zeros for what was refused; nothing where it never was. */
  known(area: Area): readonly number[] {
    return this.state(area).copy?.bytes ?? [];
  }

  /** False when it was never read, or may have changed since. */
  isKnown(area: Area): boolean {
    return this.state(area).copy !== undefined;
  }

  isUnread(area: Area, at: number): boolean {
    return this.state(area).copy?.unread.some(([from, to]) => from <= at && at < to) ?? false;
  }

  /** The ground for a change: nothing unwanted is left there, and the keyboard is asked again for what it refused. */
  async refreshed(area: Area): Promise<number[]> {
    await this.takeBack(area);
    if (this.state(area).copy?.unread.length) await this.read(area);
    return this.held(area);
  }

  /**
   * `data` may be shorter than the area: the rest stays as it is. So does what the keyboard changed by itself since
   * `seen`, from which `data` was made: when it does so in the middle, the change is made again on what it then holds.
   */
  async write(area: WritableArea, data: readonly number[], note: Note, seen?: Seen): Promise<Change> {
    await this.takeBack(area);
    let change: Change | undefined;
    let since = seen?.alarms ?? this.alarms.count;
    try {
      for (let attempt = 1; attempt <= ATTEMPTS_AT_MOST; attempt++) {
        if (attempt > 2) await untilQuiet(this.state(area));
        const now = await this.ground(area, since, change ? [change.before, change.after] : seen && [seen.bytes]);
        since = this.alarms.count;
        if (change && isMade(change, now)) return joined(change, { before: now, after: now, alarms: since });
        if (data.length > now.length) throw new RangeError(`${area} has ${now.length} bytes, not ${data.length}`);
        change = joined(change, { ...changeOf(data, seen, { bytes: now, alarms: since }), notes: [note] });
        const { changes } = this.state(area);
        await note.add(this.identity(), area, change);
        if (changes !== this.state(area).changes) continue;
        const isInterrupted = await this.send(area, change.after.slice(0, data.length));
        if (this.state(area).copy) return change;
        if (!isInterrupted) return await this.verified(area, change);
      }
      throw new Error(`The keyboard does not cease to change ${area} by itself`);
    } catch (error) {
      if (change) this.undo(area, change);
      // Whatever the error says, another profile may have been chosen in the middle.
      if (change && await this.alarms.wasReplaced(change.alarms).catch(() => false)) this.undoStray(area, change);
      throw error;
    }
  }

  /** Takes a change back before anything else happens in that area. */
  undo(area: WritableArea, change: Change) {
    this.unwanted.add({ area, profile: this.alarms.profileAt(change.alarms), changes: [change] });
  }

  /** A part that was on its way when another profile was chosen may have gone into that one. */
  private undoStray(area: Area, { after, alarms }: Change) {
    const { profile } = this.alarms;
    const before = profile === undefined ? undefined : this.state(area).left.get(profile);
    if (!before || profile === this.alarms.profileAt(alarms)) return;
    this.unwanted.add({ area, profile, changes: [{ before, after, alarms: UNSURE }] });
  }

  identity(): Identity {
    return { id: this.id, serial: this.serial, productId: this.info?._productId, profile: this.alarms.profile };
  }

  /** Whether the areas hold, of these changes and of what was there before, a part of both, and nothing else. */
  async showsPartOf(changes: readonly Unfinished[]): Promise<boolean> {
    let isFound = false;
    for (const { area, changes: ofArea } of changes) {
      const now = await this.held(area).catch(() => undefined);
      if (!now || !isMixtureOf(now, contentsOf(ofArea))) return false;
      isFound ||= String(without(ofArea, now)) !== String(now);
    }
    return isFound;
  }

  /** Takes back what a pulled cable, or the end of the program, has left. The keyboard was known by this then. */
  inherit({ serial, profile: last }: Identity, unfinished: readonly Unfinished[]) {
    const { profile } = this.alarms;
    const isSure = this.serial && this.serial === serial && (profile ?? last) === (last ?? profile);
    // Not asked yet, it counts as the last one: nothing is taken back before the keyboard has told.
    const current = profile ?? last;
    for (const one of unfinished) {
      const alarms = isSure && (one.profile ?? current) === current ? this.alarms.count : UNSURE;
      const changes = one.changes.map((change) => ({ ...change, alarms }));
      if (!this.unwanted.find(one.area, one.profile)) this.unwanted.add({ ...one, changes });
    }
  }

  /** Whether that can be done now: it does not wait for another profile. */
  isToTakeBack() {
    const { profile } = this.alarms;
    return this.unwanted.all.some((one) => (one.profile ?? profile) === profile);
  }

  /** Does at once what would otherwise wait for the next change. */
  async takeBackAll(): Promise<void> {
    for (const area of new Set(this.unwanted.all.map((one) => one.area))) {
      if (!this.isOpen()) return;
      await this.takeBack(area).catch((error) => console.warn(`[Edits] ${area} 恢复失败:`, error));
    }
  }

  /** Only the bytes of those changes are touched: the keyboard may have changed others by itself since. */
  private async takeBack(area: Area): Promise<void> {
    if (!this.unwanted.has(area)) return;
    const unfinished = this.unwanted.find(area, await this.alarms.settledProfile()) ?? this.unwanted.find(area);
    if (!unfinished) return;
    const { profile, changes } = unfinished;
    const alarms = Math.min(...changes.map((change) => change.alarms));
    const isInUse = async () => (profile === undefined
      ? !(await this.alarms.wasReplaced(alarms))
      : await this.alarms.settledProfile() === profile);
    for (let attempt = 1;; attempt++) {
      if (!(await isInUse())) return profile === undefined ? this.unwanted.remove(unfinished) : undefined;
      const { count } = this.alarms;
      await this.read(area);
      // That may be what another profile holds, which was chosen meanwhile.
      if (count !== this.alarms.count) continue;
      const now = this.bytes(area);
      if (alarms !== this.alarms.count && !isMixtureOf(now, contentsOf(changes))) break;
      const isHidden = ({ before, after }: Change) =>
        after.slice(now.length).some((byte, at) => byte !== before[now.length + at]);
      if (changes.some(isHidden)) throw new UnreadError(`${area} does not tell whether a failed change is left`);
      const next = without(changes, now);
      if (next.every((byte, at) => byte === now[at])) break;
      if (attempt >= TAKE_BACKS_AT_MOST) throw new NotTakenError(`A failed change of ${area} could not be taken back`);
      await this.send(area as WritableArea, next);
      if (await this.alarms.wasReplaced(count)) {
        this.undoStray(area, { before: now, after: next, alarms: count });
        return this.takeBack(area);
      }
    }
    this.unwanted.remove(unfinished);
  }

  /** What an area holds, as long as it is still the one that had these contents after so many alarms. */
  private async ground(area: Area, since: number, contents?: readonly (readonly number[])[]): Promise<number[]> {
    for (;;) {
      const isReplaced = await this.alarms.wasReplaced(since);
      const now = isReplaced ? [] : await this.held(area);
      if (isReplaced || (since !== this.alarms.count && contents && !isMixtureOf(now, contents))) {
        throw new ReplacedError(`The keyboard holds other settings in ${area} now`);
      }
      if (this.alarms.areChecked()) return now;
    }
  }

  private async verified(area: WritableArea, change: Change): Promise<Change> {
    if (isMade(change, await this.held(area))) return change;
    throw new NotTakenError(`The keyboard refused a change of ${area}`);
  }

  /**
   * Ends as soon as the keyboard reports a change of the area, and is true then. Afterwards there is a copy only if the
   * keyboard confirmed everything.
   */
  private async send(area: WritableArea, data: readonly number[]): Promise<boolean> {
    const state = this.state(area);
    const { copy } = state;
    this.forget([area]);
    const { changes } = state;
    const goesOn = () => changes === state.changes;
    const writing = writeArea(area, data, this.device, { goesOn });
    state.writing = writing;
    try {
      const { unconfirmed } = await writing;
      if (unconfirmed.length || !copy || !goesOn()) return !goesOn();
      state.copy = { ...copy, bytes: [...data, ...copy.bytes.slice(data.length)] };
      this.show(area, state.copy);
      return false;
    } finally {
      delete state.writing;
    }
  }

  /** None while the keyboard could change unheard: without its companion, or on another computer than its receiver. */
  private ear(): Connection | undefined {
    return this.isBehindReceiver() ? undefined : deviceManager.getSyncConnection(this.id);
  }

  private show(area: Area, { bytes, unread }: AreaRead) {
    const state = this.state(area);
    const shown = [...bytes];
    for (const [from, to] of state.told ? unread : []) shown.splice(from, to - from, ...state.told!.slice(from, to));
    state.told = shown;
    if (this.isInUse()) screens.forEach((show) => show(area, shown));
    return bytes;
  }

  private state(area: Area): AreaState {
    let state = this.states.get(area);
    if (!state) this.states.set(area, state = { changes: 0, left: new Map() });
    return state;
  }

  /** The same as `info`, for those who can't do without. */
  described(): DeviceInfoData {
    if (!this.info) throw new Error('The keyboard has not described itself yet');
    return this.info;
  }
}
