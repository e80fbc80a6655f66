import { toHex } from './hex';
import { BOOTLOADER, INTERFACES, type Role } from './interfaces';

interface LoggedReport {
  n: number;
  ms: number;
  from: 'host' | 'keyboard';
  page: number;
  usage: number;
  hex: string;
}

/** Who opened an interface: gets its input reports, and hears when the keyboard is gone. */
export interface Listener {
  data(report: Uint8Array): void;
  lost(): void;
}

/** Live light alone sends a hundred reports a second, so the log forgets what is long past. */
const KEPT = 20_000;

/** Between the keyboard and whoever opened its interfaces. Everything that passes is logged. */
export class Wire {
  private readonly listeners = new Map<Listener, Role>();
  private reports: { ms: number; from: 'host' | 'keyboard'; role: Role; bytes: Uint8Array }[] = [];
  private forgotten = 0;

  open(role: Role, listener: Listener): () => void {
    this.listeners.set(listener, role);
    return () => this.listeners.delete(listener);
  }

  /** How many hold an interface open. */
  get handles(): number {
    return this.listeners.size;
  }

  record(from: 'host' | 'keyboard', role: Role, bytes: ArrayLike<number>): void {
    this.reports.push({ ms: Math.round(performance.now()), from, role, bytes: Uint8Array.from(bytes) });
    if (this.reports.length < 2 * KEPT) return;
    this.reports = this.reports.slice(KEPT);
    this.forgotten += KEPT;
  }

  deliver(role: Role, report: Uint8Array): void {
    this.record('keyboard', role, report);
    for (const [listener, opened] of [...this.listeners]) if (opened === role) listener.data(report.slice());
  }

  cut(): void {
    const cut = [...this.listeners.keys()];
    this.listeners.clear();
    for (const listener of cut) listener.lost();
  }

  /** The reports from number `since` on. */
  log(since = 0): LoggedReport[] {
    const from = Math.max(0, since - this.forgotten);
    return this.reports.slice(from).map(({ role, bytes, ...report }, at) => {
      const { usagePage, usage } = [...INTERFACES, BOOTLOADER].find((one) => one.role === role)!;
      return { n: this.forgotten + from + at, ...report, page: usagePage, usage, hex: toHex(bytes) };
    });
  }
}
