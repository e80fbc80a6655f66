import {
  closeSync,
  constants,
  existsSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  readSync,
  rmdirSync,
  symlinkSync,
  unlinkSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { HidFacility } from '../../src/main/hid/facility';
import type { Role } from './interfaces';
import type { VirtualKeyboard } from './keyboard';
import type { KeyboardRack } from './rack';
import { usbInterface } from './usbDescriptors';

/** Where Linux takes orders for USB devices that it plays itself. */
const GADGETS = '/sys/kernel/config/usb_gadget';
/** So many HID interfaces it plays at once. Two keyboards share them, and do without the last ones. */
const ROOM = 4;
const BY_IMPORTANCE: readonly Role[] = ['bootloader', 'command', 'sync', 'consumer', 'typing'];
/** By this name real keyboards are told apart: they stay out of reach. */
const MAKER = 'Lumivane (virtual)';
/** A keyboard that leaves by itself has said its last word before. */
const LAST_WORD = 100;

/** How often a keyboard looks for commands, in ms: all the time while they come, and seldom when there was none. */
const SELDOM = 10;
const BUSY_FOR = 200;
const TAKE_COMMANDS: readonly Role[] = ['bootloader', 'command'];

/** Does what can be done at this moment. Nothing here may wait: what waits for a report can't be closed. */
function attempt(work: () => number | void): number {
  try {
    return work() ?? 0;
  } catch {
    return 0;
  }
}

/** The keyboard's end of one interface. Returns what takes it away. */
function answerAt(device: string, keyboard: VirtualKeyboard, role: Role): () => void {
  const file = openSync(device, constants.O_RDWR | constants.O_NONBLOCK);
  const reports: Uint8Array[] = [];
  const received = Buffer.alloc(64);
  let heardAt = -Infinity;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const look = () => {
    clearTimeout(timer);
    while (reports[0] && attempt(() => writeSync(file, reports[0]!))) reports.shift();
    for (let length; TAKE_COMMANDS.includes(role) && (length = attempt(() => readSync(file, received)));) {
      heardAt = performance.now();
      keyboard.write(role, [...received.subarray(0, length)], true).catch(() => {});
    }
    if (!reports.length && !TAKE_COMMANDS.includes(role)) return;
    timer = setTimeout(look, performance.now() - heardAt < BUSY_FOR ? 1 : SELDOM);
  };
  const close = keyboard.open(role, {
    data(report) {
      reports.push(report);
      look();
    },
    lost() {},
  });
  look();
  return () => {
    clearTimeout(timer);
    close();
    closeSync(file);
  };
}

const write = (folder: string, values: Record<string, string | number | Uint8Array>) => {
  for (const [name, value] of Object.entries(values))
    writeFileSync(path.join(folder, name), typeof value === 'number' ? String(value) : value);
};

/** A USB device of the kernel, as a folder; it lasts until somebody takes it apart. */
class Gadget {
  private readonly folder: string;
  private readonly texts: string;
  private readonly configuration: string;
  private readonly functions: string;
  private ends: (() => void)[] = [];

  constructor(private readonly keyboard: VirtualKeyboard) {
    this.folder = path.join(GADGETS, `keyboard-${keyboard.id}`);
    this.texts = path.join(this.folder, 'strings/0x409');
    this.configuration = path.join(this.folder, 'configs/c.1');
    this.functions = path.join(this.folder, 'functions');
  }

  plugIn(room: number): void {
    // A program that was killed has left its keyboards behind.
    this.pullOut();
    const { id, usb, name, options, interfaces } = this.keyboard;
    for (const folder of [this.folder, this.texts, this.configuration]) mkdirSync(folder);
    write(this.folder, { idVendor: usb.vendorId, idProduct: usb.productId, bcdUSB: 0x0200 });
    write(this.texts, { manufacturer: MAKER, product: options.behindReceiver ? '2.4G receiver' : name });
    const roles = BY_IMPORTANCE.filter((role) => interfaces.some((one) => one.role === role)).slice(0, room);
    const shown = [...new Set(interfaces.map(({ role }) => role))].filter((role) => roles.includes(role));
    for (const role of shown) this.add(role);
    write(this.folder, { UDC: `dummy_udc.${id}` });
    this.ends = shown.map((role) => answerAt(this.deviceOf(role), this.keyboard, role));
  }

  private add(role: Role): void {
    const { options, interfaces } = this.keyboard;
    const size = options.behindReceiver ? 32 : 64;
    const usages = interfaces.filter((one) => one.role === role).map(({ usage }) => usage);
    const { boot, descriptor } = usbInterface(role, size, usages);
    const folder = this.functionOf(role);
    mkdirSync(folder);
    write(folder, {
      protocol: boot,
      subclass: boot,
      report_length: boot ? 8 : size,
      report_desc: Uint8Array.from(descriptor),
    });
    symlinkSync(folder, path.join(this.configuration, role));
  }

  private functionOf = (role: Role) => path.join(this.functions, `hid.${this.keyboard.id}-${role}`);

  private deviceOf(role: Role): string {
    const [, minor] = readFileSync(path.join(this.functionOf(role), 'dev'), 'utf8').trim().split(':');
    return `/dev/hidg${minor}`;
  }

  pullOut(): void {
    if (!existsSync(this.folder)) return;
    attempt(() => writeFileSync(path.join(this.folder, 'UDC'), '\n'));
    for (const end of this.ends.splice(0)) end();
    for (const entry of readdirSync(this.configuration, { withFileTypes: true }))
      if (entry.isSymbolicLink()) unlinkSync(path.join(this.configuration, entry.name));
    for (const name of readdirSync(this.functions)) rmdirSync(path.join(this.functions, name));
    for (const folder of [this.texts, this.configuration, this.folder]) rmdirSync(folder);
  }
}

/**
 * Plugs the keyboards of the rack into this computer's own USB ports, so that its kernel and every program find them
 * there. The result is the machine's HID without any other keyboard.
 */
export function onUsb(rack: KeyboardRack, machine: HidFacility): HidFacility {
  if (!existsSync(GADGETS)) throw new Error('This system plays no USB devices: "npm run usb" starts one that does');
  const gadgets = new Map<VirtualKeyboard, Gadget>();
  let turn = Promise.resolve();
  rack.onPlug((keyboard, isPlugged) => {
    const gadget = gadgets.get(keyboard) ?? new Gadget(keyboard);
    gadgets.set(keyboard, gadget);
    turn = turn.then(async () => {
      if (isPlugged) return gadget.plugIn(Math.floor(ROOM / rack.keyboards.length));
      await wait(LAST_WORD);
      gadget.pullOut();
    }).catch((error) => console.error('A keyboard could not be plugged in or pulled out:', error));
  });
  process.on('exit', () => gadgets.forEach((gadget) => gadget.pullOut()));
  return {
    ...machine,
    list: async () => (await machine.list()).filter(({ manufacturer }) => manufacturer === MAKER),
  };
}
