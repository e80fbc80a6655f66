import { checksumOf } from './checksum';
import type { Flash, Mode } from './flash';
import { releaseOf } from './image';

export const UPGRADE_REPORT = 10;
const DATA = 0x10;

/** Stands in the answer that tells about the firmware, and must come back with the next request. */
const VERSION_INFO = [0x01, 0x00, 0x5a, 0x31, 0x9c, 0x05, 0x01, 0x77];

interface Announced {
  head: number[];
  size: number;
  checksum: number;
}

interface UpgradeOutcome {
  /** Without one the keyboard stays silent. */
  answer?: Uint8Array;
  /** What it does once it has answered. */
  then?: () => void;
  violation?: string;
}

/** The order in which a mechanical keyboard takes the steps of its upgrade. */
const STEPS = [0x55, 0x20, 0x00, 0x01, 0x02, DATA, 0x03, 0x04];

/**
 * A mechanical keyboard takes a new firmware beside the one that it runs, and changes over when all of it is there.
 * Until its cable is pulled nothing else brings it out of the upgrade mode.
 */
export class UpgradeMode {
  private step = 0;
  private announced?: Announced;
  private received: number[] = [];

  constructor(
    private readonly productId: number,
    private readonly flash: Flash,
    private readonly restart: (mode: Mode) => void,
  ) {}

  cutPower(): void {
    this.step = 0;
    this.received = [];
  }

  receive([, command = 0, ...args]: readonly number[]): UpgradeOutcome {
    if (!this.isInTurn(command)) return { violation: `upgrade step ${command.toString(16)} out of its order` };
    if (command === DATA) {
      this.received.push(...args);
      return {};
    }
    const violation = this.carryOut(command, args);
    if (violation !== undefined) return { violation };
    const answer = new Uint8Array(64);
    answer.set([UPGRADE_REPORT, command, args[0] ?? 0, args[1] ?? 0]);
    if (command === 0x00) answer.set(VERSION_INFO, 2);
    return { answer, then: command === 0x04 ? () => this.restart('keyboard') : undefined };
  }

  /** The first step can always be taken again. */
  private isInTurn(command: number): boolean {
    const at = STEPS.indexOf(command);
    if (at !== 0 && at !== this.step && !(command === DATA && this.step === at + 1)) return false;
    this.step = at + 1;
    return true;
  }

  /** A text when the keyboard does not do it; an empty one when no host is to blame. */
  private carryOut(command: number, args: number[]): string | undefined {
    if (command === 0x20) this.flash.change({ mode: 'upgrade' });
    if (command === 0x01) return this.announce(args);
    if (command === 0x03) return this.takeOver();
    return undefined;
  }

  private announce(args: number[]): string | undefined {
    const dword = (at: number) => new DataView(Uint8Array.from(args.slice(at, at + 4)).buffer).getUint32(0, true);
    const isKnown = args.length === 20 && VERSION_INFO.every((byte, at) => byte === args[4 + at]);
    if (!isKnown) return 'an image is announced in a form that the keyboard does not know';
    this.announced = { head: args.slice(0, 4), size: dword(12), checksum: dword(16) };
    this.received = [];
    return undefined;
  }

  private takeOver(): string | undefined {
    const { head, size, checksum } = this.announced!;
    const image = Uint8Array.from(this.received.slice(0, size));
    const isWhole = image.length === size && checksumOf(image) === checksum;
    if (!isWhole || head.some((byte, at) => byte !== image[4 + at])) return '';
    const release = releaseOf(image);
    if (release && release.productId !== this.productId) {
      return `firmware for ${release.productId} was written to ${this.productId}`;
    }
    this.flash.change({ image });
    return undefined;
  }
}
