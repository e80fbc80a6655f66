import { mkdtempSync, rmSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { pressEscape } from '../harness';
import { controlCalls, TestKeyboard } from '../keyboard';
import { requests } from '../support/wire';
import { desktopOf, inWindow, pageOf } from '../window';

const SETTINGS = '14';

/** How often a timer of 16 ms in a worker fires within a second. */
const ticksPerSecond = (page: Page) => page.evaluate(() => new Promise<number>((resolve) => {
  const source = 'let n = 0; setInterval(() => n++, 16); setTimeout(() => postMessage(n), 1000);';
  const worker = new Worker(URL.createObjectURL(new Blob([source])));
  worker.onmessage = ({ data }) => resolve(data);
}));

test('the program goes on in the tray, or ends, as the close dialog is answered', async () => {
  const data = mkdtempSync(path.join(os.tmpdir(), 'lumivane-test-'));
  const host = await inWindow(data, '12924');
  const desktop = desktopOf(host);
  const keyboard = new TestKeyboard(controlCalls(host.keyboards, host.token), 0);
  const reads = async () => requests(await keyboard.log(), /14/).length;
  const page = await pageOf(data);
  const close = page.getByRole('button', { name: 'Close', exact: true });
  await page.getByRole('button', { name: /^Open controls/ }).click();
  await expect.poll(reads).toBeGreaterThan(0);

  await close.click();
  await pressEscape(page.getByRole('alertdialog'));
  await expect.poll(() => page.getByRole('alertdialog').count()).toBe(0);
  await close.click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Minimize to tray' }).click();
  await expect.poll(async () => (await desktop.look()).window?.visible).toBe(false);
  const before = await reads();
  await keyboard.change(SETTINGS, [1], { offset: 1, report: true });
  await expect.poll(reads).toBeGreaterThan(before);
  // A throttled page gets one a second.
  expect(await ticksPerSecond(page)).toBeGreaterThan(3);

  await desktop.click('Show Window');
  await close.click();
  await page.getByRole('button', { name: 'Quit' }).waitFor();
  // The page may go before the press has been reported.
  await page.keyboard.press('Enter').catch(() => {});
  expect(await host.ended).toBe(0);
  rmSync(data, { recursive: true, force: true });
});

test('a restart that is asked about starts the program again, but not when its user has stayed first', async () => {
  const data = mkdtempSync(path.join(os.tmpdir(), 'lumivane-test-'));
  vi.stubEnv('LUMIVANE_RESTARTS', 'yes');
  for (const restarts of [true, false]) {
    const host = await inWindow(data, '12924');
    const page = await pageOf(data);
    const heard: unknown[] = [];
    host.process.on('message', (message) => heard.push(message));
    await page.evaluate(() => (location.hash = '/keyboard-driver/customKey'));
    await page.getByRole('button', { name: 'Create Key' }).first().click();
    await page.getByLabel('Name').fill('Docs');
    await desktopOf(host).click('Restart App');
    const question = page.getByRole('alertdialog');
    await question.getByText('Create Custom Key').waitFor();
    if (!restarts) {
      await question.getByRole('button', { name: 'Cancel' }).click();
      await question.waitFor({ state: 'detached' });
      await page.locator('.title-bar button').last().click();
    }
    // The page may go before the click has been reported.
    await question.getByRole('button', { name: 'Quit' }).click().catch(() => {});
    expect(await host.ended).toBe(0);
    expect(heard).toEqual(restarts ? ['restart'] : []);
  }
  vi.unstubAllEnvs();
  rmSync(data, { recursive: true, force: true });
});
