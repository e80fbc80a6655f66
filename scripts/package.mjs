import { cpSync, existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { build } from './build.mjs';
import { licencesOfPackages } from './licences.mjs';
import { root } from './processes.mjs';

/** What the host reads from the application's own folder. */
const files = ['resources/icon.png', 'docs/AI_CANVAS2D_PRESET_GUIDE.md'];

/** Native packages are installed for this machine alone, so the result runs on its like. */
export const madeFor = `${process.platform}-${process.arch}`;

const readJson = (file) => JSON.parse(readFileSync(file, 'utf8'));

/**
 * The application as Electron takes it, whole in one folder: what an installer puts beside Electron's own files under the
 * name "app".
 */
export async function packageApplication(folder) {
  rmSync(folder, { recursive: true, force: true });
  await build(folder, 'electron');
  for (const aid of ['.vite', 'node_modules']) rmSync(path.join(folder, aid), { recursive: true, force: true });
  for (const file of files) cpSync(path.join(root, file), path.join(folder, file));
  const { name, productName, version, description, type, dependencies } = readJson(path.join(root, 'package.json'));
  const needed = packagesOf(readFileSync(path.join(folder, 'host/main.js'), 'utf8'));
  for (const inner of withTheirOwn(needed)) copyWhatRuns(path.join(root, inner), path.join(folder, inner));
  writeFileSync(path.join(folder, 'LICENCES.txt'), licencesOfPackages());
  const kept = Object.fromEntries(needed.map((name) => [name, dependencies[name]]));
  const about = { name, productName, version, description, type, main: 'host/main.js', dependencies: kept };
  writeFileSync(path.join(folder, 'package.json'), `${JSON.stringify(about, null, 2)}\n`);
}

/** A native package also brings its sources and tests, and is built for every system. On Windows, drawn text needs a ".dat". */
function copyWhatRuns(from, to) {
  for (const file of readdirSync(from, { recursive: true }).map((name) => name.replaceAll('\\', '/'))) {
    const runs = /\.(?:[cm]?js|json|node|dat)$/.test(file) && !/(?:^|\/)tests?\//.test(file);
    if (runs && (!file.startsWith('prebuilds/') || isForThisSystem(file)))
      cpSync(path.join(from, file), path.join(to, file), { dereference: true });
  }
}

/** In a folder like "linux-x64", "HID-linux-x64" or "darwin-x64+arm64". Electron runs on no Linux with musl. */
function isForThisSystem(file) {
  const [, systems = ''] = file.split('/');
  return systems.split(/[-+]/).includes(process.arch) && systems.includes(`${process.platform}-`)
    && !file.includes('musl');
}

/** The packages that built code loads when it runs. */
function packagesOf(code) {
  const loaded = code.matchAll(/(?:\bfrom |\bimport |\bimport\(|createRequire\(import\.meta\.url\)\()"([^"]+)"/g);
  const names = [...loaded].map(([, name]) => name)
    .filter((name) => !/^(?:node:|\.|electron$)/.test(name));
  return [...new Set(names)];
}

/** The folders of these packages and of all that they need in turn, as far as this machine has them. */
function withTheirOwn(names, from = '', found = new Set()) {
  for (const name of names) {
    const places = [`${from}/node_modules/${name}`, `node_modules/${name}`].map((place) => place.replace(/^\//, ''));
    const folder = places.find((place) => existsSync(path.join(root, place, 'package.json')));
    if (!folder || found.has(folder)) continue;
    found.add(folder);
    const { dependencies, optionalDependencies } = readJson(path.join(root, folder, 'package.json'));
    withTheirOwn(Object.keys({ ...dependencies, ...optionalDependencies }), folder, found);
  }
  return found;
}
