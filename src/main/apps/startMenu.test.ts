import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type ReadEntry, scanStartMenu, startMenuRoots } from './startMenu';

let folder: string;
let roots: string[];

beforeEach(() => {
  folder = fs.mkdtempSync(path.join(os.tmpdir(), 'menu-'));
  roots = startMenuRoots({ APPDATA: path.join(folder, 'user'), PROGRAMDATA: path.join(folder, 'all') });
});
afterEach(() => fs.rmSync(folder, { recursive: true }));

function add(root: number, file: string): void {
  const full = path.join(roots[root], file);
  fs.mkdirSync(path.dirname(full), { recursive: true });
  fs.writeFileSync(full, '');
}

const readEntry: ReadEntry = async (shortcutPath) => {
  const name = path.basename(shortcutPath, path.extname(shortcutPath));
  return name === 'Broken' ? null : { id: shortcutPath, name, shortcutPath, targetPath: shortcutPath, icon: null };
};

test("finds each program once, the user's own first, in Chinese order", async () => {
  const names = ['Zed.lnk', '微信.lnk', 'abc.LNK', 'Chrome.lnk', '百度.lnk', '1Password.lnk', 'Broken.lnk'];
  for (const name of names) add(0, name);
  for (const name of ['CHROME.lnk', 'notes.txt']) add(1, name);
  const found = await scanStartMenu(roots, readEntry);
  expect(found.map(({ name }) => name)).toEqual(['1Password', '百度', '微信', 'abc', 'Chrome', 'Zed']);
});

test('leaves out helpers by their own name and what lies deeper than six folders', async () => {
  for (const name of ['Helpdesk.lnk', 'Uninstall X.lnk', '卸载.lnk', 'Help/Reader.lnk']) add(0, name);
  add(1, '1/2/3/4/5/6/Six.lnk');
  add(1, '1/2/3/4/5/6/7/Seven.lnk');
  expect((await scanStartMenu(roots, readEntry)).map(({ name }) => name)).toEqual(['Reader', 'Six']);
});

test('a folder that is missing or not named is skipped', async () => {
  expect(startMenuRoots({})).toEqual([]);
  expect(await scanStartMenu(roots, readEntry)).toEqual([]);
});
