import { flatten } from './trees.mjs';

const field = (text) => (/[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);

/**
 * The texts in Chinese and English side by side, ordered by their keys, which the table itself does not show.
 * @param {{ zh: import('./trees.mjs').Tree; en: import('./trees.mjs').Tree }} trees
 */
export function tableOf({ zh, en }) {
  const columns = [flatten(zh), flatten(en)];
  const keys = [...new Set(columns.flatMap((column) => [...column.keys()]))].sort();
  const rows = keys.map((key) => columns.map((column) => field(String(column.get(key) ?? ''))).join(','));
  return { text: `\uFEFF${['zh-CN,en-US', ...rows].join('\n')}`, rows: rows.length };
}
