import { isObject } from '@/lib/json';
import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import { accessToken } from './accessToken';
import { addressWithoutValues, type Call, exchange, type Reply, ServiceError } from './exchange';
import { sendAfterRefresh } from './refresh';
import { session, SessionEnded } from './session';

const SIGNED_IN_ELSEWHERE = 4001;

/** What the client needs from whoever knows the user. */
const owner = {
  isSignedIn: () => false,
  clearLoginState: async () => {},
};

/** Said once at the start of the program. */
export const answerForSession = (answers: typeof owner) => void Object.assign(owner, answers);

/** Gives the `data` of the service's answer. Fails after a toast when the service refuses. */
export async function request<T>(call: Call): Promise<T> {
  const began = session.current;
  const token = await accessToken.read();
  session.check(began);
  console.log('[Request]', call.method, addressWithoutValues(call.path));
  let reply: Reply;
  try {
    reply = await exchange(call, token);
  } catch (error) {
    session.check(began);
    return afterError(error as ServiceError, call, !!token) as Promise<T>;
  }
  session.check(began);
  return unwrap(reply, call) as T;
}

export const post = <T>(path: Call['path'], body?: unknown) => request<T>({ method: 'POST', path, body });

let saves = 0;
export const isSaving = () => saves > 0;

/** For what would be lost with the page. */
export async function saving<T>(act: () => Promise<T>): Promise<T> {
  saves++;
  try {
    return await act();
  } finally {
    saves--;
  }
}

/** The service took the call, and answers something else than it should. */
export const unexpected = () => new ServiceError(200, { msg: '请求失败' });

export const save = (path: string, body?: unknown) => saving(() => post(path, body));

/** For an answer that says no more than that the service took it. The page of some proxy does not say so. */
export async function submit(path: string, body?: unknown): Promise<unknown> {
  const answer = await save(path, body);
  const headers = isObject(answer) && answer.headers;
  if (headers instanceof Headers && headers.get('Content-Type')?.startsWith('text/html')) throw unexpected();
  return answer;
}

export const get = <T>(path: string) => request<T>({ method: 'GET', path });

/** A body without a code is no envelope: the caller gets the whole reply. */
function unwrap(reply: Reply, { isQuiet }: Call): unknown {
  const { body } = reply;
  if (!isObject(body) || !('code' in body)) return reply;
  if (body.code === 200) return body.data;
  const message = typeof body.msg === 'string' ? body.msg : '';
  if (!isQuiet) appToast.raw('error', message || translate('toast.requestFailed'));
  throw new Error(message || '请求失败');
}

async function afterError(error: ServiceError, call: Call, hadToken: boolean): Promise<unknown> {
  if (isObject(error.body) && error.body.code === SIGNED_IN_ELSEWHERE) {
    await owner.clearLoginState();
    appToast.error('toast.loggedInElsewhere');
    throw new SessionEnded();
  }
  // Signed out, the cookie of the last session must not open a new one.
  const canRenew = hadToken || owner.isSignedIn();
  if (error.status === 401 && !call._retry && canRenew) return sendAfterRefresh(call, request, owner.clearLoginState);
  throw error;
}
