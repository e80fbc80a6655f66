import { once } from 'node:events';
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { PageServer } from './pageServer';

const server = new PageServer();
let origin = '';
const cookie = () => `${server.cookie.name}=${server.cookie.value}`;

beforeAll(async () => {
  await server.listen(0);
  origin = `http://127.0.0.1:${server.port}`;
  server.sourceOf = () => ({ folder: import.meta.dirname, file: 'index.ts', bridgeScript: null });
});
afterAll(() => server.close());

/** "open", or the status of the refusal. */
async function knock(headers: Record<string, string>): Promise<string | number> {
  const socket = new WebSocket(`${origin.replace('http', 'ws')}/bridge`, { headers });
  const answer = await Promise.race([
    once(socket, 'open').then(() => 'open'),
    new Promise<number>((resolve) => socket.on('unexpected-response', (_, { statusCode }) => resolve(statusCode!))),
  ]);
  socket.on('error', () => {}).terminate();
  return answer;
}

test('the bridge opens only to a page of this run', async () => {
  expect(await knock({ cookie: cookie(), origin })).toBe('open');
  expect(await knock({ origin })).toBe(403);
  expect(await knock({ cookie: `${server.cookie.name}=guess`, origin })).toBe(403);
  expect(await knock({ cookie: cookie() })).toBe(403);
  expect(await knock({ cookie: cookie(), origin: 'http://127.0.0.1:1' })).toBe(403);
});

test('files are served to who is signed in, and only from the page\'s folder', async () => {
  const read = async (file: string, headers = {}) => (await fetch(origin + file, { headers })).status;
  expect(await read('/', { cookie: cookie() })).toBe(200);
  expect(await read('/')).toBe(403);
  expect(await read('/enter?key=guess')).toBe(403);
  expect(await read(`/..%2f${path.basename(import.meta.dirname)}%2f..%2fdesktop.ts`, { cookie: cookie() })).toBe(404);
  expect(await read('/%E0%A4%A', { cookie: cookie() })).toBe(400);
});
