/*
 * Runs the client's calls against a service that is opened anew for each test and told through
 * `order` how to misbehave. The setup leaves the token 'old', which the service refuses, so a
 * plain call goes through refusal, refresh and repeat. The tests compare what callers get, what
 * reached the service, and whether the user saw a toast or was signed out. Those about time limits
 * change the shared `limits` object and put it back at their end.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openService } from '../../../../../tests/support/onlineService';
import { accessToken } from './accessToken';
import { updateUserAvatar } from './account';
import { answerForSession, get, isSaving, post } from './client';
import { limits } from './exchange';
import { getUserMaterialsCount, getUserMaterials, updateMaterialBackGround, validateUserMaterial } from './materials';
import { session, SessionEnded } from './session';
import { pause } from '@shared/promises';

/**
 * `vi.mock` is moved above the imports, so the functions its factory uses must be hoisted as well.
 */
const { raw, error } = vi.hoisted(() => ({ raw: vi.fn(), error: vi.fn() }));
vi.mock('@/locales/appToast', () => ({ appToast: { raw, error } }));

/**
 * Ends the session as a real sign-out would; `clearAllMocks` forgets its calls but keeps this
 * behaviour.
 */
const clearLoginState = vi.fn(async () => session.end());
let service: Awaited<ReturnType<typeof openService>>;
let printed: unknown[][];

beforeEach(async () => {
  vi.clearAllMocks();
  printed = vi.spyOn(console, 'log').mockImplementation(() => {}).mock.calls;
  service = await openService();
  answerForSession({ isSignedIn: () => true, clearLoginState });
  await service.scan();
  await accessToken.write('old');
});
afterEach(() => service.close());

const own = [
  'GET /userElectronMaterials/count',
  'POST /userElectronMaterials/page',
  'POST /userElectronMaterials/validate',
];
/**
 * A function, because calling it sends the requests at once. The order is that of `own`.
 */
const callAll = () => [
  getUserMaterialsCount('42'),
  getUserMaterials('42', { current: 1, size: 20 }),
  post('/userElectronMaterials/validate', { code: '{}' }),
];

test('calls whose token has expired share one refresh; the one that asked for it goes last', async () => {
  // The undelayed validate call is refused first and asks for the refresh, which takes 150 ms. The
  // other two are refused after about 50 ms, while it is still running, and have to join it.
  await service.order({ trouble: { path: '/user/refresh', delay: 150 } });
  for (const path of ['count', 'page'])
    await service.order({ trouble: { path: `/userElectronMaterials/${path}`, delay: 50 } });
  const fetched = vi.spyOn(globalThis, 'fetch');
  const [count, page, isValid] = await Promise.all(callAll());
  expect([count, page, isValid]).toEqual([expect.any(Number), { records: expect.any(Array), total: count }, true]);

  const token = await accessToken.read();
  // The first entry stems from the setup, not from the calls under test.
  const calls = (await service.calls()).slice(1);
  expect(calls.filter((call) => call.endsWith(' old')).sort()).toEqual(own.map((call) => `${call} old`).sort());
  expect(calls.filter((call) => !call.endsWith(' old')).sort()).toEqual([
    'POST /user/refresh',
    ...own.map((call) => `${call} ${token}`),
  ].sort());
  // As they were sent: they may arrive in another order.
  const paths = fetched.mock.calls.map(([url]) => /\/\w+\/\w+(?=\?|$)/.exec(String(url))?.[0]);
  // Seven requests went out: three with the old token, one refresh, three repeats. The last three
  // show that validate, which asked for the refresh, was repeated after those that waited.
  expect(paths.slice(-own.length)).toEqual(own.map((call) => call.split(' ')[1]));
  fetched.mockRestore();
  expect(clearLoginState).not.toHaveBeenCalled();
});

test.each([
  ['without a token', { body: { code: 200, data: {} } }, '刷新响应缺少 accessToken', 'Session expired'],
  ['that is a refusal', { body: { code: 500, msg: 'no' } }, 'no', 'no'],
  ['of nonsense', { body: '<html>' }, '刷新响应格式异常', 'Session expired'],
  ['that is a 401', { status: 401 }, '', 'Session expired'],
])('a refresh reply %s fails every waiting call and ends the session', async (_name, trouble, message, toast) => {
  // The delay keeps the refresh open until the other calls have been refused and wait for it too.
  await service.order({ trouble: { path: '/user/refresh', delay: 50, ...trouble } });
  const results = await Promise.allSettled(callAll());
  // A call that succeeded would put `false` in this list. The strict comparison also checks the
  // class of the error.
  expect(results.map((result) => result.status === 'rejected' && result.reason)).toStrictEqual(
    own.map(() => new SessionEnded(message)),
  );
  expect(clearLoginState).toHaveBeenCalledTimes(1);
  expect(raw.mock.calls).toEqual([['error', toast]]);
});

test.each([
  ['answers with an error', { status: 503 }, 503],
  ['breaks down', { status: 500 }, 500],
  ['does not answer', { away: true }, 0],
])('a service that %s when the token has expired fails every waiting call, and the next one renews it', async (
  _name,
  trouble,
  status,
) => {
  // Unlike a refusal, trouble on the service's side says nothing about the session, so the user
  // stays signed in and the old token may be tried again.
  await service.order({ trouble: { path: '/user/refresh', delay: 50, ...trouble } });
  const results = await Promise.allSettled(callAll());
  expect(results).toMatchObject(own.map(() => ({ reason: { status } })));
  expect(await Promise.all(callAll())).toHaveLength(own.length);
  // One refresh that failed and one that worked, for six calls in all.
  expect((await service.calls()).filter((call) => call === 'POST /user/refresh')).toHaveLength(2);
  expect(clearLoginState).not.toHaveBeenCalled();
  expect(raw).not.toHaveBeenCalled();
});

test('an account that signed in elsewhere is signed out here, without a refresh', async () => {
  // The code 4001 is looked at before the status, so this 401 does not lead to a refresh.
  await service.order({ trouble: { status: 401, body: { code: 4001, msg: 'elsewhere' } } });
  await expect(getUserMaterialsCount('42')).rejects.toThrow(SessionEnded);
  expect(clearLoginState).toHaveBeenCalledTimes(1);
  expect(error).toHaveBeenCalledWith('toast.loggedInElsewhere');
  expect((await service.calls()).slice(1)).toEqual([`${own[0]} old`]);
});

test('a call that is refused again after the refresh is not sent a third time', async () => {
  await service.order({ trouble: { path: '/userElectronMaterials/count', status: 401, times: 0 } });
  await expect(getUserMaterialsCount('42')).rejects.toMatchObject({ status: 401 });
  // The setup's entry, the count call, the refresh and the one repeat. `_retry` on the repeat
  // stops a further round.
  expect(await service.calls()).toHaveLength(4);
  expect(clearLoginState).not.toHaveBeenCalled();
});

test('what an ended session still gets is dropped, a renewed token too', async () => {
  await service.order({ trouble: { path: '/user/refresh', delay: 100 } });
  const results = Promise.allSettled(callAll());
  // The session must end while the refresh is under way; earlier, there would be no renewed token
  // to drop.
  await expect.poll(() => service.calls()).toContain('POST /user/refresh');
  session.end();
  await accessToken.write('');
  for (const result of await results) expect(result).toMatchObject({ reason: expect.any(SessionEnded) });
  expect(await accessToken.read()).toBe('');
  expect(clearLoginState).not.toHaveBeenCalled();
});

test('an answer that came while the computer slept counts; without one a call ends', async () => {
  const { answerWithin } = limits;
  await accessToken.write('');
  await service.order({ trouble: { path: '/netWorkMaterials/page', delay: 100 } });
  // The limit runs as two timers of about 1500 ms. Blocking the thread for 3100 ms makes the first
  // one overdue, but the second starts only on waking, which leaves time to read the answer. A
  // single timer of 3000 ms could abort the call first.
  limits.answerWithin = 3000;
  const fetched = vi.spyOn(globalThis, 'fetch');
  const list = post('/netWorkMaterials/page', {});
  await expect.poll(() => fetched.mock.calls.length).toBe(1);
  fetched.mockRestore();
  // Nothing at all happens meanwhile.
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 3100);
  expect(await list).toMatchObject({ records: expect.any(Array) });

  limits.answerWithin = 20;
  await service.order({ trouble: { path: '/netWorkMaterials/page', delay: 1000 } });
  await expect(post('/netWorkMaterials/page', {})).rejects.toMatchObject({ status: 0 });

  // A picture is still on its way by then.
  await service.order({ trouble: { path: '/netWorkMaterials/page', delay: 200 } });
  // 2 ** 20 bytes at 32 per millisecond add 32768 ms to the limit of 20, so a delay of 200 ms is
  // no longer too long.
  const picture = new FormData();
  picture.append('file', new File([new Uint8Array(2 ** 20)], 'picture.png'));
  await post('/netWorkMaterials/page', picture);
  limits.answerWithin = answerWithin;
});

test('a slow line takes its time for a long answer; one that stops on its way ends', async () => {
  const { answerWithin } = limits;
  limits.answerWithin = 100;
  // These are 30 bytes, sent 10 ms apart: some 300 ms against a limit of 100, which holds only
  // because each part restarts the timer. The "Å" takes two bytes and arrives in two parts, so
  // decoding must carry over from one to the next.
  const answer = new TextEncoder().encode(JSON.stringify({ code: 200, data: 'Ålesund' }));
  let stopsAt = Infinity;
  const sending = vi.spyOn(globalThis, 'fetch').mockImplementation(async (_url, { signal } = {}) =>
    new Response(
      new ReadableStream({
        async start(line) {
          // A real fetch breaks off its body on abort; this replacement has to do so itself, or
          // reading would never end.
          signal!.onabort = () => line.error(signal!.reason);
          for (const byte of answer.subarray(0, stopsAt)) {
            await pause(10);
            line.enqueue(Uint8Array.of(byte));
          }
          if (stopsAt > answer.length) line.close();
        },
      }),
    )
  );
  expect(await get('/feedBack/list')).toBe('Ålesund');
  // After three bytes the stream neither goes on nor closes, so only the time limit can end the
  // call.
  stopsAt = 3;
  await expect(get('/feedBack/list')).rejects.toMatchObject({ status: 0 });
  sending.mockRestore();
  limits.answerWithin = answerWithin;
});

test.each([
  ['a cover', () => updateMaterialBackGround('1', new FormData())],
  ['an avatar', () => updateUserAvatar(new FormData())],
  ['the code of a preset that is being saved', () => validateUserMaterial('{}')],
])('the page stays until the service has %s', async (_name, send) => {
  const answer = send().catch(() => undefined);
  // Checked before any await: the count must rise in the same turn as the call, or the page could
  // close in between.
  expect(isSaving()).toBe(true);
  await answer;
  expect(isSaving()).toBe(false);
});

test('signed out, nobody is signed in again by a cookie', async () => {
  // Both this and the empty token are needed, since either a token or a signed-in user is enough
  // for a refresh.
  answerForSession({ isSignedIn: () => false, clearLoginState });
  await accessToken.write('');
  await expect(getUserMaterialsCount('42')).rejects.toMatchObject({ status: 401 });
  expect(await service.calls()).not.toContain('POST /user/refresh');
});

// The columns are trouble, error message and toast. With a successful status, 4001 is an ordinary
// refusal and signs nobody out. Failures of the transport or the status throw without a toast.
test.each([
  [{ body: { code: 4001, msg: '坏了' } }, '坏了', '坏了'],
  [{ body: { code: 500 } }, '请求失败', 'Request failed'],
  [{ status: 500, body: '<html>' }, '', null],
  [{ away: true }, '', null],
])('a service that answers %j', async (trouble, message, toast) => {
  await service.order({ trouble });
  await expect(get('/feedBack/list')).rejects.toThrow(message);
  expect(raw.mock.calls).toEqual(toast ? [['error', toast]] : []);
  expect(clearLoginState).not.toHaveBeenCalled();
});

test('log lines name what a query holds, not its values', async () => {
  await post((token) => `/user/userInfo?accessToken=${token}`);
  // The blank after "=" comes from joining with the next logged item, and so proves that no value
  // was printed.
  expect(printed.flat().join(' ')).toContain('/user/userInfo?accessToken= ');
  expect(JSON.stringify(printed)).not.toContain(await accessToken.read());
});
