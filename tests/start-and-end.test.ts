/*
 * Runs the program as a process of its own and checks how it starts, ends and keeps its data. Most
 * tests give it a fresh data folder, and starting again on the same folder shows what a second
 * start does, what survives an end or a kill, and which port the page gets. The scenarios do the
 * same through the shared harness, and the last table covers starts that must fail with an
 * explanation.
 */
import { once } from 'node:events';
import { cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import os from 'node:os';
import path from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { spawnProgram, startHost } from './harness';
import { holds, placeOf, REMAP_PAGE, RemapPage } from './remapPage';
import { scenario } from './scenario';
import { stored } from './support/database';
import { desktopOf, inWindow, pageOf } from './window';

const KEY_A = 4;
const folders: string[] = [];
const newFolder = () => {
  folders.push(mkdtempSync(path.join(os.tmpdir(), 'lumivane-test-')));
  return folders.at(-1)!;
};
// Runs once after all tests, so a test can start several programs on one folder.
afterAll(() => folders.forEach((folder) => rmSync(folder, { recursive: true, force: true })));

test('a second start brings the first window forward, to the place that it asks for, and ends', async () => {
  // Longer than a socket's name may be.
  const data = path.join(newFolder(), 'data'.repeat(25));
  mkdirSync(data);
  const first = await inWindow(data);
  const desktop = desktopOf(first);
  // Chromium's window is in sight before the program shows it.
  await expect.poll(async () => (await desktop.look()).window?.focused).toBe(true);
  // Hidden only once it has the focus; otherwise the program's own first showing could undo the
  // hiding.
  await desktop.click('Hide Window');
  await expect.poll(async () => (await desktop.look()).window?.visible).toBe(false);

  const second = spawnProgram(['--no-window', '--studio', '--data', data]);
  const [code] = await once(second, 'exit');
  expect(code).toBe(0);
  // Looked at once, without polling: the window must be in front by the time the second program
  // has ended.
  expect((await desktop.look()).window).toMatchObject({ visible: true, focused: true });
  await expect.poll(async () => (await pageOf(data)).url()).toMatch(/#\/login$/);
  await first.end();
});

test('a second start tells where the page is that no window shows; another version takes its place', async () => {
  const data = newFolder();
  const first = await startHost(['--data', data]);
  // Something that isn't a start request reaches the socket first. The first program must get over
  // it and still answer the real second start below.
  const stranger = connect(path.join(data, 'instance.sock')).end('no start at all');
  await once(stranger, 'close');
  const again = spawnProgram(['--data', data]);
  let said = '';
  again.stderr!.on('data', (text) => (said += text));
  // Unlike exit, close comes after the output streams have ended, so said is complete.
  await once(again, 'close');
  expect(said).toContain(first.page);

  const other = path.join(process.env.LUMIVANE_OUT!, 'other');
  // The copy lies inside the build folder, so the parts are copied one by one; the whole folder
  // would be copied into itself. Started from there, the program counts as another version.
  for (const part of ['host', 'page', 'bridge']) {
    cpSync(path.join(process.env.LUMIVANE_OUT!, part), path.join(other, part), { recursive: true });
  }
  const second = await startHost(['--data', data], { LUMIVANE_OUT: other });
  expect(await first.ended).toBe(0);
  // The newcomer takes over the port as well, so the page's address stays valid.
  expect(new URL(second.page).port).toBe(new URL(first.page).port);
  await second.end();
});

test('a page whose process has died comes back', async () => {
  const data = newFolder();
  const host = await inWindow(data);
  const page = await pageOf(data);
  const crashed = page.waitForEvent('crash');
  const session = await page.context().newCDPSession(page);
  // The process dies before it can answer, so the call isn't awaited and its failure is swallowed.
  // The crash event, listened for beforehand, tells when it has happened.
  session.send('Page.crash').catch(() => {});
  await crashed;
  // The page is looked up anew, and an answer from the bridge shows that it works again and isn't
  // merely open.
  expect(await (await pageOf(data)).evaluate(() => window.hidBridge!.listDevices())).toEqual([]);
  await host.end();
});

test('the person before the window chooses a file', async () => {
  const data = newFolder();
  const host = await inWindow(data);
  const page = await pageOf(data);
  const session = await page.context().newCDPSession(page);
  await session.send('Page.enable');
  await session.send('Page.setInterceptFileChooserDialog', { enabled: true });
  // Must be in place before pickFile is called, which waits for a choice. The intercepted dialog
  // never opens; the handler puts a file that surely exists, the running Node binary, into the
  // input instead.
  session.on(
    'Page.fileChooserOpened',
    ({ backendNodeId }) => void session.send('DOM.setFileInputFiles', { files: [process.execPath], backendNodeId }),
  );
  const picked = await page.evaluate(() => window.appsBridge!.pickFile());
  expect(picked).toMatchObject({ success: true, entry: { targetPath: process.execPath } });
  await host.end();
});

test('the window keeps what its page stored, also after the program was killed', async () => {
  const data = newFolder();
  const first = await inWindow(data);
  await (await pageOf(data)).evaluate(() => localStorage.setItem('kept', 'yes'));
  await first.end();

  // The folder may come from another computer, where the program was killed.
  symlinkSync('elsewhere-1', path.join(data, 'window/SingletonLock'));
  const second = await inWindow(data);
  expect(await (await pageOf(data)).evaluate(() => localStorage.getItem('kept'))).toBe('yes');
  // SIGKILL leaves no chance to tidy up, so the third start meets whatever the second left behind.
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

scenario('a virtual keyboard keeps what was set, and its profile, also when the program is killed', {
  keyboards: ['12924'],
  route: REMAP_PAGE,
}, async (app) => {
  const remap = new RemapPage(app.page);
  for (const [name, usage, killed] of [['F5', 0x3e, false], ['F6', 0x3f, true]] as const) {
    await remap.cap(name).click();
    await remap.key('KeyA').click();
    // The program is stopped only after the page has reported the change; before that, the key
    // might not have been written.
    await remap.told('Key updated');
    await app.restart({ killed });
    // The place is found in the factory table, which remapping doesn't touch, so F5 is still found
    // though it now types A.
    await holds(app, '17', await placeOf(app, usage), [0x10, 0, KEY_A]);
  }
  // Two changes and two restarts must not add up to several profiles of the same keyboard.
  expect(await stored(app.page, 'deviceProfiles')).toHaveLength(1);
});

test('a taken port moves the page for one run, and says so', async () => {
  const data = newFolder();
  const first = await startHost(['--data', data]);
  await first.end();
  // Takes the port that the first run used and that the folder remembers.
  const other = createServer().listen(Number(new URL(first.page).port), '127.0.0.1');
  await once(other, 'listening');

  const program = spawnProgram(['--no-window', '--data', data]);
  const [warning] = await once(program.stderr!, 'data');
  expect(String(warning)).toContain('is taken by another program');
  // A stream holds its data until somebody listens, so this line isn't lost if it was printed
  // before the warning was read.
  const [line] = await once(program.stdout!, 'data');
  expect((await fetch(JSON.parse(String(line)).page)).status).toBe(200);
  program.kill('SIGTERM');
  await once(program, 'exit');
  other.close();

  const last = await startHost(['--data', data]);
  // The substitute port was for one run only: once the old one is free, the page returns to it.
  expect(new URL(last.page).port).toBe(new URL(first.page).port);
  await last.end();
});

scenario('the page closes the window, and the program ends', {}, async (app) => {
  await app.page.evaluate(() => window.windowBridge!.close());
  await app.ended();
});

// The pattern [^]* also crosses line breaks, so the wrong option and the list of valid ones may
// stand on different lines.
test.each([
  ['an option that does not exist', ['--keybord', '12924'], /--keybord[^]*--keyboard ID/],
  ['a keyboard that does not exist', ['--keyboard', '1'], /No virtual keyboard 1/],
  ['a data folder that cannot be made', ['--data', '/proc/lumivane'], /could not start: .*\/proc/],
])('%s is explained', async (_, args, reason) => {
  const program = spawnProgram(['--no-window', ...args]);
  const [text] = await once(program.stderr!, 'data');
  expect(String(text)).toMatch(reason);
  // Ends by itself with code 1; null means that no signal was involved.
  expect(await once(program, 'exit')).toEqual([1, null]);
});
