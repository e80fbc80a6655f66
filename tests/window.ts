import { once } from 'node:events';
import { readFileSync, rmSync } from 'node:fs';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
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

/** As Vitest's own, for the measures too, which run without it. */
async function waitFor<T>(look: () => Promise<T>): Promise<T> {
  for (const end = Date.now() + PATIENCE;; await pause(50)) {
    try {
      return await look();
    } catch (error) {
      if (Date.now() > end) throw error;
    }
  }
}

/** Where Chromium can be steered. For a moment the file is there and empty. */
const debuggerOf = (data: string) =>
  waitFor(async () => `http://127.0.0.1:${/^\d+/.exec(readFileSync(portFile(data), 'utf8'))![0]}`);

export async function pageOf(data: string): Promise<Page> {
  const address = await debuggerOf(data);
  // A page whose process has just died can't be steered.
  const page = await waitFor(async () => {
    const [first] = (await chromium.connectOverCDP(address)).contexts()[0]!.pages();
    first!.setDefaultTimeout(PATIENCE);
    return first!;
  });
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
  const { webSocketDebuggerUrl } = await waitFor(async () => {
    const [first] = await targets();
    if (!first?.url.includes('#/')) throw new Error(`The window shows ${first?.url}`);
    return first;
  });
  const socket = new WebSocket(webSocketDebuggerUrl);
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
