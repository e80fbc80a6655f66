import { EventEmitter } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { Chromium, type ChromiumOptions } from './chromium';
import { chooseFile, choosePlace } from './fileChoice';

export interface Placement {
  left?: number;
  top?: number;
  width?: number;
  height?: number;
  windowState?: 'normal' | 'minimized' | 'maximized' | 'fullscreen';
}

const LOOK_EVERY = 500;

/** Chromium as a screen for the program's windows. */
export class ChromiumScreen {
  readonly chromium: Chromium;
  private readonly origin: string;
  private firstTarget: Promise<string> | null;

  constructor(options: ChromiumOptions) {
    this.chromium = new Chromium(options);
    this.origin = new URL(options.address).origin;
    this.firstTarget = this.findTarget();
    this.firstTarget.catch(() => {});
  }

  /** What windows may cover of the screen that a person sees. */
  async room(): Promise<{ width: number; height: number }> {
    const sessionId = await this.attach(await this.firstTarget!);
    const expression = '({ width: screen.availWidth, height: screen.availHeight })';
    const { result } = await this.chromium.send<{ result: { value: { width: number; height: number } } }>(
      'Runtime.evaluate',
      { expression, returnByValue: true },
      sessionId,
    );
    return result.value;
  }

  async open(address: string, { width, height }: Placement): Promise<ChromiumWindow> {
    const first = this.firstTarget;
    this.firstTarget = null;
    const targetId = await (first ?? this.createTarget(width, height));
    const { windowId } = await this.chromium.send<{ windowId: number }>('Browser.getWindowForTarget', { targetId });
    const sessionId = await this.attach(targetId);
    const window = new ChromiumWindow(this.chromium, targetId, windowId, sessionId);
    await window.load(this.origin + address);
    return window;
  }

  private async attach(targetId: string): Promise<string> {
    const attach = { targetId, flatten: true };
    return (await this.chromium.send<{ sessionId: string }>('Target.attachToTarget', attach)).sessionId;
  }

  /** The window that Chromium opened by itself. Its page comes by the pipe: everybody can read a start address. */
  private async findTarget(): Promise<string> {
    await this.chromium.send('Target.setDiscoverTargets', { discover: true });
    let page;
    while (!page) {
      const { targetInfos } = await this.chromium.send<{ targetInfos: { type: string; targetId: string }[] }>(
        'Target.getTargets',
      );
      page = targetInfos.find((target) => target.type === 'page');
      if (!page) await sleep(10);
    }
    return page.targetId;
  }

  private async createTarget(width?: number, height?: number): Promise<string> {
    const options = { url: `${this.origin}/boot`, newWindow: true, width, height };
    return (await this.chromium.send<{ targetId: string }>('Target.createTarget', options)).targetId;
  }
}

/** Emits "placed" when a person or the program changed the window, "crashed" for its page, and "closed" once. */
export class ChromiumWindow extends EventEmitter<{ placed: [Placement]; crashed: []; closed: [] }> {
  private turns: Promise<unknown> = Promise.resolve();
  private readonly watch: NodeJS.Timeout;
  private last = '';
  private isUnseen = false;
  private isClosed = false;

  constructor(
    private readonly chromium: Chromium,
    private readonly targetId: string,
    private readonly windowId: number,
    private readonly sessionId: string,
  ) {
    super();
    // The protocol has no event for this.
    this.watch = setInterval(() => void this.look(), LOOK_EVERY);
    chromium.on('Target.targetDestroyed', (target: { targetId: string }) => {
      if (target.targetId === targetId) this.end();
    });
    chromium.on('Target.targetCrashed', (target: { targetId: string }) => {
      if (target.targetId === targetId) this.emit('crashed');
    });
    // Electron asks no person whether a page that refuses may go.
    void chromium.send('Page.enable', {}, sessionId).catch(() => {});
    chromium.on('Page.javascriptDialogOpening', ({ type }: { type: string }, session: string) => {
      if (type !== 'beforeunload' || session !== sessionId) return;
      void chromium.send('Page.handleJavaScriptDialog', { accept: false }, sessionId).catch(() => {});
    });
    chromium.on('gone', () => this.end());
  }

  load(url: string): Promise<unknown> {
    return this.chromium.send('Page.navigate', { url }, this.sessionId);
  }

  reload(): Promise<unknown> {
    return this.chromium.send('Page.reload', {}, this.sessionId);
  }

  chooseFile = (accept: string) => chooseFile(this.chromium, this.sessionId, accept);
  choosePlace = (name: string) => choosePlace(this.chromium, this.sessionId, name);

  place = (placement: Placement): Promise<void> =>
    this.inTurn(async () => {
      // Chromium refuses all else while the window is not in its normal state.
      if (placement.windowState !== 'minimized') await this.endState();
      await this.set(placement);
      await this.look();
    });

  /** In its turn, since it would also bring back a window that is hidden meanwhile. */
  focus = (): Promise<unknown> => this.inTurn(() => this.chromium.send('Page.bringToFront', {}, this.sessionId));

  async close(): Promise<void> {
    await this.chromium.send('Target.closeTarget', { targetId: this.targetId });
  }

  /** The desktop takes a moment. A minimised window may be a maximised one then. */
  private async endState(): Promise<void> {
    const { windowState } = await this.bounds();
    if (windowState === 'normal') return;
    await this.set({ windowState: 'normal' });
    for (let tries = 0; tries < 20 && (await this.bounds()).windowState === windowState; tries++) await sleep(50);
  }

  private set(bounds: Placement): Promise<unknown> {
    return this.chromium.send('Browser.setWindowBounds', { windowId: this.windowId, bounds });
  }

  private async bounds(): Promise<Placement> {
    const { windowId } = this;
    return (await this.chromium.send<{ bounds: Placement }>('Browser.getWindowBounds', { windowId })).bounds;
  }

  private inTurn<T>(step: () => Promise<T>): Promise<T> {
    const turn = this.turns.then(step);
    this.turns = turn.catch(() => {});
    return turn;
  }

  private async look(): Promise<void> {
    const bounds = await this.bounds().catch(() => null);
    const now = JSON.stringify(bounds);
    if (!bounds || now === this.last) return;
    this.last = now;
    this.goOnUnseen(bounds.windowState === 'minimized').catch(() => {});
    this.emit('placed', bounds);
  }

  /** A minimised page would draw no more. In sight it has to hear when the user leaves it, so there nothing is made up. */
  private async goOnUnseen(enabled: boolean): Promise<void> {
    if (enabled === this.isUnseen) return;
    this.isUnseen = enabled;
    await this.chromium.send('Emulation.setFocusEmulationEnabled', { enabled }, this.sessionId);
  }

  private end() {
    clearInterval(this.watch);
    if (!this.isClosed) this.emit('closed');
    this.isClosed = true;
  }
}
