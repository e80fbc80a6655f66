import { spawnSync } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { modulesOf } from './i18n/modules.mjs';
import { resources, root } from './i18n/resources.mjs';
import { readRows } from './i18n/spreadsheet.mjs';
import { translate } from './i18n/translate.mjs';

/**
 * Writes the Spanish texts anew from the table that translators have filled in. It trims them, and gives what reads the
 * same in Chinese and English one text: look at the difference before you commit.
 */
const [spreadsheet] = process.argv.slice(2);
if (!spreadsheet) {
  console.error('Usage: node scripts/import-i18n-from-xlsx.mjs path/to/i18n-translations.xlsx');
  process.exit(1);
}

const { tree, keys, matched, fallback, missing, torn } = translate(dump(), readTable());
const folder = path.join(resources, 'es-ES');
mkdirSync(folder, { recursive: true });
for (const [file, source] of modulesOf(tree)) writeFileSync(path.join(folder, file), source);
for (const key of torn)
  console.warn(`${key} stays untranslated: its translation has another number of parts between commas.`);
console.log(`Imported ${keys} keys -> ${folder}`);
console.log(`Matched by zh-CN: ${matched}, fallback en-US: ${fallback}, missing: ${missing}`);
// Written as every other source, so that the difference shows changed texts alone.
await import('./format.mjs');

function readTable() {
  try {
    return readRows(spreadsheet);
  } catch (error) {
    console.error(error.message);
    process.exit(1);
  }
}

/** @returns {Parameters<typeof translate>[0]} */
function dump() {
  const tool = path.join(root, 'scripts/dump-i18n-resources.mjs');
  const { error, status, stdout, stderr } = spawnSync(process.execPath, [tool], {
    cwd: root,
    encoding: 'utf8',
    maxBuffer: 2 ** 26,
  });
  if (error)
    throw new Error(`${process.execPath} could not be run to read the texts: ${error.message}`, { cause: error });
  process.stderr.write(stderr);
  if (status !== 0) throw new Error(`The texts could not be read: ${tool} ended with ${status}`);
  return JSON.parse(stdout);
}
