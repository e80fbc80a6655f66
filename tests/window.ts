import { once } from 'node:events';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import { WebSocket } from 'ws';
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

/** Where Chromium can be steered. */
async function debuggerOf(data: string): Promise<string> {
  const file = portFile(data);
  // For a moment the file is there and empty.
  const read = () => (existsSync(file) ? readFileSync(file, 'utf8').split('\n')[0] : '');
  for (const end = Date.now() + PATIENCE; !read() && Date.now() < end;) await pause(50);
  return `http://127.0.0.1:${read()}`;
}

export async function pageOf(data: string): Promise<Page> {
  const address = await debuggerOf(data);
  // A page whose process has just died can't be steered.
  const page = await vi.waitFor(async () => {
    const [first] = (await chromium.connectOverCDP(address)).contexts()[0]!.pages();
    first!.setDefaultTimeout(PATIENCE);
    return first!;
  }, PATIENCE);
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

/** Playwright makes each page believe that it has the focus for ever. This leaves it as it is. */
export async function untouchedPageOf(data: string) {
  const address = await debuggerOf(data);
  const targets = async () =>
    (await (await fetch(`${address}/json/list`)).json() as {
      type: string;
      url: string;
      webSocketDebuggerUrl: string;
    }[])
      .filter(({ type }) => type === 'page');
  await expect.poll(async () => (await targets())[0]?.url).toContain('#/');
  const socket = new WebSocket((await targets())[0]!.webSocketDebuggerUrl);
  await once(socket, 'open');
  const waiting = new Map<number, (value: never) => void>();
  let lastId = 0;
  socket.on('message', (text) => {
    const { id, result } = JSON.parse(String(text));
    waiting.get(id)?.(result.result.value as never);
  });
  const gone = once(socket, 'close').then(() => Promise.reject(new Error('The page is gone')));
  gone.catch(() => {});
  return {
    evaluate: <T>(work: () => T | Promise<T>): Promise<T> => {
      const id = ++lastId;
      const params = { expression: `(${work})()`, awaitPromise: true, returnByValue: true };
      socket.send(JSON.stringify({ id, method: 'Runtime.evaluate', params }));
      return Promise.race([gone, new Promise<T>((resolve) => waiting.set(id, resolve))]);
    },
    countWindows: async () => (await targets()).length,
    openAnother: () => fetch(`${address}/json/new?about:blank`, { method: 'PUT' }),
  };
}
