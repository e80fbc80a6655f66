import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { BrowserWindow, windowEvents } from './browserWindow';
import { preventable } from './events';
import { nativeImage } from './nativeImage';
import { run } from './run';

type Offered = 'requestSingleInstanceLock' | 'whenReady' | 'isReady' | 'quit' | 'exit' | 'relaunch' | 'commandLine'
  | 'isPackaged' | 'getVersion' | 'getAppPath' | 'getPath' | 'setAppUserModelId' | 'setLoginItemSettings'
  | 'getFileIcon';

/** An ending that hangs must not keep the process. */
const END_WITHIN = 8000;

class App extends EventEmitter implements Pick<Electron.App, Offered> {
  readonly isPackaged = false;
  readonly switches = new Map<string, string>();
  readonly commandLine = {
    appendSwitch: (name: string, value = '') => void this.switches.set(name, value),
    hasSwitch: (name: string) => this.switches.has(name),
    getSwitchValue: (name: string) => this.switches.get(name) ?? '',
  } as Electron.CommandLine;
  private begun = false;
  private quitting = false;
  private ending = false;

  constructor() {
    super();
    windowEvents.on('created', (window) => this.emit('browser-window-created', {}, window));
    windowEvents.on('closed', () => this.windowClosed());
  }

  /** The start calls this when the host has set itself up. */
  begin(): void {
    this.begun = true;
    this.emit('ready');
  }

  async whenReady(): Promise<void> {
    if (!this.begun) await new Promise<void>((resolve) => this.once('ready', resolve));
  }

  isReady(): boolean {
    return this.begun;
  }

  requestSingleInstanceLock(): boolean {
    return run.instance?.first ?? true;
  }

  /** Closes the windows first; each of them may refuse. */
  quit(): void {
    if (this.quitting) return;
    this.quitting = true;
    const event = preventable();
    this.emit('before-quit', event);
    if (event.defaultPrevented) {
      this.quitting = false;
      return;
    }
    const windows = BrowserWindow.getAllWindows();
    for (const window of windows) window.close();
    void Promise.all(windows.map(({ closing }) => closing)).then(() => this.endUnlessRefused());
  }

  exit(code = 0): void {
    if (this.ending) return;
    this.ending = true;
    for (const window of BrowserWindow.getAllWindows()) window.destroy();
    this.emit('quit', {}, code);
    setTimeout(() => process.exit(code), END_WITHIN).unref();
    void Promise.allSettled(run.endings.map(async (end) => end())).then(() => process.exit(code));
  }

  /** Whoever waits for this process starts what lies in the folder by then; without such a one it starts itself. */
  relaunch(): void {
    if (process.env.LUMIVANE_RESTARTS && process.send) return void process.send('restart');
    const [, ...args] = process.argv;
    process.once('exit', () => {
      spawn(process.execPath, [...process.execArgv, ...args], { detached: true, stdio: 'inherit' }).unref();
    });
  }

  getVersion(): string {
    return (JSON.parse(readFileSync(path.join(this.getAppPath(), 'package.json'), 'utf8')) as { version: string })
      .version;
  }

  /** The nearest folder above the built program that describes it; a build that lies elsewhere is started from there. */
  getAppPath(): string {
    let folder = import.meta.dirname;
    while (!existsSync(path.join(folder, 'package.json'))) {
      if (folder === path.dirname(folder)) return process.cwd();
      folder = path.dirname(folder);
    }
    return folder;
  }

  getPath(name: Parameters<Electron.App['getPath']>[0]): string {
    const folders: Partial<Record<typeof name, string>> = {
      userData: run.dataFolder,
      logs: path.join(run.dataFolder, 'logs'),
      home: os.homedir(),
      temp: os.tmpdir(),
      desktop: path.join(os.homedir(), 'Desktop'),
      documents: path.join(os.homedir(), 'Documents'),
      downloads: path.join(os.homedir(), 'Downloads'),
      exe: process.execPath,
    };
    const folder = folders[name];
    if (!folder) throw new Error(`Failed to get '${name}' path`);
    return folder;
  }

  /** Only Windows groups windows by it. */
  setAppUserModelId(_id: string): void {}

  setLoginItemSettings({ openAtLogin = false }: Electron.Settings): void {
    const file = this.autostartFile();
    if (!openAtLogin) return rmSync(file, { force: true });
    mkdirSync(path.dirname(file), { recursive: true });
    const folder = this.getAppPath();
    // The session that starts it may know another Node.js than the user's terminal, or none.
    const command = [process.execPath, path.join(folder, 'scripts/run.mjs'), 'start'].map(quoted).join(' ');
    writeFileSync(file, `[Desktop Entry]\nType=Application\nName=Lumivane\nPath=${folder}\nExec=${command}\n`);
  }

  getLoginItemSettings(): Pick<Electron.LoginItemSettings, 'openAtLogin'> {
    return { openAtLogin: existsSync(this.autostartFile()) };
  }

  /** Desktops keep no icon for each file that Node.js could ask for. */
  async getFileIcon(_file: string, _options?: Electron.FileIconOptions): Promise<Electron.NativeImage> {
    return nativeImage.createEmpty();
  }

  private windowClosed(): void {
    if (this.quitting || this.ending || BrowserWindow.getAllWindows().length > 0) return;
    if (!this.emit('window-all-closed')) this.quit();
  }

  private endUnlessRefused(): void {
    if (BrowserWindow.getAllWindows().length > 0) {
      this.quitting = false;
      return;
    }
    const event = preventable();
    this.emit('will-quit', event);
    if (event.defaultPrevented) this.quitting = false;
    else this.exit(0);
  }

  private autostartFile(): string {
    return path.join(run.autostartFolder ?? run.dataFolder, 'lumivane.desktop');
  }
}

/** As the entries of desktops want it: escaped for the command, and once more for the file. */
const quoted = (text: string) => `"${text.replace(/["`$\\]/g, '\\$&').replaceAll('\\', '\\\\').replaceAll('%', '%%')}"`;

export const app = new App();
