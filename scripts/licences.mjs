import { existsSync, readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { root } from './processes.mjs';

const isLicence = (file) => /^(?:licen[cs]e|copying|copyright|notice)[\w-]*(?:\.txt|\.md)?$/i.test(path.basename(file));

/** What the makers of all that is built into the program ask to go along with each copy, as one text. */
export function licencesOfPackages() {
  const { packages } = JSON.parse(readFileSync(path.join(root, 'package-lock.json'), 'utf8'));
  const shipped = Object.entries(packages).filter(([folder, { dev }]) =>
    folder && !dev && existsSync(path.join(root, folder))
  );
  return shipped.map(([folder, { version, license }]) => {
    const name = folder.slice(folder.lastIndexOf('node_modules/') + 'node_modules/'.length);
    return [`${'='.repeat(80)}\n${name} ${version} (${license})`, ...licencesIn(path.join(root, folder))].join('\n\n');
  }).join('\n\n');
}

/** Built libraries come without the notice of what is in them. */
const noticeFor = (folder) =>
  folder.includes('@napi-rs/canvas-')
    ? [readFileSync(path.join(root, 'resources/skia-licence.txt'), 'utf8').trim()]
    : [];

/** Some packages hold the sources of a library with a licence of its own. */
function licencesIn(folder) {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && isLicence(entry.name))
    .map((entry) => path.join(entry.parentPath, entry.name));
  const texts = files.filter((file) => !path.relative(folder, file).includes('node_modules'))
    .map((file) => readFileSync(file, 'utf8').trim());
  return [...texts, ...noticeFor(folder)];
}
