/*
 * Drives the control API over real HTTP against a rack of virtual keyboards, with the desktop
 * replaced by a stub. One server and one rack live through all the tests, so keyboards add up: the
 * first test creates number 0, and a later one plugs in another and addresses it as 1. The order
 * of the tests therefore matters.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startControl, type Control } from './control';
import { KeyboardRack } from './rack';

const desktop = {
  state: () => ({ window: null, tray: null, dialogs: [], opened: ['https://example.org'] }),
  act: vi.fn(),
};
const rack = new KeyboardRack();
let control: Control;

beforeAll(async () => {
  control = await startControl(rack, desktop);
});
afterAll(() => control.close());

/**
 * The default token is read at each call, so it is there once `beforeAll` has filled `control`.
 * Pass undefined as the body to give another token and still send no body.
 */
async function call(method: string, path: string, body?: object, token = control.token) {
  const response = await fetch(control.url + path, {
    method,
    headers: { authorization: `Bearer ${token}` },
    body: body && JSON.stringify(body),
  });
  return { status: response.status, body: await response.json() as never };
}

test('what a test does with a keyboard', async () => {
  const added = await call('POST', '/keyboards', { productId: 12924, serial: '010203040506' });
  expect(added.body).toEqual({
    id: 0,
    productId: 12924,
    name: 'Merrow 87',
    plugged: true,
    state: 'keyboard',
    behindReceiver: false,
    handles: 0,
  });
  expect((await call('GET', '/keyboards')).body).toEqual([added.body]);
  expect((await call('GET', '/keyboards/0/areas/22')).body).toEqual({ bytes: `010203040506${'00'.repeat(58)}` });

  // Area numbers in a path are hexadecimal: 14 here is 0x14 in the memory. The single byte 03
  // lands at offset 2.
  await call('PUT', '/keyboards/0/areas/14', { offset: 2, bytes: '03', report: true });
  expect(rack.keyboards[0]!.memory.area(0x14)![2]).toBe(3);
  await call('POST', '/keyboards/0/reports', { page: 0x0c, usage: 1, hex: '030520' });
  const { body: log } = await call('GET', '/keyboards/0/log?since=1');
  expect(log).toEqual([{ n: 1, ms: expect.any(Number), from: 'keyboard', page: 0x0c, usage: 1, hex: '030520' }]);

  await call('POST', '/keyboards/0/faults', { command: '17', chunk: 2, act: 'refuse', result: 15, times: 2 });
  await call('DELETE', '/keyboards/0/faults');
  // Not awaited yet, because the key stays closed for only 60 ms: the poll must see it while the
  // request is still under way. Looking every millisecond keeps it from missing that time.
  const press = call('POST', '/keyboards/0/press', { slot: 3, ms: 60 });
  await expect.poll(() => rack.keyboards[0]!.keys.isClosed(3), { interval: 1 }).toBe(true);
  await press;
  expect(rack.keyboards[0]!.keys.isClosed(3)).toBe(false);

  await call('POST', '/keyboards/0/unplug');
  expect((await call('GET', '/keyboards')).body).toMatchObject([{ plugged: false }]);
  expect((await call('GET', '/keyboards/0/violations')).body).toEqual([]);
});

test('the desktop', async () => {
  expect((await call('GET', '/desktop')).body).toEqual(desktop.state());
  await call('POST', '/desktop', { fire: 'resume' });
  expect(desktop.act).toHaveBeenCalledWith({ fire: 'resume' });
});

test('mistakes are told', async () => {
  // Becomes keyboard 1, since the unplugged one of the first test keeps its number.
  rack.plugIn({ productId: 12737 });
  expect(await call('GET', '/keyboards/9/areas/17')).toMatchObject({ status: 404 });
  expect(await call('GET', '/keyboards/1/areas/77')).toMatchObject({ status: 404 });
  expect(await call('POST', '/keyboards', { productId: 1 })).toMatchObject({ status: 400 });
  expect(await call('PUT', '/keyboards/1/areas/17', { bytes: 'xy' })).toMatchObject({ status: 400 });
  expect(await call('POST', '/keyboards/1/faults', { act: 'explode' })).toMatchObject({ status: 400 });
  expect(await call('POST', '/keyboards/1/press', { slot: 20 })).toMatchObject({ status: 400 });
});

test("only who holds the token gets in, and a page's address signs each browser in", async () => {
  expect(await call('GET', '/keyboards', undefined, 'guess')).toMatchObject({ status: 401 });
  const address = new URL(control.pageAddress());
  expect(address.href).not.toContain(control.token);
  const signIn = (invitation: string) => call('POST', '/sign-in', { invitation }, '');
  // The same invitation has to work more than once, so that a second browser can sign in with the
  // same address.
  for (const _browser of ['first', 'second']) {
    expect(await signIn(address.hash.slice(1))).toEqual({ status: 200, body: { token: control.token } });
  }
  expect(await signIn('guess')).toMatchObject({ status: 403 });
});
