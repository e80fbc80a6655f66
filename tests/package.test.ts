import { execFileSync } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import vm from 'node:vm';
import { chromium } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { listParts } from '../scripts/licences.mjs';
import { findHeadlessChromium } from '../scripts/machine.mjs';
import { packageApplication } from '../scripts/package.mjs';
import { show } from './harness';

let folder: string;
const inside = (file: string) => path.join(folder, file);
const read = (file: string) => readFileSync(inside(file), 'utf8');

beforeAll(async () => {
  // Outside of the project: nothing may be found by climbing up from here.
  folder = path.join(mkdtempSync(path.join(tmpdir(), 'lumivane-package-')), 'app');
  await packageApplication(folder);
});
// The folder is app inside the temporary one, so its parent is what has to go.
afterAll(() => rmSync(path.dirname(folder), { recursive: true, force: true }));

test('the host finds its packages, with what they are built from, and its files', () => {
  const { main, dependencies } = JSON.parse(read('package.json'));
  expect(existsSync(inside(main))).toBe(true);
  // For the names a and b this gives: await import("a");await import("b").
  const load = Object.keys(dependencies).map((name) => `await import(${JSON.stringify(name)})`).join(';');
  // Started in the package, as Node resolves imports of such a script from the working directory.
  // A package that fails to load ends the process with an error, which is thrown here;
  // process.exit() keeps one with open handles from holding it up.
  execFileSync(process.execPath, ['--input-type=module', '-e', `${load}; process.exit()`], { cwd: folder });
  for (const file of ['resources/icon.png', 'docs/AI_CANVAS2D_PRESET_GUIDE.md', 'bridge/index.cjs', 'page/index.html'])
    expect(existsSync(inside(file)), file).toBe(true);
  expect(read(main)).not.toMatch(/virtual-hid|stand-in/);
  const licences = read('LICENCES.txt');
  // The space after a name keeps react from being found in react-dom, and the line break put
  // before it below ties it to the start of a line.
  const wanted = ['react ', 'dexie ', '@fontsource-variable/ibm-plex-sans ', 'GNU LESSER GENERAL PUBLIC LICENSE'];
  for (const name of [
    ...wanted,
    'cssparser 0',
    'skia, ',
    'libjpeg-turbo: ',
    'freetype: ',
    'libusb in usb: ',
    'Copyright © 2001 Johannes',
  ])
    expect(licences).toContain(`\n${name}`);
  // Lines of 80 equals signs part the entries; what stands before the first one is no package and
  // is dropped.
  const [, ...packages] = licences.split(/^={80}\n/m);
  // An entry of a single line has a heading but no licence text. Comparing lists names the
  // culprits when this fails.
  expect(packages.filter((about) => !about.trim().includes('\n'))).toEqual([]);
});

test('a part of a built library is named while its notice is missing', () => {
  const part = (name: string, expression: string) => ({ name, version: '1.0', licenses: [{ expression }] });
  const known = [part('unheard-of', 'MIT OR Apache-2.0'), part('zlib', 'Zlib')];
  expect(listParts(known)).toContain('unheard-of 1.0 (MIT OR Apache-2.0)\nzlib 1.0 (Zlib)');
  const fresh = [part('new-codec', 'BSD-2-Clause'), part('new-tables', '(MIT OR Apache-2.0) AND Unicode-3.0')];
  // The new parts are named together in one message. As new-codec follows right after the colon,
  // the known ones are not among them.
  expect(() => listParts([...known, ...fresh])).toThrow(': new-codec 1.0 (BSD-2-Clause), new-tables 1.0 (');
});

/** As Electron runs the bridge script: with nothing but Electron, before the page. */
const RUN_BRIDGE = `((require, process) => { const exports = {}, module = { exports }; ${'BRIDGE'} })`;

test('the bridge script needs Electron alone', () => {
  const published: string[] = [];
  // ipcRenderer is empty, so a script that called it while loading would fail here.
  const electron = { contextBridge: { exposeInMainWorld: (name: string) => published.push(name) }, ipcRenderer: {} };
  const load = (name: string) => (name === 'electron' ? electron : expect.fail(name));
  // The script is put in by a function, because in a plain replacement text signs such as $& would
  // be replaced themselves. The new context has no require or process of its own, only those
  // passed in.
  vm.runInNewContext(RUN_BRIDGE.replace('BRIDGE', () => read('bridge/index.cjs')))(load, {
    contextIsolated: true,
    env: {},
  });
  expect(published).toEqual(expect.arrayContaining(['hidBridge', 'windowBridge', 'settingsBridge', 'lightEngine']));
});

test('the page opens from its file, within its policy', async () => {
  // Double quotes end the match, and single ones are written as &#39; in the page, which is why
  // the next line looks for them in that form.
  const policy = /Content-Security-Policy" content="([^"]+)"/.exec(read('page/index.html'))![1]!;
  expect(policy).toContain('default-src &#39;self&#39;');
  expect(policy).not.toMatch(/https?:|wss?:|\*/);
  const texts = readdirSync(inside('page/assets')).filter((name) => /\.(css|html)$/.test(name));
  // A path from the root would lead to the root of the file system once the page is opened from a
  // file.
  for (const name of texts) expect(read(`page/assets/${name}`), name).not.toMatch(/url\(["']?\//);

  const browser = await chromium.launch({
    executablePath: findHeadlessChromium() ?? undefined,
    args: ['--allow-file-access-from-files'],
  });
  try {
    const page = await browser.newPage({ viewport: { width: 1540, height: 900 } });
    // The listeners are set before the page is opened, so that trouble during loading is caught
    // too.
    const troubles: string[] = [];
    page.on('pageerror', ({ message }) => troubles.push(message));
    page.on('requestfailed', (request) => troubles.push(request.url()));
    page.on('console', (message) => {
      if (/Content Security|ERR_/.test(message.text())) troubles.push(message.text());
    });
    const answers = { 'hid:list-devices': [], 'hid:get-opened-devices': [], 'window-is-maximized': false };
    // Kept as source text, since it holds functions and has to run in the page. A channel without
    // an answer gives undefined.
    const electron = `{
      contextBridge: { exposeInMainWorld: (name, api) => { window[name] = api; } },
      ipcRenderer: { invoke: async (channel) => (${JSON.stringify(answers)})[channel], on() {}, send() {}, off() {},
        removeListener() {} },
    }`;
    // Runs before the page's own scripts, which find the bridges in place as they would in
    // Electron.
    await page.addInitScript(
      `${
        RUN_BRIDGE.replace('BRIDGE', () => read('bridge/index.cjs'))
      }(() => (${electron}), { contextIsolated: true, env: {} })`,
    );
    await page.goto(pathToFileURL(inside('page/index.html')).href);
    await page.getByRole('button', { name: 'Scan Devices' }).waitFor();
    await show(page, '#/settings');
    await page.getByText('Launch at startup').waitFor();
    expect(troubles).toEqual([]);
  } finally {
    await browser.close();
  }
});
