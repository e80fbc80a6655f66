import { isObject } from '@/lib/json';
import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import { accessToken } from './accessToken';
import { addressWithoutValues, type Call, exchange, type Reply, ServiceError } from './exchange';
import { session, SessionEnded } from './session';

type Send = (call: Call) => Promise<unknown>;

interface Waiting {
  resolve(answer: unknown): void;
  reject(error: unknown): void;
  config: Call;
}

const REFRESH = '/user/refresh';

/** Calls whose token had expired while another one was already renewing it. Null: nobody is. */
let refreshQueue: Waiting[] | null = null;

session.onEnd(() => {
  flushQueueError(refreshQueue, new SessionEnded());
  refreshQueue = null;
});

/** Renews the token once for all calls that need it, and sends them again. */
export async function sendAfterRefresh(call: Call, send: Send, clearLoginState: () => Promise<void>): Promise<unknown> {
  const config = { ...call, _retry: true };
  if (refreshQueue) return new Promise((resolve, reject) => refreshQueue!.push({ resolve, reject, config }));
  const began = session.current;
  const queue: Waiting[] = refreshQueue = [];
  try {
    const reply = await refreshClient.post(REFRESH);
    session.check(began);
    const token = parseRefreshResponse(reply);
    await accessToken.write(token);
    session.check(began);
    dispatchEvent(new CustomEvent('token-refreshed', { detail: { accessToken: token } }));
    runQueue(queue, send);
  } catch (error) {
    session.check(began);
    if (isAway(error)) {
      flushQueueError(queue, error);
      throw error;
    }
    const ended = new SessionEnded((error as Error).message);
    flushQueueError(queue, ended);
    // It would look like an empty account.
    appToast.raw('error', error instanceof Refused ? error.message : translate('toast.loginExpired'));
    await clearLoginState();
    throw ended;
  } finally {
    if (refreshQueue === queue) refreshQueue = null;
  }
  return send(config);
}

/** Sends nothing but the refresh: the service knows the session by its cookie. */
const refreshClient = {
  post(path: string): Promise<Reply> {
    console.log('[RefreshRequest]', 'POST', addressWithoutValues(path), '(no Bearer)');
    return exchange({ method: 'POST', path }, '');
  },
};

/** Nobody has refused the session: the next call may renew it. */
const isAway = (error: unknown) => error instanceof ServiceError && (error.status === 0 || error.status >= 500);

/** The service told the reason itself. */
class Refused extends Error {}

function parseRefreshResponse({ body }: Reply): string {
  if (!isObject(body) || !('code' in body)) throw new Error('刷新响应格式异常');
  const { code, msg, data } = body;
  if (code !== 200) throw typeof msg === 'string' && msg ? new Refused(msg) : new Error('登录已失效');
  const token = isObject(data) ? data.accessToken : null;
  if (typeof token !== 'string' || !token) throw new Error('刷新响应缺少 accessToken');
  return token;
}

function runQueue(queue: Waiting[], send: Send): void {
  for (const { resolve, config } of queue.splice(0)) resolve(send(config));
}

function flushQueueError(queue: Waiting[] | null, error: unknown): void {
  for (const { reject } of queue?.splice(0) ?? []) reject(error);
}
