import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type Answer, NotSignedIn, Refused, type Routes, type ServiceCall } from './calls';

const LONGEST_BODY = 2 ** 25;
const MONTH = 30 * 24 * 3600;

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const parts: Buffer[] = [];
  let length = 0;
  for await (const part of request as AsyncIterable<Buffer>) {
    if ((length += part.length) > LONGEST_BODY) throw new Refused('请求过大');
    parts.push(part);
  }
  return Buffer.concat(parts);
}

export const sendJson = (response: ServerResponse, status: number, body: unknown) =>
  void response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));

const here = String.raw`(127\.0\.0\.1|([\w-]+\.)*localhost)(:\d+)?$`;
const thisMachine = new RegExp(`^${here}`);
const pageOfThisMachine = new RegExp(`^http://${here}`);

/**
 * What is asked for behind `path`. Null for whoever does not know that: every user of this machine reaches its ports; and
 * for another host, whose name was only pointed here.
 */
export function enter({ url = '', headers: { host = '' } }: IncomingMessage, path: string): URL | null {
  const address = `http://${host}${url.slice(path.length)}`;
  return thisMachine.test(host) && url.startsWith(`${path}/`) && URL.canParse(address) ? new URL(address) : null;
}

/** Pages of this computer alone may ask, and each learns only that it may itself. */
export function allowOrigin({ headers: { origin } }: IncomingMessage, response: ServerResponse): void {
  if (!origin || !pageOfThisMachine.test(origin)) return;
  response.setHeader('access-control-allow-origin', origin);
  response.setHeader('access-control-allow-credentials', 'true');
  response.setHeader('access-control-allow-headers', 'authorization, content-type');
  response.setHeader('access-control-max-age', '600');
  response.setHeader('vary', 'origin');
}

/** A path that no route has may belong to one that takes what follows. */
export function findRoute(routes: Routes, method: string, pathname: string): { answer: Answer; rest: string } | null {
  const exact = routes[`${method} ${pathname}`];
  if (exact) return { answer: exact, rest: '' };
  const cut = pathname.lastIndexOf('/') + 1;
  const open = routes[`${method} ${pathname.slice(0, cut)}`];
  return open ? { answer: open, rest: decodeURIComponent(pathname.slice(cut)) } : null;
}

function parseJson(bytes: Buffer): unknown {
  try {
    return JSON.parse(bytes.toString() || 'null');
  } catch {
    throw new Refused('请求格式错误', 400);
  }
}

export async function readCall(
  request: IncomingMessage,
  response: ServerResponse,
  url: URL,
  cookie: string,
): Promise<Omit<ServiceCall, 'rest' | 'userId' | 'address'>> {
  const bytes = await readBody(request);
  const type = request.headers['content-type'] ?? '';
  const isForm = type.startsWith('multipart/form-data');
  const form = isForm
    ? await new Response(new Uint8Array(bytes), { headers: { 'content-type': type } }).formData()
    : null;
  const body = isForm ? null : parseJson(bytes);
  const file = form?.get('file');
  return {
    query: url.searchParams,
    body: (typeof body === 'object' && body && !Array.isArray(body) ? body : {}) as Record<string, unknown>,
    list: Array.isArray(body) ? body : [],
    form,
    file: file instanceof File ? file : null,
    sessionId: new RegExp(`(?:^|; )${cookie}=([\\w-]+)`).exec(request.headers.cookie ?? '')?.[1] ?? null,
    setCookie: (id) =>
      void response.setHeader('set-cookie', `${cookie}=${id}; HttpOnly; Path=/; SameSite=Lax; Max-Age=${MONTH}`),
  };
}

/** The service's own envelope around an answer or a refusal. */
export async function sendAnswer(response: ServerResponse, answer: () => unknown): Promise<void> {
  try {
    sendJson(response, 200, { code: 200, data: await answer() ?? null, msg: '' });
  } catch (error) {
    if (error instanceof NotSignedIn) sendJson(response, 401, { code: 401, data: null, msg: '' });
    else if (error instanceof Refused) sendJson(response, 200, { code: error.code, data: null, msg: error.message });
    else throw error;
  }
}

/** Takes the port of the last run, if it is free: stored addresses then still hold. */
export async function listen(server: Server, lastPort: number): Promise<number> {
  const on = (port: number) => new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, '127.0.0.1', () => resolve());
  });
  await on(lastPort).catch(() => on(0));
  return (server.address() as AddressInfo).port;
}
