import { getActiveDevice, useActiveDeviceStore } from '@/store/activeDevice';
import { type Area, writableAreas } from '@shared/keyboard';
import { type Accepted, joined } from './change';
import { KeyboardConnection } from './connection';
import { type Identity, notesLeft } from './notes';
import type { AreaChanges } from './unwanted';

/** The newest come last. An ended one stays at least while changes are to be taken back when its keyboard returns. */
let connections: readonly KeyboardConnection[] = [];

/** The newest connection of this keyboard; where none is named, of the one in use. */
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
 * Whether this is the former keyboard: by its serial number, else by its place, else by the half done changes that it shows.
 * At one place, keyboards of one model without serial numbers count as the same: only the taking back compares bytes.
 */
async function isSame(keyboard: KeyboardConnection, former: Identity, changes: readonly AreaChanges[]) {
  const { id, serial, productId } = keyboard.identity();
  if (serial && former.serial) return serial === former.serial;
  if (productId !== former.productId) return false;
  return id === former.id || (!serial && !former.serial && await keyboard.hasTracesOf(changes));
}

/** From now on this connection takes back what a pulled cable has left half done on the keyboard. */
export async function collectFromEndedConnections(keyboard: KeyboardConnection, serial: string): Promise<void> {
  keyboard.serial = serial;
  for (const other of connections) {
    if (other === keyboard || other.isOpen()) continue;
    if (!(await isSame(keyboard, other.identity(), other.unwanted.all))) continue;
    keyboard.takeBackLeftoversLater(other.identity(), other.unwanted.all);
    connections = connections.filter((one) => one !== other);
  }
}

/** The same for what an earlier run of the program has left. Gives finished changes that the active profile may lack. */
export async function collectLeftovers(
  keyboard: KeyboardConnection,
  serial: string,
  activeProfileId?: string,
): Promise<Accepted[]> {
  await collectFromEndedConnections(keyboard, serial);
  const made: Accepted[] = [];
  const notes = await notesLeft();
  /** If an area was changed twice, only both notes together tell what it holds. */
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
 * Without a serial number, a change half done at another place may be this keyboard's although no area shows it. Once its area
 * is changed here, the new bytes would be taken for a rest of it: so the old change is forgotten.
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
