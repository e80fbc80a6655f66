import type { Command, Outcome } from './commands';
import type { Fault, Faults } from './faults';
import { UPGRADE_REPORT, type UpgradeMode } from './firmware/upgradeMode';
import { toHex } from './hex';
import { later } from './later';
import {
  buildAnswer,
  COMMAND_REPORT,
  findMistakes,
  FIRMWARE_DATA,
  parseRequest,
  REFUSED,
  type Request,
} from './packet';
import type { Role } from './interfaces';
import type { SyncReport } from './syncReports';

const RECEIVER_STATUS = 0x55;
const TAKES_COMMANDS: readonly Role[] = ['command', 'bootloader'];

export interface Timing {
  /** From a request to its answer, in ms. With 0 the answer comes before the write itself has settled. */
  answer: number;
  /** From an answer to the sync report that it causes. */
  report: number;
  /** A host that has waited so long may have given up, so its next request is in order. */
  patience: number;
}

interface Exits {
  answer(report: Uint8Array): void;
  sync(report: SyncReport): void;
  /** The cable is pulled. */
  unplug(): void;
}

interface Abilities {
  /** What the keyboard knows at this moment: its bootloader knows other commands. */
  commands(): ReadonlyMap<number, Command>;
  /** Of a mechanical keyboard. */
  upgradeMode?: UpgradeMode;
  isAsleep(): boolean;
}

/** Takes requests as a keyboard does, and keeps a list of what a keyboard would not have understood. */
export class Responder {
  readonly violations: string[] = [];
  private unanswered: { command: number; since: number } | null = null;
  private lateAnswers: (() => void)[] = [];
  private powerCuts = 0;

  constructor(
    private readonly abilities: Abilities,
    private readonly faults: Faults,
    private readonly timing: Timing,
    private readonly reportSize: number,
    private readonly exits: Exits,
  ) {}

  /** `oneByOne`: whether this host must wait for an answer before it asks again. */
  receive(report: readonly number[], role: Role, oneByOne: boolean): void {
    if (!TAKES_COMMANDS.includes(role)) return this.blame(report, `written to the ${role} interface`);
    const isUpgrade = report[0] === UPGRADE_REPORT && this.abilities.upgradeMode !== undefined;
    if (report[0] !== COMMAND_REPORT && !isUpgrade) return this.blame(report, 'unknown report id');
    this.lateAnswers.splice(0).forEach((send) => later(0, send));
    if (oneByOne) this.checkTurn(report);
    this.unanswered = null;

    const request = parseRequest(report);
    const fault = this.faults.takeForAnswer(request, report[0]);
    if (fault?.act === 'unplug') return this.exits.unplug();
    if (isUpgrade) return this.upgrade(report, fault);
    const isDeaf = fault?.act === 'silent' || (this.abilities.isAsleep() && request.command !== RECEIVER_STATUS);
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

  private upgrade(report: readonly number[], fault: Fault | undefined): void {
    if (fault?.act === 'silent') return;
    const { answer, then, violation } = this.abilities.upgradeMode!.receive(report);
    if (violation) this.blame(report, violation);
    if (answer) this.send(report[1]!, answer, fault, then);
  }

  private check(report: readonly number[], request: Request): boolean {
    if (request.command === FIRMWARE_DATA) return true;
    const writes = this.abilities.commands().get(request.command)?.writes ?? report.length > 8;
    const mistakes = findMistakes(report, writes, this.reportSize);
    if (mistakes.length > 0) this.blame(report, mistakes.join(', '));
    return mistakes.length === 0;
  }

  private carryOut(report: readonly number[], request: Request, fault: Fault | undefined): Outcome {
    const command = this.abilities.commands().get(request.command);
    if (!command || fault?.act === 'refuse') return { result: fault?.result ?? REFUSED };
    const outcome = command.run(request);
    if (outcome.violation) this.blame(report, outcome.violation);
    return outcome;
  }

  private answer(request: Request, outcome: Outcome, fault: Fault | undefined): void {
    const answer = spoil(buildAnswer(request, outcome.result, outcome.data ?? [], this.reportSize), request, fault);
    const { report, ownReport, then } = outcome;
    this.send(request.command, answer, fault, () => {
      if (report) later(this.timing.report, () => this.exits.sync(report));
      const reported = ownReport && this.faults.takeForReport();
      if (reported) later(reported.ms ?? 0, () => this.exits.sync(ownReport));
      then?.();
    });
  }

  private send(command: number, answer: Uint8Array, fault: Fault | undefined, then?: () => void): void {
    const { powerCuts } = this;
    const turn = { command, since: performance.now() };
    const send = () => {
      if (powerCuts !== this.powerCuts) return;
      if (this.unanswered === turn) this.unanswered = null;
      this.exits.answer(answer);
      then?.();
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
