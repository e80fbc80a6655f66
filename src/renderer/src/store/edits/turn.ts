import type { Area, WritableArea } from '@/apis/areas';
import type { KeyboardConnection } from './connection';

/** What a job may do to the keyboard while it is its turn. Afterwards the object is dead. */
export class Turn {
  /** What the job saw of each area: its changes are the difference to this. */
  private readonly seen = new Map<Area, readonly number[]>();
  private readonly changed = new Set<WritableArea>();
  private over = false;

  constructor(private readonly keyboard: KeyboardConnection) {}

  get id() {
    return this.live().id;
  }

  get device() {
    return this.live().device;
  }

  /** What the keyboard holds, to be changed and given back to `write`. */
  bytes(area: Area): number[] {
    const bytes = this.live().bytes(area);
    this.seen.set(area, bytes);
    return [...bytes];
  }

  /** The same for an area that the edit did not name. */
  async refreshed(area: Area): Promise<number[]> {
    await this.live().refreshed(area);
    return this.bytes(area);
  }

  /** Reads an area again; the screen shows it. */
  read(area: Area): Promise<number[]> {
    return this.live().read(area);
  }

  /** Rejects when the keyboard does not take the change. What it changed itself meanwhile stays. */
  async write(area: WritableArea, data: readonly number[]): Promise<void> {
    const now = await this.live().refreshed(area);
    const seen = this.seen.get(area) ?? now;
    const merged = data.map((byte, at) => (byte === seen[at] && at < now.length ? now[at] : byte));
    this.changed.add(area);
    await this.live().write(area, merged);
    this.seen.set(area, this.live().bytes(area));
  }

  readonly setCurrentKeyRect = (data: readonly number[]) => this.write('currentKeyRect', data);
  readonly setMacCurrentKeyRect = (data: readonly number[]) => this.write('macCurrentKeyRect', data);
  readonly setCurrentFnKeyRect = (data: readonly number[]) => this.write('currentFnKeyRect', data);
  readonly setCurrentFnMacKeyRect = (data: readonly number[]) => this.write('macCurrentFnKeyRect', data);
  readonly setFunctionalAreaInfo = (data: readonly number[]) => this.write('currentFunctionalAreaData', data);
  readonly setKeyTravelArea = (data: readonly number[]) => this.write('keyTravelArea', data);
  readonly setAdvancedKeyMatrix = (data: readonly number[]) => this.write('advancedKeyMatrix', data);
  readonly setCustomLightData = (data: readonly number[]) => this.write('customLightData', data);

  /** For two areas that are useless one without the other: when the second fails, the first is taken back. */
  async writeTogether(first: readonly [WritableArea, readonly number[]], second: typeof first): Promise<void> {
    const before = await this.live().refreshed(first[0]);
    await this.write(...first);
    try {
      await this.write(...second);
    } catch (error) {
      this.live().reject(first[0], before, first[1]);
      throw error;
    }
  }

  /** The keyboard is about to hold something else: a reset, or another onboard profile. */
  forgetAll() {
    this.live().forget();
  }

  /** What this turn changed is not the active profile's business: it switches profiles. */
  keepNothing() {
    this.changed.clear();
  }

  /** Ends the turn and tells which areas it touched. */
  end(): ReadonlySet<WritableArea> {
    this.over = true;
    return this.changed;
  }

  private live(): KeyboardConnection {
    if (this.over) throw new Error('This turn is over');
    return this.keyboard;
  }
}
