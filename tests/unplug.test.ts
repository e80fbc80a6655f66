/*
 * Pulls and plugs keyboards at awkward moments, or slows the listing of devices, and checks that
 * the page ends up in the right place. The small helpers take the whole app and read the route,
 * the toasts or the hub's empty state. What the keyboard's log contains tells whether it was read
 * in full, in part or not at all. Pauses use real time, since they stand for moments at which
 * something might still go wrong.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect } from 'vitest';
import type { TestApp } from './harness';
import { scenario } from './scenario';
import { everything, wasRead } from './support/reading';
import { areas } from './support/wire';

const place = ({ page }: TestApp) => new URL(page.url()).hash;
/**
 * Does not wait: it gives the toasts present at this moment, so it is asked only after the hub is
 * back.
 */
const toasts = ({ page }: TestApp) => page.locator('[data-sonner-toast]').allTextContents();
const noKeyboard = ({ page }: TestApp) => page.getByText('No authorized devices').waitFor();
/** While the last opening still fails, which its card shows, a press is not heard. */
const enter = ({ page }: TestApp) => page.locator('.showcase-card .enter[aria-busy=false]').first().click();

scenario('unplugging under a device page leads quietly to the hub, and nothing leads back', {
  keyboards: ['12924'],
  route: '/hub',
}, async (app) => {
  await enter(app);
  await wasRead(app.keyboard());
  // Puts device pages into the history, through which the loop below goes back step by step.
  for (const name of ['Key Mapping', 'Performance']) await app.page.getByRole('link', { name }).click();
  await app.page.getByRole('heading', { name: 'Key Layout' }).waitFor();
  await app.keyboard().unplug();
  await noKeyboard(app);
  expect(place(app)).toBe('#/hub');
  expect(await toasts(app)).toEqual([]);
  for (const _page of ['Key Mapping', 'Lighting', 'hub']) {
    await app.page.goBack();
    await expect.poll(() => place(app)).toBe('#/hub');
    await noKeyboard(app);
  }
});

scenario('a keyboard that is unplugged while it is read can be plugged in again', {
  keyboards: ['12924'],
  route: '/hub',
}, async (app) => {
  // Holds up the reading for three seconds within area 38, so that the plug is surely pulled
  // before it is complete.
  await app.keyboard().fault({ command: '38', chunk: 3, act: 'delay', ms: 3000 });
  await enter(app);
  await expect.poll(async () => areas(await app.keyboard().log())).toMatch(/ 38$/);
  await app.keyboard().unplug();
  await noKeyboard(app);
  await app.keyboard().plug();
  // Marks the end of the first, broken attempt; the comparison with `everything` must see only the
  // second.
  const { length } = await app.keyboard().log();
  await enter(app);
  await expect.poll(async () => areas(await app.keyboard().log(length))).toBe(everything);
});

scenario('whenever the plug is pulled while a keyboard connects, the hub is back', {
  keyboards: ['12924'],
  route: '/hub',
}, async (app) => {
  // The delays let the plug be pulled at different stages, from directly after the click to 200 ms
  // into the connection.
  for (const delay of [0, 10, 25, 50, 100, 200]) {
    await enter(app);
    await wait(delay);
    await app.keyboard().unplug();
    await noKeyboard(app);
    await app.keyboard().plug();
  }
  // On a busy machine the page of the last one may still be leaving.
  await wait(1000);
  await enter(app);
  await app.page.getByRole('link', { name: 'Lighting' }).waitFor();
});

scenario(
  'on the hub nothing connects by itself',
  { keyboards: ['12924', '12913'], route: '/keyboard-driver/setting' },
  async (app) => {
    await wasRead(app.keyboard());
    await app.keyboard(0).unplug();
    await app.page.getByRole('heading', { name: 'Merrow 80 8K' }).waitFor();
    // That nothing happens can only be seen after some time has passed.
    await wait(500);
    expect(await app.keyboard(1).log()).toEqual([]);
  },
);

const listFails = ({ page }: TestApp) =>
  page.waitForEvent('console', (message) => message.text().includes('获取设备列表失败'));

scenario('a system that is too slow to list its devices takes no keyboard away', {
  keyboards: ['12924'],
  route: '/hub',
}, async (app) => {
  await enter(app);
  await wasRead(app.keyboard());
  await app.keyboard().fault({ act: 'slow-list' });
  // Listening begins before the device is plugged in, or the message could come and go unheard.
  const isTooSlow = listFails(app);
  await app.plugIn({ productId: 12737 });
  await isTooSlow;
  await wait(300);
  // The failed listing must not be taken for an empty one, which would lead to the hub.
  expect(place(app)).toBe('#/keyboard-driver/light-effect');
  expect(await app.page.getByText('No device connected').count()).toBe(0);
});

scenario('a keyboard that the system could not list in time is shown a moment later', {
  keyboards: ['12924'],
  route: '/hub',
}, async (app) => {
  await app.page.getByRole('heading', { name: 'Merrow 87' }).waitFor();
  // The page that is left may take one of these lists.
  await app.keyboard().fault({ act: 'slow-list', times: 2 });
  const isTooSlow = listFails(app);
  await app.page.reload();
  await isTooSlow;
  // Nobody acts after the failure, so the page itself has to get a later list.
  await app.page.getByRole('heading', { name: 'Merrow 87' }).waitFor();
});
