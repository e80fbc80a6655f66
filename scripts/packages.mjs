import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { needToWrite, root, run, Trouble } from './processes.mjs';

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
  const installed = readPackages('node_modules/.package-lock.json');
  const isThere = (name, version) =>
    installed[name].version === version && existsSync(path.join(root, name, 'package.json'));
  return !!installed
    && Object.entries(wanted).every(([name, { version, optional }]) =>
      name === '' || (installed[name] ? isThere(name, version) : optional)
    );
}

export async function installPackages() {
  if (isInstalled()) return;
  needToWrite();
  process.stderr.write('Installing packages ...\n');
  // Without a network, npm would wait for minutes before it says so.
  const patience = ['--prefer-offline', '--fetch-retry-mintimeout=1000', '--fetch-retry-maxtimeout=5000'];
  const install = ['ci', ...patience, '--loglevel=error', '--no-fund', '--no-audit'];
  // npm tells its scripts where it is, so that no shell is needed to find it.
  const npm = process.env.npm_execpath;
  const code =
    await (npm ? run(process.execPath, [npm, ...install], { quiet: true }) : run('npm', install, { quiet: true }));
  if (code !== 0) throw new Trouble('npm could not install the packages: is there a network? Its reason stands above.');
}
