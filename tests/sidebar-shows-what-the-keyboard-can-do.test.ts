/*
 * Checks that the menu and the open page follow what the chosen keyboard can do. A table of
 * product IDs gives the telling menu entries that each of three keyboards should have, and the
 * scenarios compare the menu with it after a choice, or while a receiver is still being read. The
 * last scenario goes from a keyboard through home to the studio.
 */
import { expect } from 'vitest';
import { show, type TestApp } from './harness';
import { scenario } from './scenario';

/** Of these pages every keyboard has the first; what it has of the others tells what it can do. */
const telling = ['Lighting', 'Advanced Keys', 'Actuation', 'Switches & Calibration'];
/**
 * Keys that look like whole numbers are enumerated in ascending order, however they are written
 * here. The first scenario uses that order for the keyboards it starts and for their places in the
 * switcher.
 */
const entries: Record<string, string[]> = { 12700: telling.slice(0, 1), 12737: telling.slice(0, 3), 12913: telling };

/** Those of them that the menu shows. */
const menuOf = ({ page }: TestApp) => async () =>
  (await page.locator('.app-sidebar nav a').allTextContents()).filter((name) => telling.includes(name));

scenario(
  'the menu follows the chosen keyboard',
  { keyboards: Object.keys(entries), route: '/hub' },
  async (app) => {
    const { page } = app;
    const menu = menuOf(app);
    await page.locator('.showcase-card .enter').first().click();
    await expect.poll(menu).toEqual(entries[12700]);
    for (const [at, productId] of Object.keys(entries).entries()) {
      // The first keyboard was already entered through its card.
      if (at === 0) continue;
      await page.locator('.device-switcher').click();
      await page.getByRole('option').nth(at).click();
      await expect.poll(menu).toEqual(entries[productId]);
    }
    // Whichever sheet the build puts first, those of components win over the resets.
    const row = page.locator('.app-sidebar nav a').first();
    expect(await row.evaluate((link) => parseFloat(getComputedStyle(link).paddingLeft))).toBeGreaterThan(0);
  },
);

scenario('behind a receiver nothing is shown that the next moment would change', {
  keyboards: ['49271:12913'],
  route: '/hub',
}, async (app) => {
  const { page } = app;
  const menu = menuOf(app);
  // Answers to this command come four seconds late, which keeps the page in its syncing state long
  // enough to look at it.
  await app.keyboard().fault({ command: '12', act: 'delay', ms: 4000 });
  await page.getByText('2.4G Wireless').waitFor();
  await page.locator('.showcase-card .enter').click();
  await page.getByText('Syncing device data').waitFor();
  // Read once and not polled, since this must be true during the delay: only the entry that every
  // keyboard has, and an empty bench. The full menu is awaited afterwards.
  expect([await menu(), await page.locator('.bench').innerText()]).toEqual([['Lighting'], '']);
  await expect.poll(menu).toEqual(entries[12913]);
  await page.getByRole('tab', { name: 'Backlight' }).waitFor();
});

scenario('a page that another keyboard lacks is left when that one is chosen', {
  keyboards: ['12924', '12700'],
  route: '/keyboard-driver/axis',
}, async ({ page }) => {
  await page.getByRole('button', { name: 'Calibration Mode' }).waitFor();
  await page.locator('.device-switcher').click();
  // This keyboard lacks the page that is open, so the program has to go to one that it has.
  await page.getByRole('option', { name: 'Corran 87' }).click();
  await expect.poll(() => page.locator('.app-sidebar [aria-current=page]').textContent()).toBe('Lighting');
});

scenario('the studio shows its pages, also to somebody who comes from a keyboard by way of home', {
  keyboards: ['12924'],
  route: '/keyboard-driver/light-effect',
}, async ({ page }) => {
  await page.getByRole('button', { name: 'Back to Home' }).click();
  await page.getByRole('button', { name: /^Open controls/ }).waitFor();
  await show(page, '/light-sync/library');
  await page.getByRole('link', { name: 'Editor' }).waitFor();
});
