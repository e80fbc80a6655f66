/*
 * Runs a real `PageServer` on a free loopback port and talks to it as a browser or a broken client
 * would. One server serves all the tests: its paths come from the key made at construction, its
 * origin from the port known after `listen`. `knock` tries the bridge, `fetch` the files, and raw
 * sockets send what neither would.
 */
import { once } from 'node:events';
import { connect } from 'node:net';
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { PageServer } from './pageServer';

const server = new PageServer();
let origin = '';
const place = server.pathOf();

beforeAll(async () => {
  await server.listen(0);
  origin = `http://127.0.0.1:${server.port}`;
  server.sourceOf = () => ({ folder: import.meta.dirname, file: 'index.ts', bridgeScript: null });
});
afterAll(() => server.close());

/** "open", or the status of the refusal. */
async function knock(at: string, headers: Record<string, string>): Promise<string | number> {
  // `/` becomes `/bridge` and the keyed path `/<key>/bridge`.
  const socket = new WebSocket(`${origin.replace('http', 'ws')}${at}bridge`, { headers });
  const answer = await Promise.race([
    once(socket, 'open').then(() => 'open'),
    new Promise<number>((resolve) => socket.on('unexpected-response', (_, { statusCode }) => resolve(statusCode!))),
  ]);
  // Ending a socket whose handshake was refused makes it emit an error, which the empty listener
  // takes.
  socket.on('error', () => {}).terminate();
  return answer;
}

test('the bridge opens only to a page that knows the key of this run, and no cookie holds it', async () => {
  expect(await knock(place, { origin })).toBe('open');
  expect(await knock('/', { origin })).toBe(403);
  // `slice(1, -1)` strips the slashes, so the cookie carries the right key and the refusal shows
  // that only the path counts.
  expect(await knock('/guess/', { origin, cookie: `lumivane-${server.port}=${place.slice(1, -1)}` })).toBe(403);
  expect(await knock(place, {})).toBe(403);
  expect(await knock(place, { origin: 'http://127.0.0.1:1' })).toBe(403);
  const { headers } = await fetch(origin + place);
  expect([headers.get('set-cookie'), headers.get('x-frame-options')]).toEqual([null, 'SAMEORIGIN']);
});

test("files are served to who knows the key, and only from the page's folder", async () => {
  const read = async (file: string) => (await fetch(origin + file)).status;
  expect(await read(place)).toBe(200);
  expect(await read('/')).toBe(403);
  expect(await read('/index.ts')).toBe(403);
  // Decoded and joined, this path leaves the folder and comes back above it, so even with the key
  // it ends as 404.
  expect(await read(`${place}..%2f${path.basename(import.meta.dirname)}%2f..%2fdesktop.ts`)).toBe(404);
  expect(await read('/assets/..%2findex.ts')).toBe(403);
  expect(await read('/assets/%2e%2e%2f..%2fdesktop.ts')).toBe(403);
  // The broken escape makes `decodeURIComponent` throw, which the server answers with 400.
  expect(await read(`${place}%E0%A4%A`)).toBe(400);
});

test.each([
  ['an address that is none', 'GET // HTTP/1.1\r\nHost: a\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n'],
  ['no request at all', '\0\0\0\r\n\r\n'],
  [
    'a bridge that is dropped at once',
    `GET ${place}bridge HTTP/1.1\r\nHost: a\r\nOrigin: http://a\r\n`
    + 'Connection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\n\r\n\xff\xff',
  ],
])('%s does no harm', async (_, request) => {
  for (let turn = 0; turn < 50; turn++) {
    const socket = connect(server.port, '127.0.0.1').on('error', () => {});
    await once(socket, 'connect');
    // `latin1` keeps `\xff` a single byte; the changing delay resets the connection at different
    // stages of the server's work.
    socket.write(request, 'latin1', () => setTimeout(() => socket.resetAndDestroy(), turn % 3));
    await once(socket, 'close');
  }
  expect((await fetch(origin + place)).status).toBe(200);
});
