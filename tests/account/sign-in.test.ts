/*
 * Drives the sign-in page against the local service: success, refusal, expiry, lost connections, a
 * late code page, the limits of the embedded frame, and a run without the service. Scenarios steer
 * the service with `app.onService`, which takes an order and also returns the calls received so
 * far. `code`, `failed` and `stored` look at the page afresh on each use. Effects arrive later
 * than their cause, so steps wait on locators or poll, and let a fixed time pass only where
 * nothing should happen or presses must lie apart.
 */
import { expect } from 'vitest';
import { elapse, show, type TestApp } from '../harness';
import { scenario } from '../scenario';
import { deferred } from '@shared/promises';

/**
 * The button sits two frames deep, so both have to be entered.
 */
const code = ({ page }: TestApp) => page.frameLocator('.login-page iframe').frameLocator('iframe').getByRole('button');
const failed = ({ page }: TestApp) => page.locator('.login-page').getByRole('alert');
const stored = ({ page }: TestApp) => page.evaluate(() => JSON.stringify(localStorage));

/** A PNG of one pixel, with as many bytes behind it as it takes. */
const picture = (bytes = 0) => ({
  name: 'me.png',
  mimeType: 'image/png',
  buffer: Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), Buffer.alloc(Math.max(0, bytes - 8))]),
});

scenario(
  'a click on the code signs in, a restart changes nothing, and signing out leaves nothing',
  { route: '/login' },
  async (app) => {
    const { page } = app;
    const printed: string[] = [];
    // Listens from the start, so that the search for tokens further down covers everything
    // printed.
    page.on('console', (message) => printed.push(message.text()));
    await code(app).click();
    await page.waitForURL(/#\/light-sync\/library$/);
    const token = () => page.evaluate(() => window.accessTokenBridge!.read());
    const first = await token();
    expect(first.length).toBeGreaterThan(20);
    expect(await stored(app)).toContain('北窗');

    // Else the library may still load its parts from a host that is gone.
    await page.goto('about:blank');
    await app.restart();
    await app.page.waitForURL(/#\/light-sync\/library$/);
    // The failing count leaves the profile without a number, which is what the check for no count
    // below needs. The number appears after the way back from the uploads.
    await app.onService({ trouble: { path: '/userElectronMaterials/count', status: 503 } });
    await page.getByRole('button', { name: '北窗' }).click();
    await page.getByRole('button', { name: 'My Uploads' }).waitFor();
    // Until the service has counted them, nobody is told that he has none.
    expect(await page.getByText(/\d materials/).count()).toBe(0);
    await page.getByRole('button', { name: 'My Uploads' }).click();
    await page.getByRole('tab', { name: '审核通过', selected: true }).waitFor();
    await page.goBack();
    await page.getByText(/[1-9]\d* materials/).waitFor();
    // The day stays open because the seeded moment, nine in the morning at +08:00, is still the
    // day before in western time zones.
    await page.getByText(/^2024年3月\d日$/).waitFor();
    expect(await page.locator('.profile-page .who img').getAttribute('src')).toContain('/avatar.svg');
    const second = await token();
    // The restart keeps the session but brings a new token, so both are searched for in storage
    // and console.
    expect(second).not.toBe(first);
    for (const secret of [first, second]) expect((await stored(app)) + printed.join()).not.toContain(secret);

    // Tests both sides of the limit: exactly 2 MiB is refused, and one byte less passes further
    // down.
    await page.locator('input[name=avatar]').setInputFiles(picture(2 * 2 ** 20));
    await page.getByText('图片大小不能超过 2MB!').waitFor();
    // Name and type still claim a PNG, but the bytes do not begin like one.
    await page.locator('input[name=avatar]').setInputFiles({ ...picture(), buffer: Buffer.from('no picture') });
    await page.getByText('Upload failed. Try again later').waitFor();
    await page.locator('input[name=avatar]').setInputFiles(picture(2 * 2 ** 20 - 1));
    await page.getByText('Avatar updated').waitFor();

    await page.getByRole('button', { name: 'Sign out' }).click();
    await page.waitForURL(/#\/login$/);
    expect(await stored(app)).not.toMatch(/北窗|avatar\.svg/);
    expect(await token()).toBe('');
  },
);

scenario('what the service says about a code', { route: '/login' }, async (app) => {
  const { page } = app;
  await code(app).waitFor();
  const token = () => page.evaluate(() => window.accessTokenBridge!.read());
  // A success for a foreign `state` must be ignored. The failure sent after it carries no `state`
  // and is shown; once it is visible, the earlier message has been handled too, so the empty token
  // proves something.
  await app.onService({ say: { type: 'login_success', accessToken: 'strange', state: 'of another attempt' } });
  await app.onService({ say: { type: 'login_failed', accessToken: 'strange', message: '账号已停用' } });
  await expect.poll(() => failed(app).textContent()).toContain('账号已停用');
  expect(await token()).toBe('');

  await page.getByRole('button', { name: 'Retry' }).click();
  await code(app).waitFor();
  // Presses that follow one another quickly fetch one code.
  await elapse(page, 700);
  await app.onService({ say: { type: 'qr_expired' } });
  await page.locator('.login-page .again').click();
  // The button goes away once a new code has replaced the expired one.
  await page.locator('.login-page .again').waitFor({ state: 'detached' });
  // A code serves once, also where the service then does not tell whose it was.
  await app.onService({ trouble: { path: '/user/userInfo', status: 503 } });
  await code(app).click();
  // A token alone is not enough: without the user's data, the whole sign-in counts as failed.
  await expect.poll(() => failed(app).textContent()).toContain('Sign-in failed');
  await elapse(page, 700);
  await page.getByRole('button', { name: 'Retry' }).click();
  await code(app).waitFor();
  await app.onService({ closeSockets: 1011 });
  await expect.poll(() => failed(app).textContent()).toContain('WebSocket disconnected');
  // The socket comes back by itself, and somebody had scanned the code.
  await app.onService({ scan: {} });
  // The service keeps a message that finds no open socket and sends it on the next connection, so
  // the scan arrives even if it came in between.
  await page.waitForURL(/#\/light-sync\/library$/);
  const configs = (await app.onService()).filter((call) => call.path === '/ucenter/wx/config');
  // One for the first code, one for each of the two retries and one after the expiry. The
  // reconnection fetches none.
  expect(configs).toHaveLength(4);
});

for (const isHeard of [true, false]) {
  scenario(
    `a code whose page comes late is told as failed, and ${
      isHeard ? 'shows then' : 'stays away where no scan is heard'
    }`,
    { route: '/hub' },
    async (app) => {
      // Holds back the first request for the code's page until the test lets it go. The scenario
      // starts on another route so that this is in place before the login page loads.
      const told = deferred<void>();
      await app.page.route(/\/code\?/, async (route) => {
        await told.promise;
        await route.continue();
      }, { times: 1 });
      await show(app.page, '/login');
      await expect.poll(() => failed(app).textContent()).toContain('Failed to load QR code');
      if (isHeard) {
        told.resolve();
        return code(app).waitFor();
      }
      // After this close code the page does not connect again, unlike after 1011 above, so a code
      // shown now could never be answered.
      await app.onService({ closeSockets: 1008 });
      const isCut = async () => (await failed(app).textContent())?.includes('WebSocket disconnected');
      await expect.poll(isCut).toBe(true);
      told.resolve();
      // An absence cannot be polled for, so the late page gets a second in which it could wrongly
      // replace the message.
      await elapse(app.page, 1000);
      expect(await isCut()).toBe(true);
    },
  );
}

scenario('the login script is shut in', { route: '/login' }, async (app) => {
  await code(app).waitFor();
  const frame = app.page.frames().find((one) => one.url().includes('signInFrame'))!;
  // The page's address lets whoever knows it in.
  expect(frame.url()).not.toContain(new URL(app.host.page).pathname);
  // Each attempt should throw or reject. The names of those that succeed are returned, so a
  // failure of the test tells what was reachable.
  const reached = await frame.evaluate(async () => {
    const attempts = {
      parent: () => parent.document.title,
      storage: () => localStorage.length,
      cookie: () => document.cookie,
      // With no bridge in the frame, the call on undefined throws, which is the wanted outcome.
      bridge: () => (window.hidBridge ?? window.ipcBridge ?? window.accessTokenBridge)!.toString(),
      network: () => fetch(new URL('/', location.href)),
      socket: () => new Promise((resolve, reject) => {
        const socket = new WebSocket(`ws://${location.host}/bridge`);
        socket.onopen = resolve;
        socket.onerror = reject;
      }),
    };
    const results = Object.entries(attempts).map(async ([name, attempt]) => {
      try {
        await attempt();
        return [name];
      } catch {
        return [];
      }
    });
    return (await Promise.all(results)).flat();
  });
  expect(reached).toEqual([]);
});

scenario(
  'without the service, signing in says so and the rest works',
  { route: '/login', args: ['--no-service'] },
  async (app) => {
    // The script for signing in comes from the service, so its absence shows as a failed load. The
    // profile then counts zero materials instead of waiting.
    await expect.poll(() => failed(app).textContent()).toContain('Failed to load WeChat sign-in SDK');
    await show(app.page, '/profile');
    await app.page.getByText('0 materials').waitFor();
    await show(app.page, '/hub');
    await app.page.getByRole('heading').first().waitFor();
  },
);
