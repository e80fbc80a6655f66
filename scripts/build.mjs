import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, statSync, symlinkSync } from 'node:fs';
import path from 'node:path';
import { currentBuild } from './builds.mjs';
import { needToWrite, root, runTool, Trouble } from './processes.mjs';

const sources = [
  'src',
  'stand-ins',
  'package-lock.json',
  ...readdirSync(root).filter((name) => /^vite\..*ts$/.test(name)),
];

/** Page, bridge script and host, side by side in `folder`. */
export async function build(folder, target = 'stand-in') {
  needToWrite();
  const env = { LUMIVANE_OUT: folder, LUMIVANE_TARGET: target, NODE_ENV: 'production' };
  const codes = await Promise.all(
    ['vite.config.ts', 'vite.bridge.config.ts', 'vite.host.config.ts'].map((config) =>
      runTool('vite/bin/vite.js', ['build', '--config', config, '--logLevel', 'warn'], { env, quiet: true })
    ),
  );
  if (codes.some((code) => code !== 0)) throw new Trouble('The build failed: its reason stands above.');
  if (!folder.startsWith(root + path.sep)) linkPackages(folder);
}

/** Builds only when nobody has built the same before. */
export const buildIfChanged = (out) => currentBuild(out, fingerprint, build);

/** The host loads native packages, which it finds above its own folder. */
function linkPackages(folder) {
  try {
    symlinkSync(path.join(root, 'node_modules'), path.join(folder, 'node_modules'), 'junction');
  } catch (error) {
    if (error.code !== 'EEXIST') throw error;
  }
}

/** Of everything that a build reads: the files, and the hosts that the page's policy lets in. */
function fingerprint() {
  const hash = createHash('sha256');
  const hosts = Object.entries(process.env).filter(([name]) => /^LUMIVANE_\w+_HOSTS$/.test(name));
  hash.update(JSON.stringify(hosts.sort()));
  for (const source of sources) addFile(hash, source);
  return hash.digest('hex').slice(0, 16);
}

function addFile(hash, name) {
  const file = path.join(root, name);
  if (statSync(file).isDirectory()) {
    for (const inner of readdirSync(file).sort()) addFile(hash, `${name}/${inner}`);
    return;
  }
  const content = readFileSync(file);
  hash.update(`${name}\0${content.length}\0`).update(content);
}
