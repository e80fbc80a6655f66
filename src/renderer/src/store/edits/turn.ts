import { type AreaRead, resetFactorySettings, setOnboardIndex } from '@/apis/areas';
import type { IHIDDevice } from '@/apis/hid';
import type { Area, WritableArea } from '@shared/keyboard';
import { REFUSED } from '@shared/protocol';
import type { Generation } from './onboardProfile';
import { type Accepted, type Change, dropNotes, joined, type Seen, noChange } from './change';
import type { KeyboardConnection } from './connection';
import { forgetOtherLeftovers } from './connections';
import { NotTakenError } from './errors';
import { Note } from './notes';

/** What a job may do to the keyboard while it is its turn. Afterwards the object is dead. */
export class Turn {
  /** What the job saw of each area: its changes are the difference to this. */
  private readonly seen = new Map<Area, Seen>();
  /** The bytes that the job works on, also after the keyboard has reported a change: `write` spares that change. */
  private readonly given = new Map<Area, AreaRead>();
  private readonly changes = new Map<WritableArea, Change>();
  private over = false;
  /** For the program's next run, if this one is killed meanwhile. */
  readonly note = new Note();

  /** `asked`: when the user asked for the job. What the keyboard has told since may be another profile's. */
  constructor(private readonly connection: KeyboardConnection, private readonly asked: Generation) {}

  get id() {
    return this.keyboard.id;
  }

  /** What the keyboard tells of itself: the sizes of its areas, its limits. */
  get info() {
    return this.keyboard.described();
  }

  /** What the keyboard holds, to be changed and given back to `write`. */
  bytes(area: Area): number[] {
    const bytes = this.keyboard.area(area).bytes(this.held(area));
    this.seen.set(area, { bytes, generation: this.asked });
    return [...bytes];
  }

  /** The same as `bytes`, for an area that the edit did not name. */
  async latest(area: Area): Promise<number[]> {
    await this.keyboard.prepared(area);
    return this.bytes(area);
  }

  /** What an area holds, only to help to decide: never fails, and is empty where the area is not known now. */
  known(area: Area): readonly number[] {
    return this.held(area)?.bytes ?? [];
  }

  /** Reads an area again, for the screen too. That never fails for an area that this turn has changed. */
  async read(area: Area): Promise<void> {
    const copy = this.keyboard.area(area);
    await (this.changes.has(area as WritableArea) ? copy.readBack() : copy.read());
  }

  /** Rejects when the keyboard does not take the change. What it changed itself meanwhile stays. */
  async write(area: WritableArea, data: readonly number[]): Promise<void> {
    const change = await this.keyboard.write(area, data, this.note, this.seen.get(area));
    // What the job does next comes on top of this.
    this.held(area);
    this.changes.set(area, joined(area, this.changes.get(area), change));
  }

  /**
   * The user's choice is what stands at these places of an area that the job has seen. The profile in use takes that up, also
   * where nothing had to be written.
   */
  choose(area: WritableArea, places: readonly number[]) {
    const seen = noChange(this.seen.get(area)!);
    const { chosen = [], ...change } = this.changes.get(area) ?? seen;
    this.changes.set(area, { ...change, chosen: [...chosen, ...places] });
  }

  /** For two areas that are useless one without the other: when the second fails, the first is taken back. */
  async writeTogether(first: readonly [WritableArea, readonly number[]], second: typeof first): Promise<void> {
    await this.write(...first);
    try {
      await this.write(...second);
    } catch (error) {
      this.undo(first[0]);
      throw error;
    }
  }

  /** What this turn wrote to these areas, or to all, is taken back, when it ends at the latest. */
  undo(...which: WritableArea[]) {
    for (const area of which.length ? which : this.changes.keys()) {
      const change = this.changes.get(area);
      if (change) this.keyboard.takeBackLater(area, change);
      this.changes.delete(area);
    }
  }

  /** Another onboard profile. A keyboard that refuses keeps the old one, which the next refresh shows. */
  async setOnboardIndexOnly(data: readonly number[]) {
    await this.sendReplacing((device) => setOnboardIndex(data, device));
  }

  async resetFactorySettings(data: readonly number[]) {
    const { unconfirmed } = await this.sendReplacing((device) => resetFactorySettings(data, device));
    if (unconfirmed.includes(REFUSED)) throw new NotTakenError('The keyboard refused to be reset');
    this.keyboard.unwanted.clear();
    await forgetOtherLeftovers(this.keyboard);
  }

  /**
   * What this turn changed is that local profile's, which `activate` puts in use: the former one takes up nothing of it. If
   * the program is killed meanwhile, it stays only where that profile is then in use.
   */
  async giveTo(profileId: string, activate: () => Promise<void>) {
    this.note.record.decidedBy = profileId;
    await this.note.markFinished([...this.changes.keys()]);
    await activate();
    const changes = Object.fromEntries(this.changes);
    dropNotes(changes);
    this.changes.clear();
    await forgetOtherLeftovers(this.keyboard, Object.keys(changes));
  }

  /** Ends the turn and tells what it changed. */
  end(): Accepted {
    this.over = true;
    return Object.fromEntries(this.changes);
  }

  /** Afterwards the keyboard may hold something else in every area, also when it does not say so. */
  private sendReplacing<T>(command: (device: IHIDDevice) => Promise<T>): Promise<T> {
    const keyboard = this.keyboard;
    return command(keyboard.device).finally(() => {
      keyboard.beginGeneration();
      keyboard.onboard.profile = undefined;
    });
  }

  private held(area: Area): AreaRead | undefined {
    const copy = this.keyboard.area(area).copy ?? this.given.get(area);
    if (copy) this.given.set(area, copy);
    return copy;
  }

  private get keyboard(): KeyboardConnection {
    if (this.over) throw new Error('This turn is over');
    return this.connection;
  }
}
