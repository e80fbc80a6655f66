import type { Command } from '../commands';
import { SUCCESS } from '../packet';
import type { Product } from '../products';
import { bootloaderCommands } from './bootloader';
import { Flash, type FlashKeeper, type Mode } from './flash';
import { UpgradeMode } from './upgradeMode';

export type { FlashKeeper, Mode } from './flash';

interface Surroundings {
  productId: number;
  upgrade: Product['upgrade'];
  /** The keyboard's description of itself, which names the version too. */
  info: Uint8Array;
  behindReceiver: boolean;
  keeper?: FlashKeeper;
  isBootloaderReady(): boolean;
  /** Off the bus and back again, as what the mode says. */
  restart(mode: Mode): void;
}

/** The description counts in tens and ones of four bits each, the version command in plain numbers. */
const fromTens = (byte: number) => (byte >> 4) * 10 + (byte & 15);
const toTens = (value: number) => Math.floor(value / 10) << 4 | value % 10;

/** What a keyboard runs, and how it takes something newer. */
export class Firmware {
  readonly flash: Flash;
  readonly upgradeMode?: UpgradeMode;
  private readonly inBootloader: ReadonlyMap<number, Command>;
  private readonly info: Uint8Array;

  constructor(
    { productId, upgrade, info, behindReceiver, keeper, isBootloaderReady, restart }: Surroundings,
    private readonly own: Map<number, Command>,
  ) {
    this.info = info;
    this.flash = new Flash({ productId, major: fromTens(info[11]!), minor: fromTens(info[10]!) }, keeper);
    this.inBootloader = bootloaderCommands(productId, this.flash, isBootloaderReady, restart);
    if (behindReceiver) return;
    if (upgrade === 'upgrade-mode') this.upgradeMode = new UpgradeMode(productId, this.flash, restart);
    own.set(0xb0, {
      writes: false,
      run: () => ({ result: SUCCESS, data: [this.flash.running.minor, this.flash.running.major] }),
    });
    if (upgrade === 'bootloader') {
      own.set(0xb1, { writes: false, run: () => ({ result: SUCCESS, then: () => restart('bootloader') }) });
    }
    this.describe();
  }

  /** In its upgrade mode a mechanical keyboard does nothing else. */
  commands(): ReadonlyMap<number, Command> {
    if (this.flash.mode === 'keyboard') return this.own;
    return this.flash.mode === 'bootloader' ? this.inBootloader : new Map();
  }

  /** With its cable a mechanical keyboard also loses its upgrade mode. */
  cutPower(): void {
    this.upgradeMode?.cutPower();
    if (this.flash.mode === 'upgrade') this.flash.change({ mode: 'keyboard' });
  }

  start(mode: Mode): void {
    this.flash.change({ mode });
    this.describe();
  }

  private describe(): void {
    const { major, minor } = this.flash.running;
    this.info.set([toTens(minor), toTens(major)], 10);
  }
}
