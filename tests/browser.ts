import { mkdtempSync, rmSync } from 'node:fs';
import { spawnSync } from 'node:child_process';
import path from 'node:path';
import { chromium } from 'playwright-core';
import { findHeadlessChromium } from '../scripts/machine.mjs';

const root = path.resolve(import.meta.dirname, '..');

/**
 * What all scenarios of one run share: the built program and one browser. Their places stand in the environment, so
 * that every worker finds them. Returns what ends them.
 */
export async function prepareScenarios(): Promise<() => Promise<void>> {
  const removeBuild = process.env.LUMIVANE_OUT ? () => {} : buildOnce();
  const executablePath = findHeadlessChromium() ?? undefined;
  const browser = await chromium.launchServer({ executablePath, host: '127.0.0.1' });
  process.env.LUMIVANE_TEST_BROWSER = browser.wsEndpoint();
  return async () => {
    await browser.close();
    removeBuild();
  };
}

/** Somebody runs a few scenarios by hand: they get a build of their own, out of everybody's way. */
function buildOnce(): () => void {
  const folder = mkdtempSync(path.join(root, 'node_modules/.test-'));
  const remove = () => rmSync(folder, { recursive: true, force: true });
  process.env.LUMIVANE_OUT = folder;
  const run = [path.join(root, 'scripts/run.mjs'), 'build', '--out', folder];
  if (spawnSync(process.execPath, run, { stdio: 'inherit' }).status === 0) return remove;
  remove();
  throw new Error('The program could not be built');
}
