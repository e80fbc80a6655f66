import type { Role } from './interfaces';

/** What an interface says of itself to the computer that it is plugged into. */
export interface UsbInterface {
  /** 1 for one that a computer understands before it has started. */
  boot: 0 | 1;
  descriptor: number[];
}

const BYTE = [0x15, 0x00, 0x26, 0xff, 0x00, 0x75, 0x08];
const word = (value: number) => [value & 0xff, value >> 8];

const collection = (page: number, usage: number, content: number[]) => [
  ...[0x06, ...word(page), 0x0a, ...word(usage), 0xa1, 0x01],
  ...content,
  0xc0,
];

/** A report of plain bytes, from the keyboard and, with `isAnswer`, to it too. */
const bytes = (id: number, count: number, isAnswer = false) => [
  ...[0x85, id, ...BYTE, 0x95, count, 0x09, 0x01, 0x81, 0x02],
  ...(isAnswer ? [0x95, count, 0x09, 0x02, 0x91, 0x02] : []),
];

/** Eight keys that are held with others, then six more at a time. */
const typing = collection(0x01, 0x06, [
  ...[0x05, 0x07, 0x19, 0xe0, 0x29, 0xe7, 0x15, 0x00, 0x25, 0x01, 0x75, 0x01, 0x95, 0x08, 0x81, 0x02],
  ...[0x95, 0x01, 0x75, 0x08, 0x81, 0x03],
  ...[0x95, 0x06, 0x75, 0x08, 0x15, 0x00, 0x25, 0x65, 0x19, 0x00, 0x29, 0x65, 0x81, 0x00],
]);

/** One media key at a time. Those from 0x2000 on are the user's own. */
const consumer = collection(0x0c, 0x01, [
  ...[0x85, 0x03, 0x15, 0x00, 0x26, 0xff, 0x20, 0x19, 0x00, 0x2a, 0xff, 0x20, 0x75, 0x10, 0x95, 0x01, 0x81, 0x00],
]);

const COMMAND = 6;
const SYNC = 7;
const UPGRADE = 10;

/** Reports of `size` bytes, their id included. */
export function usbInterface(role: Role, size: number, usages: readonly number[]): UsbInterface {
  const count = size - 1;
  switch (role) {
    case 'typing':
      return { boot: 1, descriptor: typing };
    case 'consumer':
      return { boot: 0, descriptor: consumer };
    case 'sync':
      return { boot: 0, descriptor: collection(0xff88, 0x21, bytes(SYNC, count)) };
    case 'command': {
      const reports = [...bytes(COMMAND, count, true), ...bytes(SYNC, count), ...bytes(UPGRADE, count, true)];
      return { boot: 0, descriptor: collection(0xff87, 0x20, reports) };
    }
    case 'bootloader':
      // Each report belongs to one usage alone; what the others carry is never used.
      return {
        boot: 0,
        descriptor: usages.flatMap((usage, at) =>
          collection(0xff87, usage, bytes(at === usages.length - 1 ? COMMAND : UPGRADE + at, count, true))
        ),
      };
  }
}
