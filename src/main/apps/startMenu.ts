import { readdir } from 'node:fs/promises';
import path from 'node:path';
import type { AppEntry } from '@shared/channels';

const DEEPEST = 6;
const SKIP_KEYWORDS = [
  '卸载',
  'uninstall',
  'readme',
  'read me',
  'release note',
  'license',
  '帮助',
  'help',
  'documentation',
];

export type ReadEntry = (shortcutPath: string) => Promise<AppEntry | null>;

/** The user's own folder comes first, so its entries win over those for all users. */
export const startMenuRoots = (env = process.env): string[] =>
  [env.APPDATA, env.PROGRAMDATA].flatMap((folder) =>
    folder ? [path.join(folder, 'Microsoft', 'Windows', 'Start Menu', 'Programs')] : []
  );

const shouldSkipShortcut = (fileName: string) => SKIP_KEYWORDS.some((word) => fileName.toLowerCase().includes(word));

/** Everything below `roots` that starts a program, by name. Shortcuts are read one after another. */
export async function scanStartMenu(roots: string[], readEntry: ReadEntry): Promise<AppEntry[]> {
  const links: string[] = [];
  for (const root of roots) await collectLnkFiles(root, links, 0);

  const byName = new Map<string, AppEntry>();
  for (const link of new Set(links)) {
    const entry = await readEntry(link);
    const key = entry?.name.toLowerCase();
    if (entry && key !== undefined && !byName.has(key)) byName.set(key, entry);
  }
  const { compare } = new Intl.Collator('zh-CN');
  return [...byName.values()].sort((a, b) => compare(a.name, b.name));
}

async function collectLnkFiles(folder: string, links: string[], depth: number): Promise<void> {
  if (depth > DEEPEST) return;
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  for (const entry of entries) {
    const full = path.join(folder, entry.name);
    if (entry.isDirectory()) await collectLnkFiles(full, links, depth + 1);
    else if (entry.isFile() && /\.lnk$/i.test(entry.name) && !shouldSkipShortcut(entry.name)) links.push(full);
  }
}
