/*
 * Gives the program Electron's window calls while a Chromium window, or none at all, does the
 * showing. Calls such as minimize and setBounds go through place, which asks the view for the
 * change; what the window then reports reaches placed, which updates the stored state and emits
 * the events. Without a screen, place hands the request straight to placed. Open windows stand in
 * one map, entered by the constructor and left in destroy, and windowEvents announces both.
 */
import { EventEmitter } from 'node:events';
import path from 'node:path';
import type { ChromiumWindow, Placement } from './chromiumScreen';
import { preventable } from './events';
import type { PageSource } from './pageServer';
import { run } from './run';
import { screen } from './system';
import { WebContents } from './webContents';

type Offered = 'id' | 'loadFile' | 'loadURL' | 'show' | 'hide' | 'isVisible' | 'focus' | 'isFocused' | 'minimize'
  | 'restore' | 'isMinimized' | 'maximize' | 'unmaximize' | 'isMaximized' | 'getBounds' | 'setIgnoreMouseEvents'
  | 'close' | 'destroy' | 'isDestroyed';

/**
 * Keeps the order of creation, so the first entry is the oldest window still open; fromId(0) rests
 * on that.
 */
const windows = new Map<number, BrowserWindow>();
let lastId = 0;

export const windowEvents = new EventEmitter<{ created: [BrowserWindow]; closed: [] }>();

/** A window on the screen of the run, or the mere state of one where somebody else's browser shows the page. */
export class BrowserWindow extends EventEmitter implements Pick<Electron.BrowserWindow, Offered> {
  static getAllWindows(): BrowserWindow[] {
    return [...windows.values()];
  }

  /** 0 stands for the first one. */
  static fromId(id: number): BrowserWindow | null {
    return (id ? windows.get(id) : BrowserWindow.getAllWindows()[0]) ?? null;
  }

  /**
   * Counts from 1, which keeps 0 free for the first window. It stands above webContents because
   * fields are set in order and that one takes the id.
   */
  readonly id = ++lastId;
  readonly webContents = new WebContents(this.id);
  source: PageSource | null = null;
  /** Ends when the window has closed or its page has refused. */
  closing: Promise<void> | null = null;
  /** What a person sees of it; null without a screen. */
  view: Promise<ChromiumWindow | null> | null = null;
  private visible: boolean;
  private minimized = false;
  /** Until the window says so itself, older reports of it may still come in. */
  private hiding = false;
  /** Hidden by the host, and not shown by it since. */
  private away = false;
  private maximized = false;
  private focused = false;
  private destroyed = false;
  private bounds: Electron.Rectangle;

  constructor(private readonly options: Electron.BrowserWindowConstructorOptions = {}) {
    super();
    const { x = 0, y = 0, width = 800, height = 600, show = true } = options;
    this.bounds = { x, y, width, height };
    this.visible = show;
    windows.set(this.id, this);
    this.webContents.once('did-finish-load', () => this.emit('ready-to-show'));
    this.webContents.on('leave', (url: string) => void this.loadURL(url));
    this.webContents.on('reload', () => void this.view?.then((view) => view?.reload()).catch(() => {}));
    // Where somebody else's browser shows the page, that one's tabs are no matter of the program.
    this.webContents.on('stayed', () => void this.view?.then((view) => view && this.close()));
    this.webContents.on('bar-pulled', () => this.maximized && this.unmaximize());
    this.webContents.on('bar-double-clicked', () => (this.maximized ? this.unmaximize() : this.maximize()));
    windowEvents.emit('created', this);
  }

  async loadFile(file: string, { hash }: Electron.LoadFileOptions = {}): Promise<void> {
    const bridgeScript = this.options.webPreferences?.preload ?? null;
    this.source = { folder: path.dirname(path.resolve(file)), file: path.basename(file), bridgeScript };
    const isFirst = BrowserWindow.fromId(0) === this;
    // A hash from the caller wins; the route of the run is for the oldest open window alone.
    const route = hash ?? (isFirst ? run.route : null);
    await this.open(`${run.server?.pathOf(isFirst ? 0 : this.id) ?? '/'}${route ? `#${route}` : ''}`);
  }

  /** Another server's page gets no bridge. */
  async loadURL(url: string): Promise<void> {
    // Without a view yet, the window first opens on /boot, so that there is something to steer to
    // the address.
    const view = await (this.view ?? this.open('/boot'));
    await view?.load(url);
  }

  show(): void {
    this.hiding = false;
    this.visible = true;
    // A minimised window keeps its maximised flag, so it comes back maximised if it was so before.
    if (this.away || this.minimized) this.place({ windowState: this.maximized ? 'maximized' : 'normal' });
    this.away = false;
    this.emit('show');
    this.focus();
  }

  /** Chromium can't hide a window; minimised, a person finds it again. */
  hide(): void {
    // A report from before the minimising may still arrive and must not count as being shown
    // again. A second hide keeps a wait that has begun.
    this.hiding ||= this.visible && !this.minimized;
    // Has to precede place, which without a screen reports back at once: placed then finds a
    // hidden window and emits no minimize.
    this.visible = false;
    this.away = true;
    this.focused = false;
    this.place({ windowState: 'minimized' });
    this.emit('hide');
  }

  focus(): void {
    this.focused = true;
    void this.view?.then((view) => view?.focus()).catch(() => {});
  }

  minimize(): void {
    this.focused = false;
    this.place({ windowState: 'minimized' });
  }

  restore(): void {
    this.place({ windowState: this.minimized && this.maximized ? 'maximized' : 'normal' });
  }

  maximize(): void {
    this.place({ windowState: 'maximized' });
  }

  unmaximize(): void {
    this.place({ windowState: 'normal' });
  }

  setBounds({ x, y, width, height }: Partial<Electron.Rectangle>): void {
    this.place({ left: x, top: y, width, height });
  }

  getBounds = () => this.bounds;
  isVisible = () => this.visible;
  isFocused = () => this.focused;
  isMinimized = () => this.minimized;
  isMaximized = () => this.maximized;
  isDestroyed = () => this.destroyed;
  /** The mouse can't pass through a Chromium window. */
  setIgnoreMouseEvents(_ignore: boolean, _options?: Electron.IgnoreMouseEventsOptions): void {}

  close(): void {
    if (this.destroyed) return;
    const event = preventable();
    this.emit('close', event);
    if (event.defaultPrevented) return;
    // A second close joins the question already put to the page. The field is cleared even after a
    // refusal, so that the page can be asked again later; quit in App waits for this promise and
    // then counts the windows left.
    this.closing ??= this.webContents.mayUnload().then((may) => {
      this.closing = null;
      if (may) this.destroy();
    });
  }

  destroy(): void {
    if (this.destroyed) return;
    // Set first, since closing the view makes it emit "closed", which calls destroy again.
    this.destroyed = true;
    // Must happen before the closed events: App counts the remaining windows when it hears of one.
    windows.delete(this.id);
    this.webContents.destroy();
    void this.view?.then((view) => view?.close()).catch(() => {});
    this.emit('closed');
    windowEvents.emit('closed');
  }

  private open(address: string): Promise<ChromiumWindow | null> {
    const { width, height } = this.bounds;
    this.view = run.screen?.open(address, { width, height }) ?? Promise.resolve(null);
    return this.view.then((view) => {
      view?.on('placed', (placement) => this.placed(placement)).once('closed', () => this.destroy());
      view?.on('crashed', () => this.webContents.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 }));
      if (view && !this.fits(this.bounds)) this.fillScreen();
      return view;
    });
  }

  private place(placement: Placement): void {
    if (this.destroyed) throw new TypeError('Object has been destroyed');
    const shown = this.view ?? Promise.resolve(null);
    // With no window to report back, the request itself is the report. One that names no state, as
    // from setBounds, counts as normal.
    if (run.screen) void shown.then((view) => view?.place(placement)).catch(() => {});
    else this.placed({ ...placement, windowState: placement.windowState ?? 'normal' });
  }

  /** The window is now like this, whoever did it. */
  private placed({ left: x, top: y, width, height, windowState }: Placement): void {
    const minimized = windowState === 'minimized';
    // After hide, a normal report is stale until a minimised one has confirmed the hiding. A
    // normal one after that means the window was brought back, so it counts as shown.
    if (!this.visible) {
      if (minimized) this.hiding = false;
      if (minimized || this.hiding) return;
      this.visible = true;
      this.emit('show');
    }
    if (minimized !== this.minimized) {
      this.minimized = minimized;
      this.emit(minimized ? 'minimize' : 'restore');
    }
    // Size and maximised flag stay as they were, for the window to return to.
    if (minimized) return;
    const { width: oldWidth, height: oldHeight } = this.bounds;
    this.bounds = { ...this.bounds, ...defined({ x, y, width, height }) };
    const maximized = windowState === 'maximized';
    if (maximized !== this.maximized) {
      this.maximized = maximized;
      this.emit(maximized ? 'maximize' : 'unmaximize');
    }
    // Once for each new size: a screen may be too small for it.
    const resized = this.bounds.width !== oldWidth || this.bounds.height !== oldHeight;
    if (windowState === 'normal' && resized) this.keepLeastSize();
  }

  /** Made smaller, it is all in sight. */
  private fillScreen(): void {
    const { width, height } = screen.getPrimaryDisplay().workAreaSize;
    // The smaller size comes before maximising, so that unmaximising leads to one that fits: 1366
    // by 768 gives 1229 by 691.
    this.place({ width: Math.round(width * 0.9), height: Math.round(height * 0.9) });
    this.maximize();
  }

  /** The system puts a bar of its own above it, which needs room too. */
  private fits({ width, height }: Electron.Size): boolean {
    const room = screen.getPrimaryDisplay().workAreaSize;
    return width < room.width && height < room.height;
  }

  private keepLeastSize(): void {
    const { minWidth = 0, minHeight = 0 } = this.options;
    const { width, height } = this.bounds;
    // If even the least size does not fit, nothing is forced. Otherwise a window of 700 by 650
    // with a least size of 900 by 600 becomes 900 by 650.
    if ((width >= minWidth && height >= minHeight) || !this.fits({ width: minWidth, height: minHeight })) return;
    this.place({ width: Math.max(width, minWidth), height: Math.max(height, minHeight) });
  }
}

/**
 * Drops values that were not given, which would otherwise overwrite known bounds with undefined: a
 * width of 900 alone turns 800 by 600 into 900 by 600.
 */
const defined = <T extends object>(record: T) =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Partial<T>;
