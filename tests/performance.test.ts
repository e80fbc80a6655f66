/*
 * Works the switches and fields of the performance page and compares the settings area of a
 * simulated keyboard, read with command 14 and written with 15, byte by byte. Several scenarios
 * delay or refuse a write, to see what the page shows and keeps meanwhile. Where requests are
 * counted, wasRead is awaited first and the log is taken from that moment on, so that the first
 * reading does not mix in.
 */
import { expect } from 'vitest';
import type { Page } from 'playwright-core';
import { elapse, show } from './harness';
import { scenario } from './scenario';
import { wasRead } from './support/reading';
import { areas, requests } from './support/wire';

const PAGE = '/keyboard-driver/performance';
/**
 * Where the sleep time starts in area 14: two bytes, the low one first.
 */
const BYTES_OF_TIMER = 17;

const row = (page: Page, id: string) => page.locator(`#performance-${id}`);
const isOn = (page: Page, id: string) => row(page, id).getAttribute('aria-checked');

scenario('a switch changes its own byte, two at once change both, and a refused one goes back', {
  keyboards: ['12913'],
  route: '/hub',
}, async (app) => {
  const { page } = app;
  const keyboard = app.keyboard();
  // Each byte holds its own index, so a byte written to the wrong place would show. Byte 12 is
  // thus 12, and the switch counts it as on.
  const before = Array.from({ length: 64 }, (_, at) => at);
  await keyboard.change('14', before);
  await show(page, PAGE);
  await expect.poll(() => isOn(page, 'win-lock')).toBe('true');
  await wasRead(keyboard);
  const since = await keyboard.now();
  await row(page, 'win-lock').click();
  // The page may have asked for its settings once more before.
  await expect.poll(async () => areas(await keyboard.log(since))).toMatch(/15 14$/);
  const after = before.with(12, 0);
  expect(await keyboard.area('14')).toEqual(after);
  // The 64 bytes go out in two parts: 0x38, which is 56, from the start, and the last 8 from
  // there.
  expect(requests(await keyboard.log(since), /15/).map((hex) => hex.slice(0, 10))).toEqual([
    '0615000038',
    '0615380008',
  ]);

  await row(page, 'six-key').click();
  await expect.poll(() => keyboard.area('14')).toEqual(after.with(13, 0));
  // Slows the writing down, so that the second click falls into the time of the first write. Were
  // it built on the old bytes, it would undo the first change.
  await keyboard.fault({ command: '15', act: 'delay', ms: 300, times: 0 });
  await row(page, 'win-lock').click();
  await row(page, 'six-key').click();
  expect(await isOn(page, 'six-key')).toBe('true');
  await expect.poll(() => keyboard.area('14')).toEqual(after.with(12, 1).with(13, 1));
  await keyboard.heal();

  await keyboard.fault({ command: '15', chunk: 0, act: 'refuse' });
  await row(page, 'win-lock').click();
  await page.getByText('Save failed').waitFor();
  // The switch was on, so after the refused change it has to be on again.
  await expect.poll(() => isOn(page, 'win-lock')).toBe('true');
});

scenario('keys that are swapped before the keyboard has told its layers leave Mac Mode on', {
  keyboards: ['12924'],
  route: PAGE,
}, async (app) => {
  const { page } = app;
  const turn = async (id: string) => {
    await row(page, id).click();
    // The attribute is gone once the change is done, and only then may the next step start.
    await expect.poll(() => row(page, id).getAttribute('aria-busy')).toBe(null);
  };
  await wasRead(app.keyboard());
  await turn('mac-mode');
  // Command 17 reads the layers. Slowed down, it is still under way when the keys are swapped
  // right after the reload.
  await app.keyboard().fault({ command: '17', act: 'delay', ms: 300, times: 0 });
  await page.reload();
  await turn('wasd-swap');
  expect([await isOn(page, 'mac-mode'), await isOn(page, 'wasd-swap')]).toEqual(['true', 'true']);
  await app.keyboard().heal();
  await turn('mac-mode');
  expect([await isOn(page, 'mac-mode'), await isOn(page, 'wasd-swap')]).toEqual(['false', 'true']);
});

scenario(
  'times for sleep are kept in seconds, whatever is typed',
  { keyboards: ['12913'], route: PAGE },
  async (app) => {
    const timer = app.page.getByRole('group', { name: '2.4G Sleep Timer' });
    const [field, apply] = [timer.getByRole('spinbutton'), timer.getByRole('button', { name: 'Apply' })];
    const holds = (...bytes: number[]) =>
      expect.poll(async () => (await app.keyboard().area('14')).slice(BYTES_OF_TIMER, BYTES_OF_TIMER + 2)).toEqual(
        bytes,
      );
    await timer.getByRole('button', { name: '5 min' }).click();
    // 5 minutes are 300 seconds, 0x012c, stored as 2c 01.
    await holds(0x2c, 0x01);
    await expect.poll(() => field.inputValue()).toBe('5');
    for (const nothing of ['', '0']) {
      await field.fill(nothing);
      // Neither nothing nor 0 is a time: the field is left empty and cannot be applied.
      expect([await field.inputValue(), await apply.isDisabled()]).toEqual(['', true]);
    }
    // Both end at 1000 minutes, 60000 seconds or 0xea60. 1093 minutes would be 65580 seconds, more
    // than two bytes hold, and would wrap round to 44.
    for (const tooMuch of ['1001', '1093']) {
      await field.fill(tooMuch);
      await apply.click();
      await holds(0x60, 0xea);
      await expect.poll(() => field.inputValue()).toBe('1000');
    }
    await app.page.getByRole('radio', { name: '2K' }).click();
    await expect.poll(async () => (await app.keyboard().area('14'))[45]).toBe(2);
  },
);

scenario('keys that are tried change nothing while the mouse is used', {
  keyboards: ['12913'],
  route: PAGE,
}, async (app) => {
  const { page } = app;
  const keyboard = app.keyboard();
  const timer = page.getByRole('group', { name: '2.4G Sleep Timer' }).getByRole('spinbutton');
  const tryKeys = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await wasRead(keyboard);
  const settings = await keyboard.area('14');
  // Low enough for the page to scroll, or Space could not be seen to move it.
  await page.setViewportSize({ width: 1280, height: 600 });
  const scrolled = () =>
    page.evaluate(() => [...document.querySelectorAll('*')].map(({ scrollTop }) => scrollTop).filter(Boolean));
  await row(page, 'wasd-swap').click();
  const before = await scrolled();
  await tryKeys('Space', 'Enter');
  await elapse(page, 300);
  // Space and Enter have neither scrolled the page nor, as the last check shows, turned the switch
  // back.
  expect(await scrolled()).toEqual(before);
  await page.getByRole('radio', { name: '2K' }).click();
  // An arrow key would otherwise choose the next rate in the group.
  await tryKeys('w', 'ArrowRight');
  await timer.fill('7');
  await tryKeys('Enter', '1', '2');
  // The typed digits are dropped as well, although the field was filled just before.
  expect(await timer.inputValue()).toBe('7');

  // Tab goes on from there, and makes every key count again.
  await page.keyboard.press('Tab');
  await page.getByRole('button', { name: 'Apply' }).and(page.locator(':focus')).waitFor();
  await page.keyboard.press('Shift+Tab');
  // Coming by Tab selects what the field holds, so 8 replaces the 7.
  await tryKeys('8', 'Enter');
  // 8 minutes are 480 seconds, 0x01e0. The swap and the rate are each changed once, by the mouse,
  // and all other bytes are as they were.
  const chosen = settings.with(14, 1).with(45, 2).with(BYTES_OF_TIMER, 0xe0).with(BYTES_OF_TIMER + 1, 1);
  await expect.poll(() => keyboard.area('14')).toEqual(chosen);
});

scenario('the section that was clicked stays marked until the page is scrolled by hand', {
  keyboards: ['12913'],
  route: PAGE,
}, async ({ page }) => {
  const marked = () => page.locator('.sectioned-page [aria-current]').textContent();
  const pane = page.locator('#performance-settings-main');
  await row(page, 'win-lock').waitFor();
  await page.setViewportSize({ width: 1280, height: 720 });
  await page.getByRole('button', { name: 'Performance / Power' }).click();
  // Less than one pixel from the end, as scroll positions can be fractions.
  await expect.poll(() => pane.evaluate((it) => it.scrollHeight - it.clientHeight - it.scrollTop)).toBeLessThan(1);
  await elapse(page, 100);
  expect(await marked()).toBe('Performance / Power');
  // Once more at another height, since how far the page can scroll depends on it.
  await page.setViewportSize({ width: 1280, height: 780 });
  await page.getByRole('button', { name: 'Performance / Power' }).click();
  await elapse(page, 100);
  expect(await marked()).toBe('Performance / Power');
  await pane.hover();
  // The wheel counts as scrolling by hand, so the mark follows the page again.
  await page.mouse.wheel(0, -1000);
  await expect.poll(marked).toBe('Key Layout');
});

scenario('Mac mode on a keyboard without a right Meta key', { keyboards: ['12913'], route: PAGE }, async (app) => {
  const { page } = app;
  const keyboard = app.keyboard();
  await expect.poll(() => isOn(page, 'mac-mode')).toBe('false');
  await wasRead(keyboard);
  const since = await keyboard.now();
  await row(page, 'mac-mode').click();
  await expect.poll(async () => areas(await keyboard.log(since))).toMatch(/15 18 17 34 33 14$/);
  // Area 16 is searched for the bytes of right Alt; the same offset in area 17 is where its
  // changed mapping has to stand.
  const rightAlt = Buffer.from(await keyboard.area('16')).indexOf(Buffer.from([0x10, 0x40, 0]));
  expect((await keyboard.area('17')).slice(rightAlt, rightAlt + 3)).toEqual([0x10, 0x80, 0]);
  expect((await keyboard.area('14'))[26]).toBe(0);
  await page.reload();
  // After the reload the switch must be told from what the keyboard holds, and byte 26 is 0 there.
  await expect.poll(() => isOn(page, 'mac-mode')).toBe('true');

  // With right Alt as its own again, by a profile that is chosen on the keyboard while the switch is looked at.
  await keyboard.change('17', [0x10, 0x40, 0], { offset: rightAlt });
  await keyboard.change('30', [1]);
  await show(page, '/hub');
  const next = await keyboard.now();
  await page.reload();
  await show(page, '/keyboard-driver/light-effect');
  await wasRead(keyboard, next);
  await show(page, PAGE);
  await expect.poll(() => isOn(page, 'mac-mode')).toBe('false');
  // Reported by the keyboard itself, so the page has to follow without a reload.
  await keyboard.change('30', [0], { report: true });
  await expect.poll(() => isOn(page, 'mac-mode')).toBe('true');
});

scenario('a keyboard that can be tilted', { keyboards: ['49271:12819'], route: PAGE }, async (app) => {
  const { page } = app;
  const keyboard = app.keyboard();
  await row(page, 'gyro-enable').click();
  await page.getByRole('combobox', { name: 'Upward Tilt Trigger' }).click();
  expect(await page.getByRole('option').count()).toBe(11);
  await page.getByRole('option', { name: 'Backlight On/Off' }).click();
  await page.getByRole('radio', { name: 'Sensitive Mode' }).click();
  await expect.poll(async () => (await keyboard.area('14')).slice(46, 53)).toEqual([1, 1, 0, 0, 0, 5, 0]);

  // Keeps the write open for four seconds, so that the defaults are asked for while it is still
  // under way.
  await keyboard.fault({ command: '15', act: 'delay', ms: 4000 });
  await row(page, 'gyro-enable').click();
  // The choices vanish with the click, before the keyboard has answered; only the busy mark tells
  // that it has not.
  expect(await page.getByText('Upward Tilt Trigger').count()).toBe(0);
  expect(await row(page, 'gyro-enable').getAttribute('aria-busy')).toBe('true');
  await page.getByRole('button', { name: 'Restore Defaults' }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  // Area 23 holds the defaults. The delayed write must not come out on top of them.
  await expect.poll(() => keyboard.area('14')).toEqual(await keyboard.area('23'));
  await page.getByText('Upward Tilt Trigger').waitFor({ state: 'detached' });
});
