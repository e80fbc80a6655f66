import type { IHIDDevice } from '@/apis/hid';
import { KeyboardConnection } from './connection';

const connections = new Map<string, KeyboardConnection>();
/** Those that have ended, with what is to be taken back when their keyboard returns. */
const ended = new Set<KeyboardConnection>();

/** A keyboard that comes back under its old path is a new connection: it may hold something else. */
export function connectionOf(id: string, device: IHIDDevice): KeyboardConnection {
  const opening = device.getConnection();
  const known = connections.get(id);
  if (known?.device === device && known.opening === opening) return known;
  const connection = new KeyboardConnection(id, device, opening);
  if (known?.isToTakeBack()) ended.add(known);
  connections.set(id, connection);
  return connection;
}

/** By its serial number, else by its place. Returns whether something is to be taken back there. */
export function recognize(keyboard: KeyboardConnection, serial: string): boolean {
  keyboard.serial = serial;
  for (const other of [...connections.values(), ...ended]) {
    const isSame = serial && other.serial ? serial === other.serial : keyboard.id === other.id;
    if (other.isOpen() || !isSame) continue;
    keyboard.inherit(other);
    ended.delete(other);
    if (connections.get(other.id) === other) connections.delete(other.id);
  }
  return keyboard.isToTakeBack();
}

export const lastConnection = (id: string) => connections.get(id);
