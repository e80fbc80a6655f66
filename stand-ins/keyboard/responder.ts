import { commandsOf, type Command, type Insides, type Outcome } from './commands';
import type { Fault, Faults } from './faults';
import { toHex } from './hex';
import { later } from './later';
import { buildAnswer, COMMAND_REPORT, findMistakes, parseRequest, REFUSED, type Request } from './packet';
import type { Role } from './interfaces';
import type { SyncReport } from './syncReports';

const UPGRADE_REPORT = 10;
const UPGRADE_DATA = 0xb5;
const RECEIVER_STATUS = 0x55;

export interface Timing {
  /** From a request to its answer, in ms. With 0 the answer comes before the write itself has settled. */
  answer: number;
  /** From an answer to the sync report that it causes. */
  report: number;
  /** A host that has waited so long may have given up, so its next request is in order. */
  patience: number;
}

export interface Exits {
  answer(report: Uint8Array): void;
  sync(report: SyncReport): void;
}

/** Takes requests as a keyboard does, and keeps a list of what a keyboard would not have understood. */
export class Responder {
  readonly violations: string[] = [];
  private readonly commands: Map<number, Command>;
  private unanswered: { command: number; since: number } | null = null;
  private lateAnswers: (() => void)[] = [];
  private powerCuts = 0;

  constructor(
    private readonly insides: Insides,
    private readonly faults: Faults,
    private readonly timing: Timing,
    private readonly reportSize: number,
    private readonly exits: Exits,
  ) {
    this.commands = commandsOf(insides);
  }

  /** `oneByOne`: whether this host must wait for an answer before it asks again. */
  receive(report: readonly number[], role: Role, oneByOne: boolean): void {
    if (role !== 'command') return this.blame(report, `written to the ${role} interface`);
    if (report[0] === UPGRADE_REPORT) return;
    if (report[0] !== COMMAND_REPORT) return this.blame(report, 'unknown report id');
    this.lateAnswers.splice(0).forEach((send) => later(0, send));
    if (oneByOne) this.checkTurn(report);
    this.unanswered = null;

    const request = parseRequest(report);
    const fault = this.faults.takeForAnswer(request);
    const isDeaf = fault?.act === 'silent' || (this.insides.isAsleep() && request.command !== RECEIVER_STATUS);
    const outcome = this.check(report, request) && !isDeaf ? this.carryOut(report, request, fault) : refused;
    if (!isDeaf) this.answer(request, outcome, fault);
  }

  /** Forgets what is on its way, as a keyboard does when its cable is pulled. */
  cutPower(): void {
    this.powerCuts++;
    this.unanswered = null;
    this.lateAnswers = [];
  }

  private checkTurn(report: readonly number[]): void {
    if (!this.unanswered || performance.now() - this.unanswered.since >= this.timing.patience) return;
    this.blame(report, `came before the answer to ${toHex([this.unanswered.command])}`);
  }

  private check(report: readonly number[], request: Request): boolean {
    if (request.command === UPGRADE_DATA) return true;
    const writes = this.commands.get(request.command)?.writes ?? report.length > 8;
    const mistakes = findMistakes(report, writes, this.reportSize);
    if (mistakes.length > 0) this.blame(report, mistakes.join(', '));
    return mistakes.length === 0;
  }

  private carryOut(report: readonly number[], request: Request, fault: Fault | undefined): Outcome {
    const command = this.commands.get(request.command);
    if (!command || fault?.act === 'refuse') return { result: fault?.result ?? REFUSED };
    const outcome = command.run(request);
    if (outcome.violation) this.blame(report, outcome.violation);
    return outcome;
  }

  private answer(request: Request, outcome: Outcome, fault: Fault | undefined): void {
    const answer = spoil(buildAnswer(request, outcome.result, outcome.data ?? [], this.reportSize), request, fault);
    const { powerCuts } = this;
    const turn = { command: request.command, since: performance.now() };
    const send = () => {
      if (powerCuts !== this.powerCuts) return;
      if (this.unanswered === turn) this.unanswered = null;
      this.exits.answer(answer);
      const { report } = outcome;
      if (report) later(this.timing.report, () => this.exits.sync(report));
    };
    if (fault?.act !== 'late') this.unanswered = turn;
    if (fault?.act === 'late' && fault.ms === undefined) this.lateAnswers.push(send);
    else later(this.timing.answer + (fault?.ms ?? 0), send);
  }

  private blame(report: readonly number[], reason: string): void {
    this.violations.push(`${toHex(report.slice(0, 8))}${report.length > 8 ? '…' : ''}: ${reason}`);
  }
}

const refused: Outcome = { result: REFUSED };

function spoil(answer: Uint8Array, { length }: Request, fault: Fault | undefined): Uint8Array {
  if (fault?.act === 'short') return answer.slice(0, 8 + Math.floor(length / 2));
  if (fault?.act === 'no-report-id') return answer.slice(1);
  if (fault?.act === 'wrong-checksum') answer[5]! ^= 0xff;
  return answer;
}
