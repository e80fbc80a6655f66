import { existsSync, readFileSync, rmSync } from 'node:fs';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { type DesktopView, type Host, startHost } from './harness';
import { controlCalls } from './keyboard';
import { PATIENCE } from './patience';

const portFile = (data: string) => path.join(data, 'window/DevToolsActivePort');

/** A window of Chromium as `npm start` opens it, only that nobody sees it. */
export function inWindow(data: string, keyboard = 'none', ...more: string[]): Promise<Host> {
  rmSync(portFile(data), { force: true });
  const env = { CHROMIUM_ARGS: '--headless=new --remote-debugging-port=0' };
  return startHost(['--data', data, '--keyboard', keyboard, ...more], env);
}

export async function pageOf(data: string): Promise<Page> {
  const file = portFile(data);
  // For a moment the file is there and empty.
  const read = () => (existsSync(file) ? readFileSync(file, 'utf8').split('\n')[0] : '');
  for (const end = Date.now() + PATIENCE; !read() && Date.now() < end;) await pause(50);
  const port = read();
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const page = browser.contexts()[0]!.pages()[0]!;
  page.setDefaultTimeout(PATIENCE);
  await page.waitForFunction(() => window.hidBridge);
  return page;
}

export const desktopOf = ({ keyboards, token }: Host) => {
  const call = controlCalls(keyboards, token);
  return {
    look: () => call<DesktopView>('GET', '/desktop'),
    click: (item: string) => call('POST', '/desktop', { click: item }),
  };
};
