/*
 * Runs real installs in child processes, inside a temporary checkout with a script in place of
 * npm. That script leaves a sign file after each package and then waits for a file named "go". So
 * the test can hold several starts halfway, kill one and release the others together.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';

/**
 * The entry with the empty name is the project itself, which the check for installed packages
 * skips.
 */
const packages = (version: string) =>
  JSON.stringify({ packages: { '': {}, 'node_modules/kit': { version }, 'node_modules/tool': { version } } });

/** In place of npm: it installs one package at once, and the other as soon as it may. */
const npm = `
  import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
  const folder = process.argv[process.argv.indexOf('--prefix') + 1];
  const lock = readFileSync(folder + '/package-lock.json', 'utf8');
  rmSync(folder + '/node_modules', { recursive: true, force: true });
  for (const name of ['kit', 'tool']) {
    mkdirSync(folder + '/node_modules/' + name, { recursive: true });
    writeFileSync(folder + '/node_modules/' + name + '/package.json', '{}');
    writeFileSync(process.env.SIGNS + '/' + process.pid + name, '');
    while (!existsSync(process.env.SIGNS + '/go')) await new Promise((resolve) => setTimeout(resolve, 10));
  }
  writeFileSync(folder + '/node_modules/.package-lock.json', lock);
`;

let checkout: string;
let signs: string;

beforeEach(() => {
  checkout = mkdtempSync(path.join(os.tmpdir(), 'packages-'));
  signs = path.join(checkout, 'signs');
  mkdirSync(signs);
  cpSync(import.meta.dirname, path.join(checkout, 'scripts'), { recursive: true });
  for (const file of ['package.json', '.npmrc']) writeFileSync(path.join(checkout, file), '{}');
  writeFileSync(path.join(checkout, 'package-lock.json'), packages('1'));
  writeFileSync(path.join(checkout, 'npm.mjs'), npm);
});
afterEach(() => rmSync(checkout, { recursive: true, force: true }));

/** A start up to where it has its packages. */
function start() {
  const install = "import('./scripts/packages.mjs').then(({ installPackages }) => installPackages())";
  // With `npm_execpath` set, `installInto` runs this script through Node instead of looking for
  // npm.
  return spawn(process.execPath, ['-e', install], {
    cwd: checkout,
    env: { ...process.env, npm_execpath: path.join(checkout, 'npm.mjs'), SIGNS: signs },
    stdio: 'ignore',
  });
}
/**
 * Sign names begin with the process id, so starts never overwrite each other's, and "go" would
 * count too.
 */
const busy = (count: number) => expect.poll(() => readdirSync(signs).length, { timeout: 20_000 }).toBe(count);
const has = (name: string) => existsSync(path.join(checkout, 'node_modules', name, 'package.json'));
const goOn = () => writeFileSync(path.join(signs, 'go'), '');

test('two first starts at once both end with whole packages, also beside what an ended one left', async () => {
  const ended = start();
  await busy(1);
  // SIGKILL cannot be caught, so the `finally` in `installPackages` does not run and its
  // unfinished folder stays.
  ended.kill('SIGKILL');
  const starts = [start(), start()];
  // One sign is left from the ended start, and each new one adds its "kit": 1 + 2 = 3.
  await busy(3);
  expect(existsSync(path.join(checkout, 'node_modules'))).toBe(false);
  goOn();
  const codes = await Promise.all(starts.map((one) => once(one, 'exit')));
  // Exit code and signal. The slower start fails to rename, finds the packages installed and still
  // ends with 0.
  expect(codes).toEqual([[0, null], [0, null]]);
  expect([has('kit'), has('tool')]).toEqual([true, true]);

  // Version 2 disagrees with the installed record, so the old folder has to be moved away first.
  // "go" still exists, so nothing waits.
  writeFileSync(path.join(checkout, 'package-lock.json'), packages('2'));
  expect(await once(start(), 'exit')).toEqual([0, null]);
  expect(readFileSync(path.join(checkout, 'node_modules/.package-lock.json'), 'utf8')).toBe(packages('2'));
});
