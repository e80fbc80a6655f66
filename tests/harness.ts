import { spawn, type ChildProcess } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { type Browser, type BrowserContext, chromium, type Locator, type Page } from 'playwright-core';
import type { DesktopRequest } from '../stand-ins/desktop';
import type { PlugInOptions } from '../stand-ins/keyboard/keyboard';
import type { LoggedCall, ServiceOrder } from '../stand-ins/service';
import { controlCalls, TestKeyboard } from './keyboard';
import { PATIENCE } from './patience';

export interface AppOptions {
  /** Product ids; "49271:12924" stands behind a receiver. Nothing is plugged in without them. */
  keyboards?: string[];
  /** Runs in the page before its own scripts, at every load. */
  before?: () => void;
  /** Where the page starts, as "/hub". */
  route?: string;
  /** More options of the program. */
  args?: string[];
}

export interface DesktopView {
  window: { visible: boolean; focused: boolean; minimized: boolean; maximized: boolean } | null;
  tray: { toolTip: string; items: string[] } | null;
  dialogs: { type: string; options: Record<string, unknown>; answer?: unknown }[];
  opened: string[];
}

/** In the virtual machine of `npm run usb` the keyboards are on USB, the browser is outside, and all takes longer. */
const isOnUsb = process.env.LUMIVANE_ON_USB !== undefined;

let browser: Promise<Browser> | undefined;
/** From the virtual machine it is called by the name that it has outside. */
const fromInside = { headers: { host: '127.0.0.1' } };
const sharedBrowser =
  () => (browser ??= chromium.connect(process.env.LUMIVANE_TEST_BROWSER!, isOnUsb ? fromInside : {}));

/** Starts the built program with a data folder of its own and opens its page. */
export async function startApp(options: AppOptions = {}): Promise<TestApp> {
  const context = await (await sharedBrowser()).newContext({ viewport: { width: 1540, height: 960 } });
  context.setDefaultTimeout(isOnUsb ? 10 * PATIENCE : PATIENCE);
  const app = new TestApp(options, context, await context.newPage());
  await app.start();
  return app;
}

/** Goes to another page of the program, as "/hub", without loading it anew. */
export const show = (page: Page, path: string) =>
  page.evaluate((to) => {
    location.hash = to;
  }, path);

/** Lets time pass in the page: its timers that were to fire by then have fired, however slow the machine is. */
export const elapse = (page: Page, ms: number) =>
  page.evaluate((time) =>
    new Promise<void>((resolve) => {
      setTimeout(resolve, time);
    }), ms);

/** What has just been opened hears Escape some milliseconds after it can be seen: once it can be clicked. */
export async function pressEscape(opened: Locator) {
  await opened.click({ trial: true });
  await opened.page().keyboard.press('Escape');
}

/** The events of a screen reader's press. */
export const pressByReader = (control: Locator) =>
  control.evaluate((target) => {
    target.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    target.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, detail: 0 }));
    target.dispatchEvent(new MouseEvent('mouseup', { bubbles: true, detail: 0 }));
    target.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1 }));
  });

export class TestApp {
  readonly data = mkdtempSync(path.join(os.tmpdir(), 'lumivane-test-'));
  /** Errors that nothing in the page caught; empty is good. */
  readonly pageErrors: string[] = [];
  host!: Host;
  private call!: ReturnType<typeof controlCalls>;

  constructor(private readonly options: AppOptions, readonly context: BrowserContext, public page: Page) {
    this.follow(page);
  }

  private follow(page: Page) {
    page.on('pageerror', (error) => this.pageErrors.push(error.stack || error.message));
  }

  async start(): Promise<void> {
    const { keyboards = [], before, route, args = [] } = this.options;
    if (before && !this.host) await this.context.addInitScript(before);
    this.host = await startHost(['--data', this.data, ...keyboardArguments(keyboards), ...args]);
    this.call = controlCalls(this.host.keyboards, this.host.token);
    // At once: what is looked for could be found on another page that is about to go.
    await this.page.goto(this.host.page + (route ? `#${route}` : ''));
  }

  /** The page's process dies, at once and without a word. Another page takes its place. */
  async killPage(): Promise<void> {
    const session = await this.context.newCDPSession(this.page);
    const crashed = this.page.waitForEvent('crash');
    session.send('Page.crash').catch(() => {});
    await crashed;
    await this.page.close();
    this.page = await this.context.newPage();
    this.follow(this.page);
    await this.page.goto(this.host.page);
  }

  /** The same data folder and the same browser profile. Virtual keyboards keep what they hold, as real ones do. */
  async restart({ killed = false } = {}): Promise<void> {
    if (killed) this.host.process.kill('SIGKILL');
    await (killed ? this.host.ended : this.host.end());
    await this.start();
  }

  keyboard(id = 0): TestKeyboard {
    return new TestKeyboard(this.call, id);
  }

  async plugIn(keyboard: PlugInOptions): Promise<TestKeyboard> {
    return this.keyboard((await this.call<{ id: number }>('POST', '/keyboards', keyboard)).id);
  }

  desktop = () => this.call<DesktopView>('GET', '/desktop');
  onDesktop = (request: DesktopRequest) => this.call('POST', '/desktop', request);

  /** Makes something happen at the online service. Gives every call that it has got so far. */
  onService(order: ServiceOrder = {}): Promise<LoggedCall[]> {
    const { url, token } = this.host.service!;
    return controlCalls(url, token)('POST', '/orders', order);
  }

  /** Waits until the program has ended by itself. */
  ended = () => this.host.ended;

  /** What no scenario may leave behind: requests that a real keyboard would not understand, errors that nobody caught. */
  async violations(): Promise<string[]> {
    if (this.host.process.exitCode !== null) return this.pageErrors;
    const keyboards = await this.call<{ id: number }[]>('GET', '/keyboards');
    const lists = await Promise.all(keyboards.map(({ id }) => this.keyboard(id).violations()));
    return [...lists.flat(), ...this.pageErrors];
  }

  async stop(): Promise<void> {
    await this.context.close();
    await this.host.end();
    rmSync(this.data, { recursive: true, force: true });
  }
}

export interface Host {
  page: string;
  keyboards: string;
  token: string;
  service: { url: string; token: string } | null;
  process: ChildProcess;
  /** Its exit code, once there is one. */
  ended: Promise<number | null>;
  /** Asks it to end, waits for that, and fails when it ended badly. */
  end(): Promise<void>;
}

const keyboardArguments = (keyboards: string[]) =>
  (keyboards.length ? keyboards : ['none']).flatMap((id) => ['--keyboard', id]);

/** Starts the program and waits for the line with its addresses. It has a window only in a headless Chromium. */
export async function startHost(args: string[], env?: NodeJS.ProcessEnv): Promise<Host> {
  const child = spawnProgram(env?.CHROMIUM_ARGS ? args : ['--no-window', ...args], env);
  let said = '';
  child.stderr!.on('data', (text) => (said = (said + text).slice(-20_000)));
  const ended = new Promise<number | null>((resolve) => child.once('close', resolve));
  const line = await new Promise<string | null>((resolve) => {
    createInterface(child.stdout!).once('line', resolve).once('close', () => resolve(null));
  });
  if (!line) throw new Error(`The program ended before it was ready:\n${said}`);
  const end = async () => {
    child.kill('SIGTERM');
    const code = await ended;
    if (code !== 0) throw new Error(`The program ended with ${code}:\n${said}`);
  };
  return {
    ...(JSON.parse(line) as Pick<Host, 'page' | 'keyboards' | 'token' | 'service'>),
    process: child,
    ended,
    end,
  };
}

/** Real keyboards stay out of reach of tests. With the worker that started it the program ends too. */
export function spawnProgram(args: string[], env: NodeJS.ProcessEnv = {}): ChildProcess {
  const program = path.join(env.LUMIVANE_OUT ?? process.env.LUMIVANE_OUT!, 'host/main.js');
  return spawn(process.execPath, ['--enable-source-maps', program, isOnUsb ? '--usb' : '--virtual-only', ...args], {
    env: { ...process.env, ...env },
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
  });
}
