/*
 * Builds the gallery, serves the result on this machine and tries the controls of its #trial view
 * in a headless Chromium. The tests share one page, which is loaded anew before each of them, so
 * the log and the queue of open acts start empty. A test works a control, reads window.acts, and
 * settles the oldest act with finish or fail to see what the control shows then. The order of
 * these calls decides which act is meant.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { chromium, type Browser, type Page } from 'playwright-core';
import { build, preview, type PreviewServer } from 'vite';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { findHeadlessChromium } from '../../scripts/machine.mjs';

const outDir = mkdtempSync(path.join(tmpdir(), 'kit-'));
let server: PreviewServer;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  const gallery = {
    configFile: path.join(import.meta.dirname, 'vite.config.ts'),
    logLevel: 'error',
    build: { outDir },
  } as const;
  await build(gallery);
  // Port 0 lets the system choose a free one, so the address has to be read from resolvedUrls
  // afterwards.
  server = await preview({ ...gallery, preview: { host: '127.0.0.1', port: 0 } });
  // All pages of one browser are drawn in turn, and those of other scenarios would hold this one up.
  browser = await chromium.launch({ executablePath: findHeadlessChromium() ?? undefined });
  page = await browser.newPage();
  await page.goto(`${server.resolvedUrls!.local[0]}#trial`);
});

afterAll(async () => {
  // If the setup failed early, browser or server is still undefined; without the question marks
  // the clean-up would throw and leave the folder behind.
  await browser?.close();
  await server?.close();
  rmSync(outDir, { recursive: true });
});

beforeEach(async () => {
  // The pointer keeps its place over a reload, and what lies under it would start out hovered.
  await page.mouse.move(0, 0);
  await page.reload();
});

const acts = () => page.evaluate(() => window.acts);
const finish = (result?: unknown) => page.evaluate((value) => window.finish(value), result);
const named = (role: 'button' | 'slider' | 'switch' | 'spinbutton', name: string) =>
  page.getByRole(role, { name, exact: true });
/**
 * Polls, because the focus may move some time after the key press or click that causes it.
 */
const focusIsOn = (name: string) =>
  expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe(name);

test('a slider acts once, at the end of a drag, and keeps its place until the act has ended', async () => {
  const thumb = named('slider', 'Light');
  // The box is that of the thumb's grandparent, which is as wide as the slider. A share of 0.7 of
  // that width stands for 70, as the range is 0 to 100.
  const box = (await thumb.locator('xpath=../..').boundingBox())!;
  const at = (share: number) => [box.x + box.width * share, box.y + box.height / 2] as const;
  // A press of the right button must not act; the empty log further down shows that it did not.
  await page.mouse.click(...at(0.9), { button: 'right' });
  await page.mouse.move(...at(0.2));
  await page.mouse.down();
  await page.mouse.move(...at(0.5));
  expect(await thumb.getAttribute('aria-valuenow')).toBe('50');
  expect(await acts()).toEqual([]);
  await page.mouse.move(...at(0.7));
  await page.mouse.up();
  expect(await acts()).toEqual(['light 70']);
  expect(await thumb.getAttribute('aria-valuenow')).toBe('70');
  await finish();
  // The value in Trial is still 20, so the thumb goes back there once the act has ended.
  await expect.poll(() => thumb.getAttribute('aria-valuenow')).toBe('20');

  // A drag that ends where it began logs nothing. The arrow key then goes from 20 to 21, the
  // second entry of the log.
  await page.mouse.move(...at(0.2));
  await page.mouse.down();
  await page.mouse.move(...at(0.6));
  await page.mouse.move(...at(0.2));
  await page.mouse.up();
  await thumb.press('ArrowRight');
  expect(await acts()).toEqual(['light 70', 'light 21']);
});

test('an older act that ends does not take back what the user chose since', async () => {
  const power = named('switch', 'Power');
  await power.click();
  await power.click();
  await power.click();
  // Three acts are open: true, false, true. Ending the first two must not disturb the third, which
  // is what the switch shows; after the third it shows its constant false again.
  await finish();
  await finish();
  expect(await power.getAttribute('aria-checked')).toBe('true');
  await finish();
  await expect.poll(() => power.getAttribute('aria-checked')).toBe('false');
  expect(await acts()).toEqual(['power true', 'power false', 'power true']);
});

test('a choice is marked within a frame, and taken back when its act fails', async () => {
  const power = named('switch', 'Power');
  const errors: Error[] = [];
  page.on('pageerror', (error) => errors.push(error));
  // Click and look happen inside the page, since a round trip to the browser could take longer
  // than a frame.
  const inNextFrame = await power.evaluate((control: HTMLElement) => new Promise((seen) => {
    control.click();
    requestAnimationFrame(() => seen([control.ariaChecked, control.ariaBusy, 'onItsWay' in control.dataset]));
  }));
  expect(inNextFrame).toEqual(['true', 'true', true]);
  await page.evaluate(() => window.fail());
  await expect.poll(() => power.getAttribute('aria-busy')).toBe(null);
  expect(await power.getAttribute('aria-checked')).toBe('false');
  // A rejected act that the control did not catch would turn up here as a page error.
  expect(errors).toEqual([]);
});

test('of many things each shows its own newest choice', async () => {
  const caps = () =>
    page.locator('[aria-label^="Key "]').evaluateAll((found) =>
      found.map((cap) => `${cap.textContent}${cap.ariaBusy ? '…' : ''}`).join(' ')
    );
  await named('button', 'Key A').click();
  await named('button', 'Both').click();
  expect(await caps()).toBe('Y… Y… D');
  // This ends the X of key A, the oldest act. Y is newer and stays, still open, on A and S.
  await finish();
  await named('button', 'Key S').click();
  expect(await caps()).toBe('Y… X… D');
  // Now the act of Both is the oldest. A loses its Y and shows its own legend; S keeps the newer
  // X.
  await page.evaluate(() => window.fail());
  await expect.poll(caps).toBe('A X… D');
});

test('a number acts when the field is left, within its bounds, and Escape takes the typing back', async () => {
  const depth = named('spinbutton', 'Depth');
  // The comma counts as a decimal sign: 2.345 becomes 2.35 at a step of 0.01.
  await depth.fill('2,345');
  expect(await acts()).toEqual([]);
  await depth.press('Enter');
  expect(await depth.inputValue()).toBe('2.35');
  await finish();
  await expect.poll(() => depth.inputValue()).toBe('1.50');
  await depth.fill('9');
  await depth.press('Escape');
  expect(await depth.inputValue()).toBe('1.50');
  // Leaving the field with 9 acts with 4, the upper bound.
  await depth.fill('9');
  await depth.blur();
  await finish();
  await expect.poll(() => depth.inputValue()).toBe('1.50');
  await depth.press('ArrowDown');
  expect(await acts()).toEqual(['depth 2.35', 'depth 4', 'depth 1.49']);
});

test('a confirm dialog stays while its act works and after a failure, then gives the focus back', async () => {
  const dialog = page.getByRole('alertdialog');
  await named('button', 'Delete…').press('Enter');
  await named('button', 'Delete').click();
  // Forced, so that Playwright does not wait for the busy button to become usable. Neither this
  // click nor Escape may start a second act or close the dialog.
  await named('button', 'Saving…').click({ force: true });
  await page.keyboard.press('Escape');
  expect(await acts()).toEqual(['delete']);
  // An act that ends with false counts as failed: the dialog stays, and Delete can be pressed
  // again. Ending with undefined closes it.
  await finish(false);
  await named('button', 'Delete').click();
  await finish();
  await expect.poll(() => dialog.count()).toBe(0);
  await focusIsOn('Delete…');
  expect(await acts()).toEqual(['delete', 'delete']);
});

test('what is pressed in the menu of a tile does not press or drag the tile', async () => {
  await named('button', 'Menu').click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  // A press that reached the tile around the menu would have added "drag" or "tile".
  expect(await acts()).toEqual(['edit']);
});

test('a popover that is opened while the last one goes stays open', async () => {
  await named('button', 'Shapes').click();
  await focusIsOn('Choose');
  const colours = named('button', 'Colours');
  // The promise is wrapped in an object because a bare one would be awaited at once, before Escape
  // is pressed.
  const opened = await colours.evaluateHandle((button: HTMLElement) => ({
    byThen: new Promise((resolve) => {
      // Clicks in the very moment in which the old popover leaves the document. The 50 ms after it
      // give a late close the time to do its harm.
      new MutationObserver((_changes, observer) => {
        if (document.querySelector('.ui-popover')) return;
        observer.disconnect();
        button.click();
        setTimeout(resolve, 50);
      }).observe(document.body, { childList: true });
    }),
  }));
  await page.keyboard.press('Escape');
  await opened.evaluate(({ byThen }) => byThen);
  expect(await colours.getAttribute('aria-expanded')).toBe('true');
});

test('messages go by themselves, also after the action of one beside them was pressed', async () => {
  const messages = page.locator('.ui-toast');
  await named('button', 'Messages').click();
  await named('button', 'Sign in').click();
  await expect.poll(() => messages.count()).toBe(2);
  // Messages wait while the pointer is over them, and it still rests where "Sign in" was.
  await page.mouse.move(0, 0);
  await expect.poll(() => messages.count()).toBe(0);
});

test('an open drawer leaves the title bar usable, and Escape empties its search before it closes', async () => {
  const search = page.getByRole('searchbox');
  await named('button', 'Drawer…').click();
  await search.fill('ab');
  await search.press('Escape');
  expect(await search.inputValue()).toBe('');
  await page.getByText('Minimise').click();
  expect(await acts()).toEqual(['minimise']);
  // The search is empty by now, so this second Escape reaches the drawer.
  await search.press('Escape');
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);
  await focusIsOn('Drawer…');
});
