import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { app } from './app';
import { BrowserWindow } from './browserWindow';
import { profileIsFree } from './chromium';
import { ChromiumScreen } from './chromiumScreen';
import { claimInstance, type SecondStart } from './instance';
import { PageServer } from './pageServer';
import { run } from './run';
import { useRoom } from './system';

export { desktop } from './desktop';

interface Preparation {
  dataFolder: string;
  /** Where the system looks for programs to start at login; in the data folder unless given. */
  autostartFolder?: string;
  /** The Chromium that shows the window; without one the page waits for a browser. */
  chromium?: ChromiumChoice;
  /** Where the page starts, as "/hub"; it decides itself without one. */
  route?: string;
}

interface ChromiumChoice {
  executable: string;
  switches: string[];
  headless: boolean;
}

/** The name is fixed and the port is not: so the page finds what it stored at the last start. */
const ORIGIN = 'http://app.localhost';
/** Below the ports that systems lend to outgoing connections, so that hardly anybody else takes it. */
const somePort = () => 20_000 + Math.floor(Math.random() * 10_000);
const FIRST_SIZE = { width: 1540, height: 960 };
let chosen: ChromiumChoice | undefined;

/** Makes ready what Electron has before a program's first line: the data folder and who owns it. */
export async function prepare({ dataFolder, autostartFolder, chromium, route }: Preparation): Promise<void> {
  makeFolder(dataFolder);
  chosen = chromium;
  run.dataFolder = dataFolder;
  run.autostartFolder = autostartFolder ?? null;
  run.route = route ?? null;
  run.opensForReal = !!chromium && !chromium.headless;
  const start = { argv: process.argv, folder: process.cwd(), program: import.meta.dirname, route };
  const instance = await claimInstance(dataFolder, start, meetSecond);
  run.instance = instance;
  run.endings.push(() => instance.release());
  if (!instance.first)
    return console.warn(
      `The program already runs on ${dataFolder}. ${
        instance.page ? `Its page is at\n  ${instance.page}\nTo` : 'This start only brings it forward: to'
      } plug in other keyboards, close it first.`,
    );

  const server = new PageServer();
  run.server = server;
  run.endings.push(() => server.close());
  server.sourceOf = (id) => BrowserWindow.fromId(id)?.source ?? null;
  server.on('page', (socket, id, address) => {
    const window = BrowserWindow.fromId(id);
    if (window) window.webContents.connect(socket, address);
    else socket.close();
  });
  if (!chromium) return listenAsBefore(server, path.join(dataFolder, 'page-port'));
  await server.listen(0);
  await profileIsFree(profileFolder());
}

/** Only the same program is brought forward: after an update the new one takes the old one's place. */
function meetSecond({ argv, folder, program, route }: SecondStart): string | false {
  const isSame = program === import.meta.dirname;
  if (isSame) {
    if (route) void BrowserWindow.fromId(0)?.loadURL(`${ORIGIN}${run.server!.pathOf()}#${route}`).catch(() => {});
    app.emit('second-instance', {}, argv, folder);
  } else {
    console.warn('Another version of the program was started. This one ends to make room for it.');
    app.quit();
  }
  return isSame && (chosen ? '' : pageAddress(route));
}

/** The host has set itself up and named its switches: the screen opens and the host gets ready. */
export async function begin(): Promise<void> {
  if (chosen) await openScreen(chosen);
  app.begin();
}

/**
 * For its user only, and step by step: where a system refuses new folders, Node.js would try for ever to make them all
 * at once.
 */
function makeFolder(folder: string): void {
  if (existsSync(folder)) return;
  makeFolder(path.dirname(folder));
  mkdirSync(folder, { mode: 0o700 });
}

const profileFolder = () => path.join(run.dataFolder, 'window');

export const isFirst = () => run.instance?.first ?? true;
export const atEnd = (end: () => unknown) => void run.endings.push(end);
export const quit = () => app.quit();
export const adaptPages = (adapt: PageServer['adapt']) => void (run.server!.adapt = adapt);

/** The page's address for a browser; whoever has it is let in. */
export const pageAddress = (route = run.route) =>
  `http://127.0.0.1:${run.server!.port}${run.server!.pathOf()}${route ? `#${route}` : ''}`;

async function openScreen({ executable, switches, headless }: ChromiumChoice): Promise<void> {
  const server = run.server!;
  const hostSwitches = [...app.switches].map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`));
  const screen = new ChromiumScreen({
    executable,
    profile: profileFolder(),
    address: `${ORIGIN}/boot`,
    ...FIRST_SIZE,
    switches: [`--host-resolver-rules=MAP app.localhost:80 127.0.0.1:${server.port}`, ...hostSwitches, ...switches],
  });
  run.screen = screen;
  run.endings.push(() => screen.chromium.close());
  // Without a window there is nothing to measure either: its first page tells why.
  if (!headless) await screen.room().then(useRoom, () => {});
}

/**
 * A browser keeps what a page stores by its port, so the port of the first run is taken each time. Where it is taken
 * the page moves for this run only: what the user has set waits at the old port.
 */
async function listenAsBefore(server: PageServer, file: string): Promise<void> {
  const known = readPort(file);
  try {
    await server.listen(known || somePort());
  } catch {
    if (known) console.warn(movedPage(known));
    await server.listen(0);
  }
  if (!known) writeFileSync(file, String(server.port));
}

const movedPage = (port: number) =>
  `Port ${port} is taken by another program, `
  + 'so your browser shows the page as at its first start. What you have set comes back when that program has ended and this one is started again.';

function readPort(file: string): number {
  try {
    return Number(readFileSync(file, 'utf8')) || 0;
  } catch {
    return 0;
  }
}
