/*
 * Starts the made-up service in a temporary folder and stubs the globals around the page's code.
 * The page's requests go through a stubbed `fetch` that keeps a cookie, while orders and the log
 * go through the real one with the service's token. `close` has to be called, since the stubs last
 * until then.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { vi } from 'vitest';
import { startService, type LoggedCall, type ServiceOrder } from '../../stand-ins/service';

/** The page's code against the made-up service, without a browser: this gives what a page would have around it. */
export async function openService() {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'lumivane-service-'));
  const service = await startService(folder);
  const address = `http://127.0.0.1:${service.port}${service.path}`;
  const stored = new Map<string, string>();
  const localStorage = {
    getItem: (name: string) => stored.get(name) ?? null,
    setItem: (name: string, text: string) => void stored.set(name, text),
    removeItem: (name: string) => void stored.delete(name),
  };
  let cookie = '';
  // Taken before the stub replaces it: the stub calls this one, and would otherwise call itself
  // without end.
  const send = globalThis.fetch;
  vi.stubGlobal('localStorage', localStorage);
  vi.stubGlobal('window', { localStorage });
  vi.stubGlobal('dispatchEvent', () => true);
  vi.stubGlobal('document', {
    documentElement: {},
    querySelector: (selector: string) => (selector.includes('user-api') ? { content: address } : null),
  });
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const headers = new Headers(init.headers);
    if (cookie) headers.set('cookie', cookie);
    const response = await send(url, { ...init, headers });
    // Node's `fetch` keeps no cookies. Of 'a=1; Path=/' just 'a=1' is kept, and an answer that
    // sets none leaves the last one in place.
    cookie = response.headers.get('set-cookie')?.split(';')[0] ?? cookie;
    return response;
  });
  const control = async (order?: ServiceOrder) => {
    const headers = { authorization: `Bearer ${service.token}` };
    const response = await send(`${address}/orders`, {
      method: order ? 'POST' : 'GET',
      headers,
      body: order && JSON.stringify(order),
    });
    return response.json() as Promise<LoggedCall[]>;
  };
  return {
    address,
    stored,
    localStorage,
    order: (order: ServiceOrder) => control(order),
    /** Method, path and access token of each call so far. */
    calls: async () =>
      (await control()).map(({ method, path: place, headers }) =>
        `${method} ${place.split('?')[0]} ${String(headers.authorization ?? '').replace('Bearer ', '')}`.trim()
      ),
    log: () => control(),
    /** A browser that somebody signed in with; its access token has to be fetched yet. */
    async scan(userId?: string) {
      // Through the stub, so that a cookie from this answer goes with the page's later calls;
      // `control` would not keep it.
      await fetch(`${address}/ucenter/wx/config`, {});
      await control({ scan: { userId } });
    },
    async close() {
      await service.close();
      // Restores everything stubbed through `vi.stubGlobal`, also what a test has stubbed itself.
      vi.unstubAllGlobals();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
