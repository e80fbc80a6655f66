/*
 * Builds the program for Electron, checks its types, fetches Electron's binary if it is absent,
 * and hands over to Electron's own starter. Each step throws when it fails, so nothing opens after
 * a failed one.
 */
import { existsSync } from 'node:fs';
import path from 'node:path';
import { build } from './build.mjs';
import { become, root, run, runTool, Trouble } from './processes.mjs';

const electron = path.join(root, 'node_modules/electron');
const oldestNode = [22, 12];

/** The same program in Electron itself, whose binary is not part of its package. */
export async function openInElectron() {
  await build(path.join(root, 'dist/electron'), 'electron');
  if (await runTool('typescript/bin/tsc', ['-p', '.']) !== 0) throw new Trouble('The types do not agree: see above.');
  // Electron's installer writes `path.txt` once the binary is in place, so its absence means that
  // there is still something to fetch.
  if (!existsSync(path.join(electron, 'path.txt'))) await fetchBinary();
  // package.json names the built host.
  become([path.join(electron, 'cli.js'), root], {});
}

async function fetchBinary() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  const builtOnly =
    'The program was built and its types checked, but not opened. "npm start" opens it in a Chromium window.';
  // Compares major and minor as numbers: 22.11 is refused, while 22.12 and 23.0 pass.
  if (major < oldestNode[0] || (major === oldestNode[0] && minor < oldestNode[1])) {
    throw new Trouble(
      `Electron needs Node.js ${oldestNode.join('.')} or newer, this is ${process.versions.node}. ${builtOnly}`,
    );
  }
  const code = await run(process.execPath, [path.join(electron, 'install.js')], { quiet: true });
  if (code !== 0) throw new Trouble(`Electron's binary could not be downloaded. ${builtOnly}`);
}
