import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import os from 'node:os';
import path from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { spawnProgram, startHost } from './harness';
import { scenario } from './scenario';
import { desktopOf, inWindow, pageOf } from './window';

const folders: string[] = [];
const newFolder = () => {
  folders.push(mkdtempSync(path.join(os.tmpdir(), 'lumivane-test-')));
  return folders.at(-1)!;
};
afterAll(() => folders.forEach((folder) => rmSync(folder, { recursive: true, force: true })));

test('a second start brings the first window forward and ends', async () => {
  const data = newFolder();
  const first = await inWindow(data);
  const desktop = desktopOf(first);
  await expect.poll(async () => (await desktop.look()).window?.visible).toBe(true);
  await desktop.click('Hide Window');
  await expect.poll(async () => (await desktop.look()).window?.visible).toBe(false);

  const second = spawnProgram(['--no-window', '--data', data]);
  const [code] = await once(second, 'exit');
  expect(code).toBe(0);
  expect((await desktop.look()).window).toMatchObject({ visible: true, focused: true });
  await first.end();
});

test('the window keeps what its page stored, also after the program was killed', async () => {
  const data = newFolder();
  const first = await inWindow(data);
  await (await pageOf(data)).evaluate(() => localStorage.setItem('kept', 'yes'));
  await first.end();

  const second = await inWindow(data);
  expect(await (await pageOf(data)).evaluate(() => localStorage.getItem('kept'))).toBe('yes');
  second.process.kill('SIGKILL');
  await once(second.process, 'exit');

  const third = await inWindow(data);
  expect(await (await pageOf(data)).evaluate(() => localStorage.getItem('kept'))).toBe('yes');
  await third.end();
});

scenario('a browser keeps what the page stored', {}, async (app) => {
  await app.page.evaluate(() => localStorage.setItem('kept', 'yes'));
  await app.restart();
  expect(await app.page.evaluate(() => localStorage.getItem('kept'))).toBe('yes');
});

test('a taken port moves the page and says so', async () => {
  const data = newFolder();
  const first = await startHost(['--data', data]);
  await first.end();
  const other = createServer().listen(Number(new URL(first.page).port), '127.0.0.1');
  await once(other, 'listening');

  const program = spawnProgram(['--no-window', '--data', data]);
  const [warning] = await once(program.stderr!, 'data');
  expect(String(warning)).toContain('is taken by another program');
  const [line] = await once(program.stdout!, 'data');
  expect((await fetch(JSON.parse(String(line)).page, { redirect: 'manual' })).status).toBe(302);
  program.kill('SIGTERM');
  await once(program, 'exit');
  other.close();
});

scenario('the page closes the window, and the program ends', {}, async (app) => {
  await app.page.evaluate(() => window.windowBridge!.close());
  await app.ended();
});

test.each([
  ['an option that does not exist', ['--keybord', '12924'], /--keybord[^]*--keyboard ID/],
  ['a keyboard that does not exist', ['--keyboard', '1'], /No virtual keyboard 1/],
  ['a data folder that cannot be made', ['--data', '/proc/lumivane'], /could not start: .*\/proc/],
])('%s is explained', async (_, args, reason) => {
  const program = spawnProgram(['--no-window', ...args]);
  const [text] = await once(program.stderr!, 'data');
  expect(String(text)).toMatch(reason);
  expect(await once(program, 'exit')).toEqual([1, null]);
});
