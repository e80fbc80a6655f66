import { codeValues } from '@shared/keyboard/codes';
import { AREA } from './areas';
import { triplet, type Board } from './board';
import type { Memory } from './memory';

const CONSUMER = 0x20;
/** Where a mechanical switch closes, in mm. */
const CONTACT = 2;
const FN = triplet(codeValues.WakeUp).join();

export type Layer = 'windows' | 'fn' | 'mac' | 'macFn';

/** The switches under the keys: how deep each is, and what the keyboard types for it. */
export class Keys {
  /** Depth in mm by slot, of every key that is not quite up. */
  readonly depths = new Map<number, number>();
  /** Slots whose switch is closed, with the action that this began. */
  private readonly closed = new Map<number, number[]>();

  constructor(
    private readonly memory: Memory,
    private readonly board: Board,
    private readonly sendConsumer: (usage: [low: number, high: number]) => void,
  ) {}

  get layer(): Layer {
    const isMac = this.memory.area(AREA.settings)![26] !== 0;
    const isFn = [...this.closed.keys()].some((slot) => this.isFnKey(slot));
    if (isMac) return isFn ? 'macFn' : 'mac';
    return isFn ? 'fn' : 'windows';
  }

  /** How deep a key can go, in mm. */
  get travel(): number {
    const info = this.memory.area(AREA.info)!;
    return (info[17]! | info[18]! << 8) * this.step || 2 * CONTACT;
  }

  /** How deep a key is: as a share of its way, and in the keyboard's steps. */
  reading(slot: number) {
    const depth = this.depths.get(slot) ?? 0;
    return { slot, share: depth / this.travel, steps: Math.round(depth / this.step) };
  }

  isClosed(slot: number): boolean {
    return this.closed.has(slot);
  }

  move(slot: number, depth: number): void {
    if (depth > 0) this.depths.set(slot, Math.min(depth, this.travel));
    else this.depths.delete(slot);
    const isClosed = depth > 0 && depth >= this.actuation(slot);
    if (isClosed === this.closed.has(slot)) return;
    const action = this.closed.get(slot) ?? this.action(slot);
    if (isClosed) this.closed.set(slot, action);
    else this.closed.delete(slot);
    const [type, low, high] = action;
    if (type === CONSUMER) this.sendConsumer(isClosed ? [low!, high!] : [0, 0]);
  }

  release(): void {
    this.depths.clear();
    this.closed.clear();
  }

  /** What a key does in the layer in use. An Fn layer without an entry for it lets the layer below through. */
  action(slot: number): number[] {
    const { layer } = this;
    const inLayer = (name: Layer) => Array.from(this.memory.area(AREA[name])!.slice(slot * 3, slot * 3 + 3));
    const own = inLayer(layer);
    if (own.some(Boolean) || layer === 'windows' || layer === 'mac') return own;
    return inLayer(layer === 'fn' ? 'windows' : 'mac');
  }

  private isFnKey(slot: number): boolean {
    const action = this.memory.area(AREA.windows)!.slice(slot * 3, slot * 3 + 3).join();
    return action === FN || this.board.keys.some((key) => key.slot === slot && key.code === 'WakeUp');
  }

  private get step(): number {
    const marker = this.memory.area(AREA.info)![16]!;
    return (marker & 0x7f) * (marker & 0x80 ? 0.001 : 0.01);
  }

  private actuation(slot: number): number {
    const records = this.memory.area(AREA.travel)!;
    const length = this.memory.area(AREA.info)![44] || 10;
    if (records.length === 0) return CONTACT;
    return (records[slot * length]! | records[slot * length + 1]! << 8) * this.step;
  }
}
