import { AREA } from './areas';
import type { Memory } from './memory';

const OWN_REPORT = 7;
const UNIT = 3;
const CALIBRATED = 0x24;
/** A raw reading of a key that is up, and how much it grows all the way down. Each key is a little different. */
const REST = 412;
const SWING = 2050;

export type Mode = 'calibration' | 'travelTest';

/** What the sensors under the keys tell while the host wants to hear it: raw readings, or how deep each key is. */
export class Sensors {
  mode: Mode | null = null;
  private readonly calibrated = new Set<number>();
  /** How far each key was pressed last. */
  private readonly shares = new Map<number, number>();

  constructor(
    private readonly memory: Memory,
    private readonly reportSize: number,
    /** Some models tell raw readings in two halves of 6 bits, others of 7. */
    private readonly hasShortReadings: boolean,
    private readonly send: (report: Uint8Array) => void,
  ) {}

  /** False when the other mode still runs. */
  begin(mode: Mode): boolean {
    const isAlone = this.mode === null || this.mode === mode;
    this.mode = mode;
    this.calibrated.clear();
    this.shares.clear();
    return isAlone;
  }

  end(mode?: Mode): void {
    if (!mode || this.mode === mode) this.mode = null;
  }

  /** These keys have moved, to a share of their travel and a number of steps. */
  tell(keys: readonly { slot: number; share: number; steps: number }[]): void {
    if (!this.mode) return;
    this.pack(keys.flatMap(({ slot, share, steps }) => {
      if (this.mode === 'travelTest') return [halves(slot, steps, 6, 0x40)];
      const isOnWayDown = share > (this.shares.get(slot) ?? 0);
      this.shares.set(slot, share);
      if (!isOnWayDown) return [];
      const reading = Math.round(REST + (slot * 7) % 31 + share * (SWING + (slot * 37) % 160));
      const value = this.hasShortReadings ? halves(slot, reading, 6, 0x40) : halves(slot, reading, 7, 0x80);
      return share === 1 && this.isDone(slot) ? [value, [OWN_REPORT, slot, CALIBRATED]] : [value];
    }));
  }

  /** No more keys than the keyboard says it has are ever done. */
  private isDone(slot: number): boolean {
    if (this.calibrated.size < this.memory.area(AREA.info)![6]!) this.calibrated.add(slot);
    return this.calibrated.has(slot);
  }

  /** As many as a report holds; both halves of a value always travel together. */
  private pack(values: readonly number[][]): void {
    const room = Math.floor(this.reportSize / UNIT) * UNIT;
    let units: number[] = [];
    for (const value of [...values, null]) {
      if (units.length && (!value || units.length + value.length > room)) {
        const report = new Uint8Array(this.reportSize);
        report.set(units);
        this.send(report);
        units = [];
      }
      units.push(...value ?? []);
    }
  }
}

/** The lower half first. */
const halves = (slot: number, value: number, bits: number, marker: number): number[] =>
  [value, value >> bits].flatMap((part) => [OWN_REPORT, slot, marker | part & (1 << bits) - 1]);
