import { isObject, parseJson } from '@/lib/json';
import { userApiAddress } from './addresses';

export interface Call {
  method: 'GET' | 'POST';
  /** Below the service's address, with its query. The one call whose contract wants the token there builds it late. */
  path: string | ((token: string) => string);
  /** Form data goes as it is, anything else as JSON. */
  body?: unknown;
  /** Has been sent again after a refresh. */
  _retry?: boolean;
  /** Whoever asks goes on without an answer: a refusal is no news to the user. */
  isQuiet?: boolean;
}

/** A whole HTTP reply, its body parsed when it is JSON. */
export interface Reply {
  status: number;
  headers: Headers;
  body: unknown;
}

/** The service refused a call or did not answer it (status 0). The message is the service's own, or empty. */
export class ServiceError extends Error {
  constructor(readonly status: number, readonly body: unknown, options?: ErrorOptions) {
    super(isObject(body) && typeof body.msg === 'string' ? body.msg : '', options);
  }
}

export const limits = { answerWithin: 30_000 };

/** Bytes that even a slow line sends in a millisecond. */
const SLOW_LINE = 32;

/** Pictures take their time before the service can answer. */
function timeFor(body: FormData | string = ''): number {
  const parts = typeof body === 'string' ? [body] : [...body.values()];
  const sizes = parts.map((part) => (typeof part === 'string' ? part.length : part.size));
  return limits.answerWithin + sizes.reduce((sum, size) => sum + size, 0) / SLOW_LINE;
}

/** Sends one call; a status that is no success fails with a `ServiceError`. */
export async function exchange({ method, path, body }: Call, token: string): Promise<Reply> {
  const isForm = body instanceof FormData;
  const headers = new Headers();
  if (token) headers.set('Authorization', `Bearer ${token}`);
  if (method === 'POST' && !isForm) headers.set('Content-Type', 'application/json');
  const reply = await send(typeof path === 'string' ? path : path(token), {
    method,
    headers,
    body: isForm ? body : JSON.stringify(body),
  });
  if (reply.status < 200 || reply.status > 299) throw new ServiceError(reply.status, reply.body);
  return reply;
}

async function send(path: string, init: RequestInit & { body?: FormData | string }): Promise<Reply> {
  const base = userApiAddress();
  const limit = new AbortController();
  // In two halves: when the computer slept, the answer that has come meanwhile is read before the time is up.
  const half = timeFor(init.body) / 2;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      timer = setTimeout(() => limit.abort(), half);
    }, half);
  };
  wait();
  try {
    if (!base) throw new Error('The online service has no address');
    // A session is renewed by the cookie that the service set.
    const response = await fetch(base + path, { ...init, credentials: 'include', signal: limit.signal });
    let text = '';
    for await (const part of response.body?.pipeThrough(new TextDecoderStream()) ?? []) {
      // A slow line brings long answers, too: only silence ends them.
      wait();
      text += part;
    }
    return { status: response.status, headers: response.headers, body: parseJson(text, text) };
  } catch (cause) {
    throw new ServiceError(0, null, { cause });
  } finally {
    clearTimeout(timer);
  }
}

/** For log lines: the names in a query without their values. */
export function addressWithoutValues(path: Call['path']): string {
  const [place, query] = (typeof path === 'string' ? path : path('')).split('?');
  return userApiAddress() + place + (query ? `?${query.replace(/=[^&]*/g, '=')}` : '');
}
