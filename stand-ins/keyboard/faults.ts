import { COMMAND_REPORT, type Request } from './packet';

/**
 * refuse: answers with `result` (0x0F unless given) and does nothing
 * silent: takes no notice of the request
 * delay: answers `ms` later
 * late: answers only after the host gave up, `ms` later or else when the next request has come
 * short: leaves half of the data out of the answer
 * wrong-checksum, no-report-id: what it says, in the answer
 * fail-write, hang-write: the write itself fails, or never ends
 * slow-list: the list of devices takes `ms`, or else 10500
 * slow-driver: the system shows the keyboard only `ms` after each plug
 * asleep: the keyboard behind the receiver sleeps until a key is pressed
 * no-access: this user may not open the keyboard
 * unplug: the cable is pulled when the request arrives
 * restart: when it next restarts by itself, the keyboard needs `ms` for it; never comes back without `ms`
 * restart-twice: it goes once more as soon as it has come back
 * report-writes: the keyboard also reports what the host changes, `ms` behind each part
 */
const ACTS = [
  'refuse',
  'silent',
  'delay',
  'late',
  'short',
  'wrong-checksum',
  'no-report-id',
  'fail-write',
  'hang-write',
  'slow-list',
  'slow-driver',
  'asleep',
  'no-access',
  'unplug',
  'restart',
  'restart-twice',
  'report-writes',
] as const;
export type Act = (typeof ACTS)[number];

export interface Fault {
  act: Act;
  /** Without it the fault meets any command. */
  command?: number;
  /** The report that carries the command: 6 unless given, 10 for the steps of a mechanical keyboard's upgrade. */
  reportId?: number;
  /** Counted from 0 in the area. */
  chunk?: number;
  ms?: number;
  /** So many requests pass unharmed first. */
  after?: number;
  result?: number;
  /** 1 unless given; 0 means until removed. */
  times?: number;
}

const WRITE_ACTS: readonly Act[] = ['fail-write', 'hang-write'];
const STATES: readonly Act[] = [
  'slow-list',
  'slow-driver',
  'asleep',
  'no-access',
  'restart',
  'restart-twice',
  'report-writes',
];

/** What goes wrong on one keyboard, and how often still. */
export class Faults {
  private waiting: (Fault & { left: number })[] = [];
  /** How long the chunks of each command are, by the one at address 0. */
  private readonly chunkLengths = new Map<number, number>();

  add(fault: Fault): void {
    if (!ACTS.includes(fault.act)) throw new Error(`No such fault: "${fault.act}". There are ${ACTS.join(', ')}`);
    this.waiting.push({ ...fault, left: fault.times || (fault.times === 0 ? Infinity : 1) });
  }

  clear(): void {
    this.waiting = [];
  }

  get asleep(): boolean {
    return this.waiting.some((fault) => fault.act === 'asleep');
  }

  get noAccess(): boolean {
    return this.waiting.some((fault) => fault.act === 'no-access');
  }

  /** From a plug until the system shows the keyboard, in ms. */
  get driverTime(): number {
    return this.waiting.find(({ act }) => act === 'slow-driver')?.ms ?? 0;
  }

  wake(): void {
    this.waiting = this.waiting.filter((fault) => fault.act !== 'asleep');
  }

  takeForList(): Fault | undefined {
    return this.take((fault) => fault.act === 'slow-list');
  }

  takeForRestart(): Fault | undefined {
    return this.take(({ act }) => act === 'restart' || act === 'restart-twice');
  }

  takeForReport(): Fault | undefined {
    return this.take((fault) => fault.act === 'report-writes');
  }

  takeForWrite(request: Request): Fault | undefined {
    return this.take((fault) => WRITE_ACTS.includes(fault.act) && this.meets(fault, request));
  }

  takeForAnswer(request: Request, reportId = COMMAND_REPORT): Fault | undefined {
    return this.take((fault) =>
      ![...WRITE_ACTS, ...STATES].includes(fault.act)
      && (fault.reportId ?? COMMAND_REPORT) === reportId && this.meets(fault, request)
    );
  }

  private meets(fault: Fault, { command, address, length }: Request): boolean {
    if (address === 0) this.chunkLengths.set(command, length);
    const chunk = Math.round(address / (this.chunkLengths.get(command) || length));
    return (fault.command ?? command) === command && (fault.chunk === undefined || fault.chunk === chunk);
  }

  private take(fits: (fault: Fault) => boolean): Fault | undefined {
    const found = this.waiting.find(fits);
    if (found?.after) return void found.after--;
    if (found && --found.left === 0) this.waiting.splice(this.waiting.indexOf(found), 1);
    return found;
  }
}
