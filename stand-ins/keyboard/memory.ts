import { AREA, AREAS } from './areas';

type Bytes = Uint8Array<ArrayBuffer>;
type Bank = Map<number, Bytes>;

export interface MemoryKeeper {
  /** All areas that were saved, in one piece. */
  load(): Uint8Array | undefined;
  save(areas: readonly Uint8Array[]): void;
}

/** What the keyboard keeps: the factory's copy of each area, and the areas in use, once for each onboard profile. */
export class Memory {
  private readonly factory: Bank = new Map();
  private readonly shared: Bank = new Map();
  private readonly profiles: Bank[];

  constructor(
    info: Uint8Array,
    contents: Readonly<Record<number, ArrayLike<number>>>,
    profileCount: number,
    private readonly keeper?: MemoryKeeper,
  ) {
    for (const area of AREAS) {
      const bytes = new Uint8Array(area.size(info));
      bytes.set(Array.from(contents[area.read] ?? []).slice(0, bytes.length));
      this.factory.set(area.read, bytes);
    }
    this.profiles = Array.from({ length: profileCount }, () => new Map());
    this.fill();
    this.recall();
  }

  /** Everything back to what the factory wrote, in every profile. */
  reset(): void {
    this.fill();
    this.keep();
  }

  private fill(): void {
    for (const { read, write } of AREAS) {
      const banks = write === undefined ? [this.shared] : this.profiles;
      for (const bank of banks) bank.set(read, this.factory.get(read)!.slice());
    }
  }

  /** The area that a read command answers from; the bytes themselves, not a copy. */
  area(command: number): Bytes | undefined {
    const factory = AREAS.find((area) => area.factory === command);
    if (factory) return this.factory.get(factory.read);
    return this.shared.get(command) ?? this.profiles[this.profile]!.get(command);
  }

  write(command: number, at: number, bytes: ArrayLike<number>): void {
    this.area(command)!.set(bytes, at);
    this.keep();
  }

  get profile(): number {
    return this.shared.get(AREA.profile)![0]!;
  }

  get profileCount(): number {
    return this.profiles.length;
  }

  /** False when there is no such profile. */
  switchProfile(index: number): boolean {
    if (index >= this.profiles.length) return false;
    this.shared.get(AREA.profile)![0] = index;
    this.keep();
    return true;
  }

  /** What can be changed, always in the same order. */
  private get changeable(): Bytes[] {
    return [this.shared.get(AREA.profile)!, ...this.profiles.flatMap((bank) => [...bank.values()])];
  }

  private keep(): void {
    this.keeper?.save(this.changeable);
  }

  /** A model whose areas have other sizes today begins with what the factory wrote. */
  private recall(): void {
    const kept = this.keeper?.load();
    const areas = this.changeable;
    if (kept?.length !== areas.reduce((total, { length }) => total + length, 0)) return;
    let at = 0;
    for (const area of areas) area.set(kept.subarray(at, at += area.length));
  }
}
