/*
 * Puts the Chinese and English texts into one CSV table under `docs` and reports how many rows it
 * has.
 */
import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { readTrees, root } from './i18n/resources.mjs';
import { tableOf } from './i18n/table.mjs';

/** Writes the table that translators extend with a column of their own. */
const docs = path.join(root, 'docs');
const table = path.join(docs, 'i18n-translations.csv');
const fresh = `${table}.tmp`;

const { text, rows } = tableOf(await readTrees());
mkdirSync(docs, { recursive: true });
// Written beside the table first, so a table that can't be replaced stays whole and the new one is
// still there to be used.
writeFileSync(fresh, text);
try {
  renameSync(fresh, table);
} catch {
  console.warn(`Could not replace ${table} (file may be open). Wrote ${fresh} instead.`);
}
console.log(`Exported ${rows} rows → ${table}`);
