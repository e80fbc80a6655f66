import { AREA } from './areas';
import { buildBoard, type Board } from './board';
import { commandsOf } from './commands';
import { factoryContents } from './contents';
import { Faults } from './faults';
import { Firmware, type FlashKeeper, type Mode } from './firmware';
import { fromHex } from './hex';
import {
  BOOTLOADER,
  BOOTLOADER_WITH_TWO_USAGES,
  INTERFACES,
  KEYBOARD_VENDOR,
  RECEIVER,
  type HidInterface,
  type Role,
} from './interfaces';
import { Keys } from './keys';
import { later } from './later';
import { LiveLight } from './liveLight';
import { Memory, type MemoryKeeper } from './memory';
import { COMMAND_REPORT, parseRequest } from './packet';
import { PRODUCTS } from './products';
import { Responder, type Timing } from './responder';
import { Sensors } from './sensors';
import { play, type Stroke } from './strokes';
import { reportOfArea, syncReport, type SyncReport } from './syncReports';
import { Wire, type Listener } from './wire';

export interface PlugInOptions {
  productId: number;
  behindReceiver?: boolean;
  /** Both in hex, in place of the default block. */
  serial?: string;
  info?: string;
  /** The ISO variant, where the model has one. */
  iso?: boolean;
  /** Without one, sync reports come on the command interface. */
  syncInterface?: boolean;
  /** Its bootloader shows its one interface under two usages, so that it is listed like a keyboard. */
  bootloaderWithTwoUsages?: boolean;
  /** An upgrade was cut short before. */
  inBootloader?: boolean;
  timing?: Partial<KeyboardTiming>;
}

interface KeyboardTiming extends Timing {
  /** Off the bus when the keyboard restarts by itself. */
  restart: number;
  /** From the start of the bootloader until it can take an image. */
  bootloader: number;
}

/** Holds what a keyboard still knows when the program that plays it has ended. */
export interface Keeper {
  memory: MemoryKeeper;
  firmware: FlashKeeper;
}

const DEFAULT_TIMING: KeyboardTiming = { answer: 1, report: 20, patience: 2000, restart: 1000, bootloader: 300 };

/** One keyboard, with its receiver if it has one: what it keeps, what it answers, and what hands can do to it. */
export class VirtualKeyboard {
  readonly name: string;
  readonly usb: { vendorId: number; productId: number };
  readonly board: Board;
  readonly memory: Memory;
  readonly keys: Keys;
  readonly light = new LiveLight();
  readonly sensors: Sensors;
  readonly faults = new Faults();
  readonly wire = new Wire();
  readonly firmware: Firmware;
  plugged = true;
  private readonly timing: KeyboardTiming;
  private readonly reportSize: number;
  private readonly responder: Responder;
  private socket = 0;
  private startedAt = -Infinity;
  private restarting?: ReturnType<typeof setTimeout>;

  constructor(
    readonly id: number,
    readonly options: PlugInOptions,
    private readonly onPlug: (plugged: boolean) => void,
    keeper?: Keeper,
  ) {
    const { productId, behindReceiver = false, iso = false } = options;
    const product = PRODUCTS[productId];
    if (!product) throw new Error(`No virtual keyboard ${productId}. There are ${Object.keys(PRODUCTS).join(', ')}`);
    this.name = product.name;
    this.usb = behindReceiver ? RECEIVER : { vendorId: KEYBOARD_VENDOR, productId: product.usbProductId ?? productId };
    this.timing = { ...DEFAULT_TIMING, ...options.timing };
    this.reportSize = behindReceiver ? 32 : 64;

    const info = Uint8Array.from({ ...fromHex(options.info ?? product.info), length: 64 }, (byte) => byte ?? 0);
    info.set([productId & 0xff, productId >> 8], 2);
    this.board = buildBoard(product, info[4]!, iso);
    const contents = factoryContents(product, info, fromHex(options.serial ?? ''), this.board);
    this.memory = new Memory(info, contents, product.profiles ?? 1, keeper?.memory);
    this.keys = new Keys(this.memory, this.board, (usage) => this.send('consumer', Uint8Array.of(3, ...usage)));
    this.sensors = new Sensors(
      this.memory,
      this.reportSize,
      product.shortReadings ?? false,
      (report) => this.sendOwn(report),
    );
    const isAsleep = () => this.faults.asleep;
    this.firmware = new Firmware(
      {
        productId,
        upgrade: product.upgrade,
        info: this.memory.area(AREA.info)!,
        behindReceiver,
        keeper: keeper?.firmware,
        isBootloaderReady: () => performance.now() - this.startedAt >= this.timing.bootloader,
        restart: (mode) => this.restart(mode),
      },
      commandsOf({
        memory: this.memory,
        light: this.light,
        sensors: this.sensors,
        behindReceiver,
        isAsleep,
        restart: () => {
          this.leave();
          this.restarting = setTimeout(() => this.plug(), this.timing.restart);
        },
      }),
    );
    if (options.inBootloader) this.firmware.flash.change({ mode: 'bootloader' });
    this.responder = new Responder(
      { commands: () => this.firmware.commands(), upgradeMode: this.firmware.upgradeMode, isAsleep },
      this.faults,
      this.timing,
      this.reportSize,
      {
        answer: (report) => this.send(this.isBootloader ? 'bootloader' : 'command', report),
        sync: (report) => this.announce(report),
        unplug: () => this.unplug(),
      },
    );
  }

  get state(): Mode {
    return this.firmware.flash.mode;
  }

  /** Whether the system lists it. */
  get isShown(): boolean {
    return this.plugged && performance.now() - this.startedAt >= this.faults.driverTime;
  }

  get interfaces(): readonly HidInterface[] {
    const { bootloaderWithTwoUsages, syncInterface = true } = this.options;
    if (this.isBootloader) return bootloaderWithTwoUsages ? BOOTLOADER_WITH_TWO_USAGES : [BOOTLOADER];
    return INTERFACES.filter(({ role }) => syncInterface || role !== 'sync');
  }

  get violations(): readonly string[] {
    return this.responder.violations;
  }

  /** The platform's name of one interface. It holds until the keyboard is plugged in somewhere else. */
  path(role: Role): string {
    return `virtual-hid/${this.id}.${this.socket}/${role}`;
  }

  open(role: Role, listener: Listener): () => void {
    return this.wire.open(role, listener);
  }

  /** An output report, its id first. `oneByOne`: whether this host must wait for each answer. */
  async write(role: Role, report: readonly number[], oneByOne: boolean): Promise<number> {
    if (!this.plugged) throw new Error('Cannot write to hid device');
    const fault = report[0] === COMMAND_REPORT && this.faults.takeForWrite(parseRequest(report));
    if (fault && fault.act === 'hang-write') return new Promise(() => {});
    if (fault) throw new Error('Cannot write to hid device');
    this.wire.record('host', role, report);
    this.responder.receive(report, role, oneByOne);
    return report.length;
  }

  /** Any input report, its id first. */
  send(role: Role, report: Uint8Array): void {
    if (this.plugged) this.wire.deliver(role, report);
  }

  unplug(): void {
    clearTimeout(this.restarting);
    if (!this.plugged) return;
    this.firmware.cutPower();
    this.leave();
  }

  plug({ newPath = false } = {}): void {
    clearTimeout(this.restarting);
    if (this.plugged) return;
    if (newPath) this.socket++;
    this.startedAt = performance.now();
    this.plugged = true;
    later(0, () => this.onPlug(true));
  }

  /** New firmware begins with factory settings. */
  private restart(mode: Mode): void {
    const fault = this.faults.takeForRestart();
    this.leave();
    if (mode === 'keyboard') this.memory.reset();
    this.firmware.start(mode);
    if (fault?.act === 'restart' && fault.ms === undefined) return;
    const comeBack = () => {
      this.plug();
      if (fault?.act === 'restart-twice') this.restarting = setTimeout(() => this.restart(mode), fault.ms ?? 100);
    };
    this.restarting = setTimeout(comeBack, fault?.act === 'restart' ? fault.ms : this.timing.restart);
  }

  private leave(): void {
    this.plugged = false;
    this.keys.release();
    this.sensors.end();
    this.responder.cutPower();
    later(0, () => {
      this.wire.cut();
      this.onPlug(false);
    });
  }

  private get isBootloader(): boolean {
    return this.state === 'bootloader';
  }

  /** A change made on the keyboard itself. With `report` it tells the host which area changed. */
  change(area: number, bytes: readonly number[], { offset = 0, report = false } = {}): void {
    const target = this.memory.area(area);
    if (!target) throw new Error(`No area ${area.toString(16)}`);
    if (offset < 0 || offset + bytes.length > target.length) throw new Error(`The area has ${target.length} bytes`);
    const name = reportOfArea(area);
    if (report && !name) throw new Error(`No report tells of area ${area.toString(16)}`);
    if (area !== AREA.profile) this.memory.write(area, offset, bytes);
    else if (!this.memory.switchProfile(bytes[0]!)) throw new Error(`No onboard profile ${bytes[0]}`);
    if (report) this.announce(name!);
  }

  /** Moves a key to a depth in mm, all the way down unless given; 0 lets it go. */
  hold(slot: number, depth = this.keys.travel): void {
    if (!this.plugged) return;
    this.faults.wake();
    this.move([{ slot, depth }]);
  }

  /** Keys go all the way down and up, smoothly: every drawn key in 300 ms, one after another, unless told otherwise. */
  stroke({ slots, ms = 300, apart = slots ? 0 : 15, times = 1 }: Partial<Stroke> = {}): Promise<void> {
    return play({ slots: slots ?? this.board.keys.map((key) => key.slot), ms, apart, times }, (keys) => {
      if (this.plugged) this.move(keys.map(({ slot, share }) => ({ slot, depth: share * this.keys.travel })));
      return this.plugged;
    });
  }

  private move(keys: readonly { slot: number; depth: number }[]): void {
    for (const { slot, depth } of keys) this.keys.move(slot, depth);
    this.sensors.tell(keys.map(({ slot }) => this.keys.reading(slot)));
  }

  private announce(report: SyncReport): void {
    this.sendOwn(syncReport(report, this.reportSize));
  }

  /** What nobody has asked for goes through an interface of its own, if there is one. */
  private sendOwn(report: Uint8Array): void {
    this.send(this.interfaces.some((one) => one.role === 'sync') ? 'sync' : 'command', report);
  }
}
