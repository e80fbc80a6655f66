/*
 * Runs a local HTTP and WebSocket service over data kept in one folder, and gives its caller the
 * port, path and token needed to reach it. A request goes through fixed stages: the service path
 * is checked, pages and pictures are served, and orders from a test are carried out. What remains
 * is logged, may meet an ordered trouble, and then goes to the firmware shelf or to a route.
 * Routes and orders share one archive, one set of tokens and one sign-in, so an order shows in the
 * calls that follow it.
 */
import { randomBytes } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { AccessTokens, accountRoutes } from './account';
import { Archive } from './archive';
import { codePageOf } from './code';
import { materialRoutes } from './materials';
import { Orders, type ServiceOrder, type Trouble } from './orders';
import avatar from './page/avatar.svg?raw';
import wxLogin from './page/wxLogin.js?raw';
import { FirmwareShelf } from './firmware';
import { seed } from './seed';
import { SignIn } from './signIn';
import { allowOrigin, enter, findRoute, listen, readCall, sendAnswer, sendJson } from './wire';

export type { LoggedCall, ServiceOrder } from './orders';

export interface OnlineService {
  port: number;
  /** Stands before all that is asked for. Only the page is told. */
  path: string;
  /** Opens the orders and the log of requests to a test. */
  token: string;
  /** Where the device service is behind that, if there is one. */
  devicePath: string | null;
  close(): Promise<void>;
}

/** The fields of a form as texts, without what its files hold. */
function loggedBody({ form, list, body }: Awaited<ReturnType<typeof readCall>>): unknown {
  if (form) return [...form].map(([name, value]) => (typeof value === 'string' ? `${name}: ${value}` : name));
  return list.length ? list : body;
}

/** Gives a call its ordered trouble. True when that was its whole answer. */
async function meet(
  { delay, away, status, body }: Trouble,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<boolean> {
  // A trouble with nothing but a delay ends in false, so the call is still answered normally, only
  // later. With `{ status: 503 }` the whole answer is 503 and an empty JSON object; a text body
  // without a status goes out with 200.
  if (delay) await sleep(delay);
  if (away) request.socket.destroy();
  else if (typeof body === 'string') {
    const type = body.startsWith('<') ? 'text/html' : 'text/plain';
    response.writeHead(status ?? 200, { 'content-type': type }).end(body);
  } else if (status || body !== undefined) sendJson(response, status ?? 200, body ?? {});
  else return false;
  return true;
}

/**
 * The maker's online service, as far as this program uses it, on the loopback interface. `withFirmware` is only for a
 * run that reaches no real keyboard.
 */
export async function startService(folder: string, { withFirmware = false } = {}): Promise<OnlineService> {
  const archive = new Archive(folder, seed);
  const tokens = new AccessTokens();
  // Runs when a session gets its user. The session is written at once, because this does not pass
  // through the save that follows a POST.
  const signIn = new SignIn((sessionId, userId) => {
    archive.data.sessions[sessionId] = userId;
    archive.save();
    return tokens.give(userId);
  });
  const orders = new Orders(archive, tokens, signIn);
  const routes = { ...accountRoutes(archive, tokens, signIn), ...materialRoutes(archive) };
  const shelf = withFirmware ? new FirmwareShelf() : null;
  const token = randomBytes(24).toString('base64url');
  // Filled in once the port is known; `answer` reads the variable at each request, so it sees the
  // later value.
  let cookie = '';

  /** Addresses that the page has stored hold from run to run. */
  const keep = (name: string, text: string) => writeFileSync(path.join(folder, name), text, { mode: 0o600 });
  const readKept = (name: string) =>
    existsSync(path.join(folder, name)) ? readFileSync(path.join(folder, name), 'utf8') : '';
  // A missing file reads as an empty text, hence `||`: the first start makes a path of 36 hex
  // digits, and later starts find it again.
  const servicePath = readKept('path') || `/${randomBytes(18).toString('hex')}`;
  keep('path', servicePath);

  /** What a browser loads rather than calls. True when there was something. */
  const serve = ({ method }: IncomingMessage, response: ServerResponse, { pathname, searchParams }: URL): boolean => {
    // `end` returns the response, so `!!` turns a sent answer into the true that stops `answer`
    // from going on.
    const send = (type: string, data: string | Buffer) =>
      !!response.writeHead(200, { 'content-type': type, 'x-content-type-options': 'nosniff' }).end(data);
    const state = searchParams.get('state') ?? '';
    if (method === 'POST' && pathname === '/scan') {
      // A click on the code page signs in as the first user; only a test's order can name another
      // one.
      signIn.scan(archive.data.users[0].id, state);
      return !!response.end();
    }
    if (method !== 'GET') return false;
    if (pathname === '/wxLogin.js') return send('text/javascript; charset=utf-8', wxLogin);
    if (pathname === '/avatar.svg') return send('image/svg+xml', avatar);
    if (pathname === '/code') return send('text/html; charset=utf-8', codePageOf(state));
    // A name that the archive does not have gives null and so false, and the request goes on to
    // the routes like any other.
    const picture = pathname.startsWith('/pictures/') && archive.picture(path.basename(pathname));
    return !!picture && send(picture.type, picture.data);
  };

  const answer = async (request: IncomingMessage, response: ServerResponse) => {
    const url = enter(request, servicePath);
    if (!url) return sendJson(response, 404, {});
    const method = request.method ?? 'GET';
    allowOrigin(request, response);
    if (method === 'OPTIONS') return void response.writeHead(204).end();
    if (serve(request, response, url)) return;
    // The paths compared here lack `servicePath`, so the address from which links are built has to
    // put it back.
    const call = { ...await readCall(request, response, url, cookie), address: url.origin + servicePath };
    const bearer = /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1] ?? '';
    if (url.pathname === '/orders') {
      // Needs the service's own token, not a user's. A GET only reads the log; a POST carries out
      // its order first and gets the log as well.
      if (bearer !== token) return sendJson(response, 403, {});
      if (method === 'POST') orders.carryOut(call.body as ServiceOrder);
      return sendJson(response, 200, orders.log);
    }
    // Logged before any trouble, so a call that is broken off still shows up. Preflights, served
    // pages and the orders themselves have returned by now and stay out of the log.
    orders.log.push({ method, path: url.pathname + url.search, headers: request.headers, body: loggedBody(call) });
    // The shelf's path differs in each run, so a trouble names it by a fixed one:
    // `/api/device/upgrade` matches whatever random part stands before it.
    const trouble = orders.troubleFor(shelf ? url.pathname.replace(shelf.path, '/api') : url.pathname);
    if (trouble && await meet(trouble, request, response)) return;
    const firmware = shelf?.answer(url.pathname, call);
    if (firmware) {
      const { type, data } = firmware;
      return void response.writeHead(200, { 'content-type': type, 'content-length': data.length }).end(data);
    }
    const route = findRoute(routes, method, url.pathname);
    if (!route) return sendJson(response, 404, {});
    // A missing, unknown or expired bearer gives a `userId` of null; it is left to each route
    // whether that matters.
    await sendAnswer(response, () => route.answer({ ...call, rest: route.rest, userId: tokens.ownerOf(bearer) }));
    // Routes change `archive.data` in memory only. This writes it to disk, so a route that changes
    // data must be a POST.
    if (method === 'POST') archive.save();
  };

  const server = createServer((request, response) => {
    // `answer` is async, so its failures arrive as rejections; uncaught, one of them would end the
    // process. A second answer is impossible once headers are out.
    answer(request, response).catch((error: Error) => {
      console.error('The online service failed:', error);
      if (!response.headersSent) sendJson(response, 500, {});
    });
  });
  server.on('upgrade', (request, socket, head) => {
    const url = enter(request, servicePath);
    if (url?.pathname === '/ucenter/wx/ws/login')
      signIn.connect(request, socket, head, url.searchParams.get('state') ?? '');
    else socket.destroy();
  });

  // Without a kept port this asks for 0, by which the system picks a free one; the port that
  // results is kept for the next start.
  const port = await listen(server, Number(readKept('port')) || 0);
  keep('port', String(port));
  // Cookies do not know ports, and several services may run.
  cookie = `service-${port}`;

  return {
    port,
    path: servicePath,
    token,
    devicePath: shelf?.path ?? null,
    async close() {
      // Upgraded sockets are no longer the HTTP server's to close, and one left open would keep
      // `close` waiting.
      signIn.closeSockets(0);
      const closed = new Promise((resolve) => {
        server.close(resolve);
      });
      // Comes after `close` has stopped new connections and before the wait, which would otherwise
      // last as long as a client holds its connection.
      server.closeAllConnections();
      await closed;
    },
  };
}
