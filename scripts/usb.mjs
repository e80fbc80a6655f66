import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { build } from './build.mjs';
import { count } from './check.mjs';
import { findHeadlessChromium } from './machine.mjs';
import { root, run } from './processes.mjs';

/** Those scenarios that have the most to fear from real devices. */
const USUAL = ['tests/usb/', 'firmware/upgrade.test', 'sleeping-receiver'];

/** In the virtual machine: the folder that it shares with this script, and the loopback address of this computer. */
const SHARED = '/run/usb';
const OUTSIDE = '10.0.2.2';

const quoted = (text) => `'${String(text).replaceAll("'", "'\\''")}'`;

/**
 * Runs scenarios in a virtual machine whose kernel has the keyboards plugged in. The page runs outside, at its usual
 * speed. The last line counts the scenarios.
 */
export async function runOnUsb(args, chromium) {
  const folder = mkdtempSync(path.join(root, 'node_modules/.usb-run-'));
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
  const program = path.join(folder, 'program');
  const shared = path.join(folder, 'shared');
  await build(program);
  mkdirSync(shared);

  const port = 20_000 + Math.floor(Math.random() * 10_000);
  const browser = await startBrowser(port);
  writeStart(path.join(shared, 'start'), args.length ? args : USUAL, {
    PATH: `${process.env.PATH}:/usr/sbin:/sbin`,
    HOME: '/root',
    CHROMIUM: chromium,
    LUMIVANE_OUT: program,
    LUMIVANE_ON_USB: 'yes',
    LUMIVANE_TEST_BROWSER: browser.wsEndpoint().replace('127.0.0.1', OUTSIDE),
    LUMIVANE_WAY_IN: port,
  });
  await run('bash', ['tests/usb/machine', shared, path.join(root, 'node_modules/.usb'), String(port)]);
  await browser.close();

  const { passed, failures, isWell } = count(path.join(shared, 'results.json'));
  process.stdout.write(`${passed} passed, ${failures} failed\n`);
  return isWell ? 0 : 1;
}

/** It reaches the program through the machine's port. */
async function startBrowser(port) {
  const { chromium } = await import('playwright-core');
  const proxy = { server: `socks5://127.0.0.1:${port}` };
  return chromium.launchServer({ executablePath: findHeadlessChromium(), proxy, host: '127.0.0.1' });
}

/** What the machine runs. */
function writeStart(file, scenarios, env) {
  const reporters = ['--reporter=verbose', '--reporter=json', `--outputFile.json=${SHARED}/results.json`];
  const vitest = ['node_modules/vitest/vitest.mjs', 'run', '--config', 'tests/usb/vitest.config.ts', ...reporters];
  const command = [process.execPath, ...vitest, ...scenarios].map(quoted).join(' ');
  const settings = Object.entries(env).map(([name, value]) => `export ${name}=${quoted(value)}\n`).join('');
  writeFileSync(file, `${settings}cd ${quoted(root)}\n${command} 2>&1 | cat\n`);
}
