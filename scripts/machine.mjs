import { accessSync, constants, existsSync, readdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { root, run, Trouble } from './processes.mjs';

const isLinux = process.platform === 'linux';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'];
const usualPlaces = [
  '/usr/bin/chromium',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
];

const onPath = (name) =>
  (process.env.PATH ?? '').split(path.delimiter).map((folder) => path.join(folder, name)).find(canRun);

function canRun(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** The CHROMIUM setting comes first. */
export function findChromium() {
  const chosen = process.env.CHROMIUM;
  if (chosen && !canRun(chosen) && !onPath(chosen))
    throw new Trouble(`The setting CHROMIUM names ${chosen}, which is no program.`);
  if (chosen) return chosen;
  return names.map(onPath).find(Boolean) ?? usualPlaces.find(canRun) ?? null;
}

const headless = 'chromium-headless-shell';

/** The same browser without its own windows needs less than half of the time for a page. */
export const findHeadlessChromium = () => onPath(headless) ?? findChromium();

/** Real keyboards are reached through libusb. */
function hasLibusb() {
  if (!isLinux) return true;
  const folders = ['/lib', '/usr/lib', '/lib64', '/usr/lib64', '/usr/local/lib'];
  const inner = folders.flatMap((folder) =>
    (existsSync(folder) ? readdirSync(folder) : [])
      .filter((name) => name.endsWith('-linux-gnu')).map((name) => path.join(folder, name))
  );
  return [...folders, ...inner].some((folder) => existsSync(path.join(folder, 'libusb-1.0.so.0')));
}

/** A screen without a display, a small window manager, and hands for mouse and keys. */
const virtualDesktop = ['xvfb', 'openbox', 'xdotool'];
export const canOpenVirtualDesktop = () => ['Xvfb', 'openbox', 'xdotool'].every(onPath);

const canInstall = () => isLinux && process.getuid?.() === 0 && !!onPath('apt-get');

/** Most tests go without them, and not every system has them: each is asked for once. */
export async function installForTests() {
  if (!onPath(headless)) await installOnce('headless-chromium', [headless]);
  if (!canOpenVirtualDesktop()) await installOnce('virtual-desktop', virtualDesktop);
}

async function installOnce(name, packages) {
  const asked = path.join(root, 'node_modules', `.asked-for-${name}`);
  if (!canInstall() || existsSync(asked)) return;
  writeFileSync(asked, '');
  await install(packages);
}

/**
 * Installs what the program needs of the system, or says how.
 * @param {{ browser: boolean }} needs
 * @returns {Promise<string | null>} the Chromium
 */
export async function prepareMachine({ browser }) {
  const missing = [];
  if (browser && !findChromium()) missing.push('chromium', 'fonts-noto-core');
  if (!hasLibusb()) missing.push('libusb-1.0-0');
  if (missing.length === 0) return findChromium();

  if (canInstall()) await install(missing);
  if (!hasLibusb()) process.stderr.write('Real keyboards need libusb: sudo apt-get install libusb-1.0-0\n');
  if (browser && !findChromium()) throw new Trouble(howToGetChromium);
  return findChromium();
}

const howToGetChromium =
  `Chromium is missing. ${isLinux ? 'Install it with "sudo apt-get install chromium"' : 'Install Chrome or Chromium'}, `
  + 'or name one in the setting CHROMIUM, then start again.';

async function install(packages) {
  process.stderr.write(`Installing ${packages.join(', ')} ...\n`);
  const apt = (...args) => run('apt-get', ['-o', 'DPkg::Lock::Timeout=300', '-qq', ...args], {
    env: { DEBIAN_FRONTEND: 'noninteractive' },
    quiet: true,
  });
  await apt('update');
  if (await apt('install', '-y', '--no-install-recommends', ...packages) !== 0) {
    process.stderr.write(`apt-get could not install ${packages.join(', ')}: its reason stands above.\n`);
  }
}
