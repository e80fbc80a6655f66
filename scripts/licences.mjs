import { existsSync, readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { root, Trouble } from './processes.mjs';

const isLicence = (file) =>
  /^(?:licen[cs]e|copying|copyright|notice|authors)[\w-]*(?:\.txt|\.md)?$/i.test(path.basename(file));

const noticesOfParts = 'resources/built-in-licences.txt';
const readNotices = () => readFileSync(path.join(root, noticesOfParts), 'utf8').trim();

/** What the makers of all that is built into the program ask to go along with each copy, as one text. */
export function licencesOfPackages() {
  const { packages } = JSON.parse(readFileSync(path.join(root, 'package-lock.json'), 'utf8'));
  const shipped = Object.entries(packages).filter(([folder, { dev }]) =>
    folder && !dev && existsSync(path.join(root, folder))
  );
  const texts = shipped.map(([folder, { version, license }]) => {
    const name = folder.slice(folder.lastIndexOf('node_modules/') + 'node_modules/'.length);
    return [`${name} ${version} (${license})`, ...licencesIn(path.join(root, folder))].join('\n\n');
  });
  return [...texts, readNotices()].map((text) => `${'='.repeat(80)}\n${text}`).join('\n\n');
}

/** Some packages hold the sources of a library with a licence of its own. */
function licencesIn(folder) {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && isLicence(entry.name))
    .map((entry) => path.join(entry.parentPath, entry.name));
  const texts = files.filter((file) => !path.relative(folder, file).includes('node_modules'))
    .map((file) => readFileSync(file, 'utf8').trim());
  const parts = path.join(folder, 'sbom.cdx.json');
  return existsSync(parts) ? [...texts, listParts(JSON.parse(readFileSync(parts, 'utf8')).components)] : texts;
}

/** A built library may tell what is in it, but brings no notice of that. Apache-2.0 asks for none, only for its own text. */
export function listParts(components) {
  const noticed = [...readNotices().matchAll(/^([\w, -]+): /gm)].flatMap(([, names]) => names.split(', '));
  const parts = components.filter(({ type }) => type !== 'file').map(({ name, version, licenses = [] }) => {
    const licence = licenses.map(({ expression, license }) => expression ?? license.id).join(' AND ');
    const isCovered = noticed.includes(name) || (licence.includes('Apache-2.0') && !licence.includes(' AND '));
    return { about: `${name} ${version}${licence && ` (${licence})`}`, isCovered };
  });
  const lacking = parts.filter(({ isCovered }) => !isCovered).map(({ about }) => about);
  if (lacking.length > 0) {
    throw new Trouble(
      `A built library holds parts without a notice: ${lacking.join(', ')}. Write "NAME: its copyright" for each into `
        + `${noticesOfParts}, above the text of its licence, and that text too if it is not there yet.`,
    );
  }
  return ['Built from these, whose notices stand at the end:', ...parts.map(({ about }) => about)].join('\n');
}
