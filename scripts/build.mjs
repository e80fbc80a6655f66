import { readdirSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { root, runTool, Trouble } from './processes.mjs';

const sources = ['src', 'stand-ins', 'package-lock.json', ...readdirSync(root).filter((name) => /^vite\..*ts$/.test(name))];

/** Page, bridge script and host, side by side in `folder`. */
export async function build(folder, target = 'stand-in') {
  const env = { LUMIVANE_OUT: folder, LUMIVANE_TARGET: target, NODE_ENV: 'production' };
  const started = new Date();
  const codes = await Promise.all(['vite.config.ts', 'vite.bridge.config.ts', 'vite.host.config.ts'].map((config) =>
    runTool('vite/bin/vite.js', ['build', '--config', config, '--logLevel', 'warn'], { env, quiet: true })));
  if (codes.some((code) => code !== 0)) throw new Trouble('The build failed: its reason stands above.');
  if (!folder.startsWith(root)) linkPackages(folder);
  writeFileSync(marker(folder), started.toISOString());
}

/** Builds only when a source has changed since the last time. */
export async function buildIfChanged(folder) {
  const built = statSync(marker(folder), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  if (sources.some((source) => newest(path.join(root, source)) > built)) await build(folder);
}

const marker = (folder) => path.join(folder, 'built');

/** The host loads native packages, which it finds above its own folder. */
function linkPackages(folder) {
  try {
    symlinkSync(path.join(root, 'node_modules'), path.join(folder, 'node_modules'), 'junction');
  } catch (error) {
    if (error.code !== 'EEXIST') throw error;
  }
}

function newest(file) {
  const stats = statSync(file);
  if (!stats.isDirectory()) return stats.mtimeMs;
  return Math.max(stats.mtimeMs, ...readdirSync(file).map((name) => newest(path.join(file, name))));
}
