import { type AreaRead, readArea, writeArea } from '@/apis/areas';
import type { Connection, IHIDDevice } from '@/apis/hid';
import { getActiveDevice } from '@/store/activeDevice';
import { type Area, type DeviceInfoData, type WritableArea, writableAreas } from '@shared/keyboard';

/** The keyboard took the request but does not hold what was written. */
export class RefusedError extends Error {
  override name = 'RefusedError';
}

/** The keyboard does not tell what an area holds, so the area can't be written back. */
export class UnreadError extends Error {
  override name = 'UnreadError';
}

/** What stood in an area, and what was written over it. */
export interface Change {
  before: readonly number[];
  after: readonly number[];
}

interface AreaState {
  /** What was last read or accepted; missing while it may be out of date. */
  copy?: AreaRead;
  /** Grows with everything that can make a read that is under way worthless. */
  changes: number;
  writing?: Promise<unknown>;
  /** A change that failed, or is useless without another one that failed. It shall not stay. */
  unwanted?: Change;
}

/** Their pages rely on the store after a write; the others read the area back. */
const shownWhenWritten: readonly Area[] = [
  'currentFnKeyRect', 'macCurrentFnKeyRect', 'keyTravelArea', 'advancedKeyMatrix', 'customLightData',
];

type Show = (area: Area, bytes: number[]) => void;
const screens = new Set<Show>();

/** Tells of each area that the active keyboard was read for. Returns the remover. */
export function onAreaRead(show: Show): () => void {
  screens.add(show);
  return () => void screens.delete(show);
}

const READS_AT_MOST = 4;

/**
 * One opened keyboard and what it holds. Areas can only be written back whole, so the copies here are the ground
 * on which every change is made; stores show them, but are never sent.
 */
export class KeyboardConnection {
  /** Sizes of this keyboard's areas; missing until its description was read. */
  info?: DeviceInfoData;
  private readonly states = new Map<Area, AreaState>();

  constructor(readonly id: string, readonly device: IHIDDevice, readonly opening: Connection | undefined) {}

  isOpen() {
    return this.opening !== undefined && this.device.getConnection() === this.opening;
  }

  /** Whether the device pages work on it. */
  isInUse() {
    return this.isOpen() && getActiveDevice() === this.device;
  }

  /** These areas may have changed. Without names all did: the keyboard was reset or uses another profile. */
  forget(which?: Iterable<Area>) {
    for (const area of which ?? writableAreas) {
      const state = this.state(area);
      state.changes += 1;
      delete state.copy;
      if (!which) delete state.unwanted;
    }
  }

  /** Reads an area from the keyboard and shows it. A read that a change overtook is repeated. */
  async read(area: Area): Promise<number[]> {
    const state = this.state(area);
    for (let turn = 1; ; turn++) {
      await state.writing?.catch(() => {});
      const { changes } = state;
      const found = await readArea(area, this.device, this.described());
      const settled = changes === state.changes;
      if (settled) state.copy = found;
      if (settled || turn === READS_AT_MOST) return this.show(area, found.bytes);
    }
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

  /** The same, read first where nothing is known. */
  async held(area: Area): Promise<number[]> {
    if (!this.state(area).copy) await this.read(area);
    return this.bytes(area);
  }

  /** Shows an area that a screen may have lost since. False when it must be read first. */
  showAgain(area: Area): boolean {
    const { copy } = this.state(area);
    if (copy) this.show(area, copy.bytes);
    return copy !== undefined;
  }

  /** What was last read, with zeros for what was refused; nothing where it never was. */
  known(area: Area): readonly number[] {
    return this.state(area).copy?.bytes ?? [];
  }

  /** The ground for a change: nothing unwanted is left there, and the keyboard is asked again for what it refused. */
  async refreshed(area: Area): Promise<number[]> {
    await this.takeBack(area);
    if (this.state(area).copy?.unread.length) await this.read(area);
    return this.held(area);
  }

  /**
   * `data` may be shorter than the area: the rest stays as it is. So does what the keyboard changed by itself since
   * `seen`, from which `data` was made.
   */
  async write(area: WritableArea, data: readonly number[], seen?: readonly number[]): Promise<Change> {
    await this.takeBack(area);
    const before = await this.held(area);
    if (data.length > before.length) throw new RangeError(`${area} has ${before.length} bytes, not ${data.length}`);
    const next = data.map((byte, at) => (byte === seen?.[at] ? before[at] : byte));
    const change = { before, after: [...next, ...before.slice(next.length)] };
    try {
      await this.send(area, next);
      if (!this.state(area).copy) await this.verify(area, change);
    } catch (error) {
      this.undo(area, change);
      throw error;
    }
    return change;
  }

  /** Takes a change back before anything else happens in that area. */
  undo(area: WritableArea, change: Change) {
    this.state(area).unwanted = change;
  }

  /** Does at once what would otherwise wait for the next change. */
  async takeBackAll(): Promise<void> {
    for (const [area, { unwanted }] of this.states) {
      if (!unwanted || !this.isOpen()) continue;
      await this.takeBack(area).catch((error) => console.warn(`[Edits] ${area} 恢复失败:`, error));
    }
  }

  /** Only the bytes of that change are touched: the keyboard may have changed others by itself since. */
  private async takeBack(area: Area): Promise<void> {
    const state = this.state(area);
    const { unwanted } = state;
    if (!unwanted) return;
    const { before, after } = unwanted;
    const isLeft = (byte: number, at: number) => byte === after[at] && byte !== before[at];
    await this.read(area);
    const now = this.bytes(area);
    if (now.some(isLeft)) {
      await this.send(area as WritableArea, now.map((byte, at) => (isLeft(byte, at) ? before[at] : byte)));
      await this.read(area);
      if (this.bytes(area).some(isLeft)) throw new RefusedError(`A failed change of ${area} could not be taken back`);
    }
    delete state.unwanted;
  }

  private async verify(area: WritableArea, { before, after }: Change) {
    await this.read(area);
    const now = this.bytes(area);
    if (after.some((byte, at) => byte !== before[at] && byte !== now[at])) {
      throw new RefusedError(`The keyboard refused a change of ${area}`);
    }
  }

  /** Afterwards there is a copy only if the keyboard confirmed everything and reported no change meanwhile. */
  private async send(area: WritableArea, data: readonly number[]): Promise<void> {
    const state = this.state(area);
    const { copy } = state;
    this.forget([area]);
    const { changes } = state;
    const writing = writeArea(area, data, this.device);
    state.writing = writing;
    try {
      const { unconfirmed } = await writing;
      if (unconfirmed.length || !copy || changes !== state.changes) return;
      state.copy = { ...copy, bytes: [...data, ...copy.bytes.slice(data.length)] };
      if (shownWhenWritten.includes(area)) this.show(area, state.copy.bytes);
    } finally {
      delete state.writing;
    }
  }

  private show(area: Area, bytes: number[]) {
    if (this.isInUse()) screens.forEach((show) => show(area, bytes));
    return bytes;
  }

  private state(area: Area): AreaState {
    let state = this.states.get(area);
    if (!state) this.states.set(area, (state = { changes: 0 }));
    return state;
  }

  /** The same as `info`, for those who can't do without. */
  described(): DeviceInfoData {
    if (!this.info) throw new Error('The keyboard has not described itself yet');
    return this.info;
  }
}

function knownPart(area: Area, { bytes, unread }: AreaRead): number[] {
  if (unread.length === 0) return [...bytes];
  const start = unread[0][0];
  const unreadBytes = unread.reduce((sum, [from, to]) => sum + to - from, 0);
  if (start + unreadBytes !== bytes.length) throw new UnreadError(`A part of ${area} could not be read`);
  return bytes.slice(0, start);
}

const connections = new Map<string, KeyboardConnection>();

/** A keyboard that comes back under its old path is a new connection: it may hold something else. */
export function connectionOf(id: string, device: IHIDDevice): KeyboardConnection {
  const opening = device.getConnection();
  const known = connections.get(id);
  if (known?.device === device && known.opening === opening) return known;
  const connection = new KeyboardConnection(id, device, opening);
  connections.set(id, connection);
  return connection;
}

export const lastConnection = (id: string) => connections.get(id);
