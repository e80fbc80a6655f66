import type { Act } from '../stand-ins/keyboard/faults';

/** One report that passed between the host and a virtual keyboard. */
export interface LogEntry {
  n: number;
  ms: number;
  from: 'host' | 'keyboard';
  page: number;
  usage: number;
  hex: string;
}

export interface FaultRequest {
  /** In hex, as "17"; every command without one. */
  command?: string;
  /** Counted from 0; every chunk without one. */
  chunk?: number;
  act: Act;
  ms?: number;
  result?: number;
  /** 0 means until removed. */
  times?: number;
}

type Call = <T>(method: string, path: string, body?: unknown) => Promise<T>;

/** The control side of the virtual keyboards. */
export function controlCalls(url: string, token: string): Call {
  return async (method, path, body) => {
    const headers = { authorization: `Bearer ${token}` };
    const response = await fetch(url + path, {
      method,
      headers,
      body: body === undefined ? undefined : JSON.stringify(body),
    });
    const answer = await response.json();
    if (!response.ok) throw new Error(`${method} ${path}: ${(answer as { error: string }).error}`);
    return answer as never;
  };
}

/** A hand on one virtual keyboard; areas are named by their read command in hex. */
export class TestKeyboard {
  constructor(private readonly call: Call, readonly id: number) {}

  async area(command: string): Promise<number[]> {
    const { bytes } = await this.ask<{ bytes: string }>('GET', `areas/${command}`);
    return [...Buffer.from(bytes, 'hex')];
  }

  /** A change made on the keyboard itself; with `report` it tells the program. */
  change(command: string, bytes: number[], options: { offset?: number; report?: boolean } = {}): Promise<void> {
    return this.ask('PUT', `areas/${command}`, { ...options, bytes: Buffer.from(bytes).toString('hex') });
  }

  log = (since = 0) => this.ask<LogEntry[]>('GET', `log?since=${since}`);
  /** The number of the next entry: `log(now)` tells what happened from here on. */
  now = async () => ((await this.log()).at(-1)?.n ?? -1) + 1;
  violations = () => this.ask<string[]>('GET', 'violations');
  fault = (fault: FaultRequest) => this.ask('POST', 'faults', fault);
  heal = () => this.ask('DELETE', 'faults');
  unplug = () => this.ask('POST', 'unplug');
  plug = (options: { newPath?: boolean } = {}) => this.ask('POST', 'plug', options);
  press = (slot: number, options: { depth?: number; ms?: number; hold?: boolean } = {}) =>
    this.ask('POST', 'press', { slot, ...options });
  /** Keys go smoothly all the way down and up: all of them, one after another, unless told which. */
  stroke = (options: { slots?: number[]; ms?: number; apart?: number; times?: number } = {}) =>
    this.ask('POST', 'stroke', options);
  /** Whether the keyboard calibrates its switches or tests their travel. */
  mode = async () => (await this.ask<{ mode: string | null }>('GET', 'now')).mode;
  report = (page: number, usage: number, hex: string) => this.ask('POST', 'reports', { page, usage, hex });
  firmware = () => this.ask<{ state: string; version: string; bytes: string }>('GET', 'firmware');
  /** Where each drawn key lies on the keyboard, in rem, and the colour of its light. */
  async shine(): Promise<{ x: number; y: number; colour: number[] }[]> {
    const board = await this.ask<{ keys: Record<'left' | 'top' | 'width' | 'height', number>[] }>('GET', 'board');
    const now = await this.ask<{ keys: { colour: number[] }[] }>('GET', 'now');
    return board.keys.map(({ left, top, width, height }, at) => ({
      x: left + width / 2,
      y: top + height / 2,
      colour: now.keys[at]!.colour,
    }));
  }
  light = () => this.ask<{ frames: number; whole: number; perSecond: number; colours: string }>('GET', 'light');

  private ask<T = void>(method: string, path: string, body?: unknown): Promise<T> {
    return this.call<T>(method, `/keyboards/${this.id}/${path}`, body);
  }
}
