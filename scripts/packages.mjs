import { copyFileSync, existsSync, mkdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import path from 'node:path';
import { needToWrite, root, run, Trouble } from './processes.mjs';

const installed = path.join(root, 'node_modules');

function readPackages(file) {
  try {
    return JSON.parse(readFileSync(path.join(root, file), 'utf8')).packages;
  } catch {
    return null;
  }
}

/** npm keeps a record of what it installed: it has to agree with the lock file, and with what is still there. */
function isInstalled() {
  const wanted = readPackages('package-lock.json');
  const found = readPackages('node_modules/.package-lock.json');
  const isThere = (name, version) =>
    found[name].version === version && existsSync(path.join(root, name, 'package.json'));
  return !!found
    && Object.entries(wanted).every(([name, { version, optional }]) =>
      name === '' || (found[name] ? isThere(name, version) : optional)
    );
}

/**
 * Each start installs into a folder of its own and moves the packages over when they are whole. So two at once do no
 * harm, nor does an npm that goes on for a while after its start was ended. `useBuild` removes what that one leaves.
 */
export async function installPackages() {
  if (isInstalled()) return;
  needToWrite();
  process.stderr.write('Installing packages ...\n');
  const folder = path.join(root, 'dist', `unfinished-${process.pid}`);
  mkdirSync(folder, { recursive: true });
  try {
    for (const file of ['package.json', 'package-lock.json', '.npmrc'])
      copyFileSync(path.join(root, file), path.join(folder, file));
    await installInto(folder);
    moveOver(folder);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

async function installInto(folder) {
  // Without a network, npm would wait for minutes before it says so.
  const patience = ['--prefer-offline', '--fetch-retry-mintimeout=1000', '--fetch-retry-maxtimeout=5000'];
  const install = ['ci', '--prefix', folder, ...patience, '--loglevel=error', '--no-fund', '--no-audit'];
  // npm tells its scripts where it is, so that no shell is needed to find it.
  const npm = process.env.npm_execpath;
  const code =
    await (npm ? run(process.execPath, [npm, ...install], { quiet: true }) : run('npm', install, { quiet: true }));
  if (code !== 0) throw new Trouble('npm could not install the packages: is there a network? Its reason stands above.');
}

function moveOver(folder) {
  const whole = path.join(folder, 'node_modules');
  try {
    renameSync(whole, installed);
  } catch {
    // Older packages stand there, or those of another start that was quicker.
    if (isInstalled()) return;
    renameSync(installed, path.join(folder, 'outdated'));
    renameSync(whole, installed);
  }
}
