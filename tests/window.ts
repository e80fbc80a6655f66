import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { expect } from 'vitest';
import { startHost } from './harness';

/** A window of Chromium as `npm start` opens it, only that nobody sees it. */
function inWindow(data: string): Promise<Host> {
  rmSync(portFile(data), { force: true });
  return startHost(['--data', data, '--keyboard', 'none'], { CHROMIUM_ARGS: '--headless=new --remote-debugging-port=0' });
}

export async function pageOf(data: string): Promise<Page> {
  const file = portFile(data);
  await expect.poll(() => existsSync(file)).toBe(true);
  const [port] = readFileSync(file, 'utf8').split('\n');
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const page = browser.contexts()[0]!.pages()[0]!;
  await page.waitForFunction(() => window.hidBridge);
  return page;
}
