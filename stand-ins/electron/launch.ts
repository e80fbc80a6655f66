import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { app } from './app';
import { BrowserWindow } from './browserWindow';
import { profileIsFree } from './chromium';
import { ChromiumScreen } from './chromiumScreen';
import { claimInstance } from './instance';
import { PageServer } from './pageServer';
import { run } from './run';

export { desktop } from './desktop';

export interface Preparation {
  dataFolder: string;
  /** Where the system looks for programs to start at login; in the data folder unless given. */
  autostartFolder?: string;
  /** The Chromium that shows the window; without one the page waits for a browser. */
  chromium?: ChromiumChoice;
}

interface ChromiumChoice {
  executable: string;
  switches: string[];
  headless: boolean;
}

/** The name is fixed and the port is not: so the page finds what it stored at the last start. */
const ORIGIN = 'http://app.localhost';
const FIRST_SIZE = { width: 1540, height: 960 };
let chosen: ChromiumChoice | undefined;

/** Makes ready what Electron has before a program's first line: the data folder and who owns it. */
export async function prepare({ dataFolder, autostartFolder, chromium }: Preparation): Promise<void> {
  makeFolder(dataFolder);
  chosen = chromium;
  run.dataFolder = dataFolder;
  run.autostartFolder = autostartFolder ?? null;
  run.opensForReal = !!chromium && !chromium.headless;
  const instance = await claimInstance(dataFolder, ({ argv, folder }) => app.emit('second-instance', {}, argv, folder));
  run.instance = instance;
  run.endings.push(() => instance.release());
  if (!instance.first) return;

  const server = new PageServer();
  run.server = server;
  run.endings.push(() => server.close());
  server.sourceOf = (id) => BrowserWindow.fromId(id)?.source ?? null;
  server.on('page', (socket, id, origin) => {
    const window = BrowserWindow.fromId(id);
    if (window) window.webContents.connect(socket, `${origin}/`);
    else socket.close();
  });
  if (!chromium) return listenAsBefore(server, path.join(dataFolder, 'page-port'));
  await server.listen(0);
  await profileIsFree(profileFolder());
}

/** The host has set itself up and named its switches: the screen opens and the host gets ready. */
export function begin(): void {
  if (chosen) openScreen(chosen);
  app.begin();
}

/** Step by step: where a system refuses new folders, Node.js would try for ever to make them all at once. */
function makeFolder(folder: string): void {
  if (existsSync(folder)) return;
  makeFolder(path.dirname(folder));
  mkdirSync(folder);
}

const profileFolder = () => path.join(run.dataFolder, 'window');

export const isFirst = () => run.instance?.first ?? true;
export const atEnd = (end: () => unknown) => void run.endings.push(end);
export const quit = () => app.quit();
export const adaptPages = (adapt: PageServer['adapt']) => void (run.server!.adapt = adapt);

/** The page's address for a browser; it signs the browser in. */
export function pageAddress(): string {
  const { port, secret } = run.server!;
  return `http://127.0.0.1:${port}/enter?key=${secret}`;
}

function openScreen({ executable, switches }: ChromiumChoice): void {
  const server = run.server!;
  const hostSwitches = [...app.switches].map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`));
  const screen = new ChromiumScreen({
    executable,
    profile: profileFolder(),
    address: `${ORIGIN}/boot`,
    ...FIRST_SIZE,
    switches: [`--host-resolver-rules=MAP app.localhost:80 127.0.0.1:${server.port}`, ...hostSwitches, ...switches],
  }, server.cookie);
  run.screen = screen;
  run.endings.push(() => screen.chromium.close());
}

/** A browser keeps what a page stores by its port, so the port of the last run is taken again. */
async function listenAsBefore(server: PageServer, file: string): Promise<void> {
  const last = readPort(file);
  try {
    await server.listen(last);
  } catch {
    console.warn(`Port ${last} is taken by another program. The page moves, so your browser shows it as at its first start.`);
    await server.listen(0);
  }
  writeFileSync(file, String(server.port));
}

function readPort(file: string): number {
  try {
    return Number(readFileSync(file, 'utf8')) || 0;
  } catch {
    return 0;
  }
}
