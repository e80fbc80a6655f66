import { getActiveDevice, useActiveDeviceStore } from '@/store/activeDevice';
import { type Area, writableAreas } from '@shared/keyboard';
import { type Accepted, joined } from './change';
import { KeyboardConnection } from './connection';
import { type Identity, notesLeft } from './notes';
import type { AreaChanges } from './unwanted';

/** The newest come last. One that has ended stays at least while something is to be taken back when its keyboard returns. */
let connections: readonly KeyboardConnection[] = [];

/** Of the keyboard in use, where no other is named. */
export const newestConnection = (id = useActiveDeviceStore.getState().connectedDeviceId) =>
  connections.findLast((one) => one.id === id);

/** A keyboard that comes back under its old path is a new connection: it may hold something else. */
export function activeConnection(): KeyboardConnection {
  const id = useActiveDeviceStore.getState().connectedDeviceId;
  const device = getActiveDevice();
  if (!id || !device) throw new Error('未连接设备');
  const known = newestConnection(id);
  if (known?.device === device) return known;
  const connection = new KeyboardConnection(id, device);
  connections = [...connections.filter((one) => one !== known || one.unwanted.all.length > 0), connection];
  return connection;
}

/**
 * By its serial number, else by its place, else by what it holds: what is half done there. At one place, keyboards of one model
 * without serial numbers are only told apart by that, before anything is taken back.
 */
async function isSame(keyboard: KeyboardConnection, former: Identity, changes: readonly AreaChanges[]) {
  const { id, serial, productId } = keyboard.identity();
  if (serial && former.serial) return serial === former.serial;
  if (productId !== former.productId) return false;
  return id === former.id || (!serial && !former.serial && await keyboard.hasTracesOf(changes));
}

/** Takes up what a pulled cable has left half done on this keyboard. */
export async function collectFromEndedConnections(keyboard: KeyboardConnection, serial: string): Promise<void> {
  keyboard.serial = serial;
  for (const other of connections) {
    if (other === keyboard || other.isOpen()) continue;
    if (!(await isSame(keyboard, other.identity(), other.unwanted.all))) continue;
    keyboard.takeBackLeftoversLater(other.identity(), other.unwanted.all);
    connections = connections.filter((one) => one !== other);
  }
}

/** Also what an earlier run of the program has left. Gives what was done, but may be missing in the active profile. */
export async function collectLeftovers(
  keyboard: KeyboardConnection,
  serial: string,
  activeProfileId?: string,
): Promise<Accepted[]> {
  await collectFromEndedConnections(keyboard, serial);
  const made: Accepted[] = [];
  const notes = await notesLeft();
  /** Of an area that was changed twice, only both notes tell what it holds. */
  const notedAtPort = ({ id }: Identity) =>
    notes.filter(({ record }) => record.keyboard.id === id)
      .flatMap((note) => [...note.changes('unfinished'), ...note.changes('finished')]);
  for (const note of notes) {
    const { keyboard: former, decidedBy } = note.record;
    if (!(await isSame(keyboard, former, notedAtPort(former)))) continue;
    const [unfinished, finished] = [note.changes('unfinished'), note.changes('finished')];
    note.adopt();
    const isForActive = !decidedBy || decidedBy === activeProfileId;
    keyboard.takeBackLeftoversLater(former, isForActive ? unfinished : [...unfinished, ...finished]);
    const whole = finished.map(({ area, changes }) => [area, changes.reduce((all, one) => joined(area, all, one))]);
    if (isForActive) made.push(Object.fromEntries(whole));
  }
  return made;
}

/**
 * Without a serial number, what was half done elsewhere may be this keyboard's although it shows nothing of it. Once one
 * of those areas is changed here, it would be taken for a rest of that: so it ends.
 */
export async function forgetOtherLeftovers(
  keyboard: KeyboardConnection,
  changed: readonly string[] = writableAreas,
): Promise<void> {
  if (keyboard.serial !== '') return;
  const mayBeLeft = ({ serial, productId }: Identity, changes: readonly { area: Area }[]) =>
    !serial && productId === keyboard.info?._productId && changes.some(({ area }) => changed.includes(area));
  for (const other of connections) {
    if (!other.isOpen() && mayBeLeft(other.identity(), other.unwanted.all)) other.unwanted.clear();
  }
  for (const note of await notesLeft()) {
    const { keyboard: former, changes } = note.record;
    if (mayBeLeft(former, changes)) changes.forEach(({ area }) => note.drop(area));
  }
}
