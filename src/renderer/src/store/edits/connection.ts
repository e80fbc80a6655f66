import { type Area, areas, type AreaRead, type DeviceInfoData, type Range, type WritableArea } from '@/apis/areas';
import type { Connection, IHIDDevice } from '@/apis/hid';
import { getActiveDevice } from '@/store/activeDevice';

/** The keyboard took the request but does not hold what was written. */
export class RefusedError extends Error {
  override name = 'RefusedError';
}

/** A part in the middle of an area could not be read, so the area can't be written back. */
export class UnreadError extends Error {
  override name = 'UnreadError';
}

/** A change that failed: what stood there and what was tried. */
interface Failure {
  before: readonly number[];
  tried: readonly number[];
}

interface AreaState {
  /** What was last read or accepted; missing while it may be out of date. */
  copy?: AreaRead;
  /** Grows with everything that can make a read that is under way worthless. */
  changes: number;
  writing?: Promise<unknown>;
  failure?: Failure;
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

  /** The copies of these areas, or of all, may no longer be what the keyboard holds. */
  forget(which: Iterable<Area> = this.states.keys()) {
    for (const area of which) {
      const state = this.state(area);
      state.changes += 1;
      delete state.copy;
    }
  }

  /** Reads an area from the keyboard and shows it. A read that a change overtook is repeated. */
  async read(area: Area): Promise<number[]> {
    const state = this.state(area);
    for (let turn = 1; ; turn++) {
      await state.writing?.catch(() => {});
      const { changes } = state;
      const found = await areas[area].read(this.device, this.sizes());
      const settled = changes === state.changes;
      if (settled) state.copy = found;
      if (settled || turn === READS_AT_MOST) return this.show(area, found.bytes);
    }
  }

  /** A copy without doubts, read again where there are any. */
  async refreshed(area: Area): Promise<number[]> {
    await this.takeBack(area);
    const { copy } = this.state(area);
    if (!copy || copy.unread.length) await this.read(area);
    return this.bytes(area);
  }

  /**
   * What the keyboard holds. Where only the end is unread, the part before it; a gap elsewhere makes the area
   * useless, since nobody knows what to write back there.
   */
  bytes(area: Area): number[] {
    const copy = this.state(area).copy;
    if (!copy) throw new UnreadError(`${area} has not been read`);
    return knownPart(area, copy);
  }

  /** `data` may be shorter than the area: the rest stays as it is. */
  async write(area: WritableArea, data: readonly number[]): Promise<void> {
    const before = await this.refreshed(area);
    if (data.length > before.length) throw new RangeError(`${area} has ${before.length} bytes, not ${data.length}`);
    try {
      const refused = await this.send(area, data);
      if (refused.length) await this.verify(area, before, data);
    } catch (error) {
      this.reject(area, before, data);
      throw error;
    }
  }

  /** A change that was tried, or even made, shall not stay: it is taken back before anything else happens there. */
  reject(area: WritableArea, before: readonly number[], tried: readonly number[]) {
    this.state(area).failure = { before, tried };
  }

  /** Areas on which a failed change may have left something. */
  rejected(): WritableArea[] {
    return [...this.states].flatMap(([area, { failure }]) => (failure ? [area as WritableArea] : []));
  }

  /**
   * Removes what a failed change left on the keyboard, and shows what it holds. Only the bytes of that change are
   * touched: the keyboard may have changed others by itself since.
   */
  async takeBack(area: Area): Promise<void> {
    const state = this.state(area);
    const { failure } = state;
    if (!failure) return;
    const { before, tried } = failure;
    const left = (byte: number, at: number) => at < tried.length && tried[at] !== before[at] && byte === tried[at];
    await this.read(area);
    const now = this.bytes(area);
    if (now.some(left)) {
      await this.send(area as WritableArea, now.map((byte, at) => (left(byte, at) ? before[at] : byte)));
      await this.read(area);
      if (this.bytes(area).some(left)) throw new RefusedError(`A failed change of ${area} could not be taken back`);
    }
    delete state.failure;
  }

  private async verify(area: WritableArea, before: readonly number[], data: readonly number[]) {
    const now = await this.read(area);
    if (data.some((byte, at) => byte !== before[at] && byte !== now[at])) {
      throw new RefusedError(`The keyboard refused a change of ${area}`);
    }
  }

  private async send(area: WritableArea, data: readonly number[]): Promise<readonly Range[]> {
    const state = this.state(area);
    const held = state.copy;
    this.forget([area]);
    const { changes } = state;
    const writing = areas[area].write(data, this.device);
    state.writing = writing;
    try {
      const { refused } = await writing;
      if (!refused.length && held && changes === state.changes) {
        state.copy = { ...held, bytes: [...data, ...held.bytes.slice(data.length)] };
        if (shownWhenWritten.includes(area)) this.show(area, state.copy.bytes);
      }
      return refused;
    } finally {
      if (state.writing === writing) delete state.writing;
      state.changes += 1;
    }
  }

  private show(area: Area, bytes: number[]) {
    if (getActiveDevice() === this.device && this.isOpen()) screens.forEach((show) => show(area, bytes));
    return bytes;
  }

  private state(area: Area): AreaState {
    let state = this.states.get(area);
    if (!state) this.states.set(area, (state = { changes: 0 }));
    return state;
  }

  private sizes(): DeviceInfoData {
    if (!this.info) throw new UnreadError('The keyboard has not described itself yet');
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
