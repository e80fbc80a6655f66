import { spawn, type ChildProcess } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { mkdirSync, readFileSync, readlinkSync, rmSync, writeFileSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';

type Params = Record<string, unknown>;
interface Reply {
  id?: number;
  method?: string;
  params?: Params;
  sessionId?: string;
  result?: Params;
  error?: { message: string };
}

export interface ChromiumOptions {
  executable: string;
  profile: string;
  /** The first window opens on this address, without tabs and address bar. */
  address: string;
  width: number;
  height: number;
  switches: string[];
}

const quietSwitches = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-quic',
  '--disable-background-networking',
  // Hides the bar above the page that warns of unusual switches.
  '--test-type',
  '--disable-component-update',
  '--disable-sync',
  '--password-store=basic',
  '--hide-crash-restore-bubble',
];

const howToBox = 'Its sandbox is missing: sudo apt-get install chromium-sandbox';

/** A Chromium whose program was killed takes a moment to end; a new one would hand its window over to it. */
export async function profileIsFree(profile: string, within = 5000): Promise<void> {
  const lock = path.join(profile, 'SingletonLock');
  for (const end = performance.now() + within; performance.now() < end && isOwned(lock);) await sleep(50);
}

function isOwned(lock: string): boolean {
  try {
    const owner = readlinkSync(lock);
    const isOurs = owner.startsWith(`${os.hostname()}-`);
    // It came with a copied folder, or this computer had another name: Chromium would never start again.
    if (!isOurs) rmSync(lock);
    return isOurs && process.kill(Number(owner.split('-').at(-1)), 0);
  } catch {
    return false;
  }
}

/** What a page saves asks for its place, as in Electron, and then no list of it covers the page. */
function adaptSaving(profile: string): void {
  const file = path.join(profile, 'Default/Preferences');
  const preferences = readPreferences(file);
  const download = { ...preferences.download, prompt_for_download: true };
  const download_bubble = { ...preferences.download_bubble, partial_view_enabled: false };
  mkdirSync(path.dirname(file), { recursive: true, mode: 0o700 });
  writeFileSync(file, JSON.stringify({ ...preferences, download, download_bubble }));
}

function readPreferences(file: string): { download?: object; download_bubble?: object } {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return {};
  }
}

/** One Chromium, steered through a pair of pipes: no port is open, and it ends with this process. Emits "gone" and the protocol's events. */
export class Chromium extends EventEmitter {
  private readonly process: ChildProcess;
  private readonly waiting = new Map<number, { resolve: (result: never) => void; reject: (error: Error) => void }>();
  private lastId = 0;
  private rest = '';
  private closing = false;
  /** Why it is gone, once it is. */
  private ended: Error | null = null;

  constructor({ executable, profile, address, width, height, switches }: ChromiumOptions) {
    super();
    adaptSaving(profile);
    // Chromium refuses its sandbox to root.
    const asRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
    this.process = spawn(executable, [
      '--remote-debugging-pipe',
      `--user-data-dir=${profile}`,
      `--app=${address}`,
      `--window-size=${width},${height}`,
      ...quietSwitches,
      ...asRoot,
      ...switches,
    ], { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'] });
    let isBoxed = true;
    this.process.stderr!.on('data', (text) => {
      if (String(text).includes('No usable sandbox')) isBoxed = false;
    });
    this.process.on('error', (error) => this.end(`Chromium could not be started: ${error.message}`));
    this.process.on('exit', (code, signal) => {
      if (signal && !this.closing) console.error(`The window is gone: Chromium was ended by ${signal}.`);
      const advice = code === 1 ? 'Is there a display? "npm start -- --no-window" does without one.' : '';
      this.end(`Chromium ended (${signal ?? `code ${code}`}). ${isBoxed ? advice : howToBox}`);
    });
    // Without a listener, a pipe that the other side closes would end this process.
    this.input.on('error', () => {});
    this.output.on('error', () => {});
    this.output.setEncoding('utf8').on('data', (text: string) => this.read(text));
  }

  send<T = Params>(method: string, params: Params = {}, sessionId?: string): Promise<T> {
    if (this.ended) return Promise.reject(this.ended);
    const id = ++this.lastId;
    return new Promise<T>((resolve, reject) => {
      this.waiting.set(id, { resolve, reject });
      this.input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  /** Lets Chromium store what it holds and end by itself. */
  async close(): Promise<void> {
    this.closing = true;
    if (this.ended) return;
    const ended = new Promise((resolve) => this.once('gone', resolve));
    this.send('Browser.close').catch(() => {});
    const late = setTimeout(() => this.process.kill('SIGKILL'), 5000);
    await ended;
    clearTimeout(late);
  }

  private get input() {
    return this.process.stdio[3] as Writable;
  }

  private get output() {
    return this.process.stdio[4] as Readable;
  }

  private read(text: string) {
    const messages = (this.rest + text).split('\0');
    this.rest = messages.pop()!;
    for (const message of messages) this.receive(JSON.parse(message) as Reply);
  }

  private receive({ id, method, params, sessionId, result, error }: Reply) {
    if (id === undefined) {
      this.emit(method!, params, sessionId);
      return;
    }
    const request = this.waiting.get(id);
    this.waiting.delete(id);
    if (error) request?.reject(new Error(error.message));
    else request?.resolve(result as never);
  }

  private end(reason: string) {
    // The user reads it: where it was made says nothing.
    this.ended = Object.assign(new Error(reason), { stack: reason });
    for (const { reject } of this.waiting.values()) reject(this.ended);
    this.waiting.clear();
    this.emit('gone');
  }
}
