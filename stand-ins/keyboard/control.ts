/*
 * Runs an HTTP server that gives out a small page and a JSON API for the rack and the desktop. A
 * request is first matched against the page's files, then against the sign-in, and only then needs
 * the token to reach `callApi`. The page's address carries an invitation, which the sign-in
 * exchanges for that token. What the API returns goes out as one JSON value, or line by line if it
 * is an async iterable.
 */
import { randomBytes, timingSafeEqual } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { createRequire } from 'node:module';
import type { AddressInfo } from 'node:net';
import type { DesktopControl } from '../desktop';
import { callApi, NotFound } from './api';
import boardScript from './page/board.js?raw';
import callsScript from './page/calls.js?raw';
import page from './page/index.html?raw';
import pageScript from './page/page.js?raw';
import type { KeyboardRack } from './rack';

export interface Control {
  /** Where the API is. */
  url: string;
  token: string;
  /** Opens the page signed in, in any browser. */
  pageAddress(): string;
  close(): Promise<void>;
}

const FONT = '@fontsource-variable/ibm-plex-sans/files/ibm-plex-sans-latin-standard-normal.woff2';
/**
 * In bytes: 1,048,576. A body of exactly this length still passes.
 */
const LONGEST_BODY = 1 << 20;

const SCRIPT = 'text/javascript; charset=utf-8';
const FILES: Readonly<Record<string, { type: string; text: string } | undefined>> = {
  '/': { type: 'text/html; charset=utf-8', text: page },
  '/page.js': { type: SCRIPT, text: pageScript },
  '/board.js': { type: SCRIPT, text: boardScript },
  '/calls.js': { type: SCRIPT, text: callsScript },
};

/**
 * 24 bytes give 32 characters that need no escaping in a header or in an address.
 */
const secret = () => randomBytes(24).toString('base64url');

function isSame(given: string | undefined, wanted: string): boolean {
  const [a, b] = [Buffer.from(given ?? ''), Buffer.from(wanted)];
  // `timingSafeEqual` throws on buffers of different lengths, so the lengths are compared first.
  return a.length === b.length && timingSafeEqual(a, b);
}

function reply(response: ServerResponse, status: number, value: unknown): void {
  response.writeHead(status, { 'content-type': 'application/json', 'cache-control': 'no-store' });
  // Undefined has no JSON form; the empty object keeps the body readable for callers that always
  // parse it.
  response.end(JSON.stringify(value ?? {}));
}

/** Sends each list as a line, until the reader leaves; empty ones are left out. */
async function stream(response: ServerResponse, lists: AsyncIterable<unknown[]>): Promise<void> {
  // Without the flush the reader would not even see the status until the first list that is not
  // empty.
  response.writeHead(200, { 'content-type': 'application/x-ndjson', 'cache-control': 'no-store' }).flushHeaders();
  for await (const list of lists) {
    // Looked at only when a list arrives, so a reader's leaving is noticed with the next one, even
    // an empty one. Returning also closes the iterator.
    if (response.destroyed) return;
    if (list.length) response.write(`${JSON.stringify(list)}\n`);
  }
}

async function readBody(request: IncomingMessage): Promise<Record<string, unknown>> {
  const parts: Buffer[] = [];
  let length = 0;
  for await (const part of request as AsyncIterable<Buffer>) {
    length += part.length;
    if (length > LONGEST_BODY) throw new Error('The body is too long');
    parts.push(part);
  }
  // A request without a body, such as a GET, counts as an empty object.
  const body: unknown = JSON.parse(Buffer.concat(parts).toString() || '{}');
  if (typeof body !== 'object' || body === null || Array.isArray(body))
    throw new Error('The body must be a JSON object');
  return body as Record<string, unknown>;
}

/** Serves what belongs to the page and tells nobody anything. False when there is no such file. */
function serveFile(path: string, response: ServerResponse): boolean {
  const file = FILES[path];
  if (file) response.writeHead(200, { 'content-type': file.type, 'cache-control': 'no-store' }).end(file.text);
  else if (path === '/font.woff2') {
    response.writeHead(200, { 'content-type': 'font/woff2' });
    // The status has already gone out when reading fails, so all that is left is to end the
    // response.
    createReadStream(createRequire(import.meta.url).resolve(FONT)).on('error', () => response.end()).pipe(response);
  } else return false;
  return true;
}

/** The API of the virtual keyboards and their page, on the loopback interface. */
export async function startControl(rack: KeyboardRack, desktop: DesktopControl): Promise<Control> {
  const token = secret();
  const invitation = secret();

  const answer = async (request: IncomingMessage, response: ServerResponse) => {
    const url = new URL(request.url ?? '/', 'http://localhost');
    const method = request.method ?? 'GET';
    // Comes before the token is checked, because a browser that opens the page has no token yet.
    if (method === 'GET' && serveFile(url.pathname, response)) return;
    if (url.pathname === '/sign-in') {
      const isInvited = isSame(String((await readBody(request)).invitation), invitation);
      return reply(response, isInvited ? 200 : 403, isInvited ? { token } : { error: 'Not invited' });
    }
    if (!isSame(request.headers.authorization, `Bearer ${token}`)) return reply(response, 401, { error: 'No access' });
    const answered = await callApi(rack, desktop, { method, url, body: await readBody(request) });
    // `Object()` turns null and undefined into an object, so that the lookup cannot throw.
    if (Object(answered)[Symbol.asyncIterator]) return stream(response, answered as AsyncIterable<unknown[]>);
    reply(response, 200, answered);
  };

  const server = createServer((request, response) => {
    answer(request, response).catch((error: Error) =>
      reply(response, error instanceof NotFound ? 404 : 400, { error: error.message })
    );
  });
  // A busy test may come back to its connection much later.
  server.keepAliveTimeout = 0;
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(0, '127.0.0.1', resolve));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  return {
    url,
    token,
    // Browsers keep the part after # to themselves, so the invitation is not sent along when the
    // page is fetched.
    pageAddress: () => `${url}/#${invitation}`,
    async close() {
      const closed = new Promise((resolve) => {
        server.close(resolve);
      });
      // `server.close` takes no new connections but waits for the open ones. An endless stream
      // would hold it up for good, so they are cut before the wait.
      server.closeAllConnections();
      await closed;
    },
  };
}
