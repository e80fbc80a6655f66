/*
 * Each scenario runs the page in a real browser against simulated keyboards and judges it by what
 * those keyboards logged and what the page shows. The shared wrapper serves the page, installs the
 * keyboards, plays the scenario and then demands that no keyboard noted a violation. The scenarios
 * cover choosing between equal keyboards, unplugging and replugging, and a chooser that yields
 * nothing.
 */
import { chromium, type Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { RemapPage } from './remapPage';
import { browserKeyboards } from './support/browserKeyboards';
import { servePage } from './support/pageServer';
import { everything } from './support/reading';
import { areas, requests } from './support/wire';

/** One test with a page of its own, which was allowed to use these keyboards. */
function inBrowser(name: string, productIds: number[], play: (page: Page) => Promise<void>): void {
  test(name, async () => {
    const server = await servePage();
    const browser = await chromium.connect(process.env.LUMIVANE_TEST_BROWSER!);
    const page = await browser.newPage({ viewport: { width: 1540, height: 960 } });
    // Init scripts run only on later navigations, so the keyboards must be installed before
    // `goto`.
    await page.addInitScript(await browserKeyboards(productIds.map((productId) => ({ productId }))));
    try {
      await page.goto(server.address);
      await play(page);
      const complaints = () => window.keyboardRack!.keyboards.flatMap(({ violations }) => violations);
      expect(await page.evaluate(complaints)).toEqual([]);
    } finally {
      await browser.close();
      server.close();
    }
  });
}

/**
 * The function runs inside the page and can't see variables from here, so the index is handed over
 * as an argument.
 */
const logOf = (page: Page, id: number) => page.evaluate((at) => window.keyboardRack!.keyboards[at]!.wire.log(), id);

inBrowser(
  'in a browser the chosen one of two equal keyboards is opened, heard and changed',
  [12913, 12924, 12924],
  async (page) => {
    await page.locator('.showcase-card .enter').nth(1).click();
    await expect.poll(async () => areas(await logOf(page, 1))).toBe(everything);
    expect(requests(await logOf(page, 1))[0]).toMatch(/^06120000384a0000/);

    // The log only grows during the test; its length marks where the next step's traffic begins.
    const read = (await logOf(page, 1)).length;
    await page.evaluate(() => {
      const report = () => window.keyboardRack!.keyboards[1]!.change(0x14, [1], { report: true });
      [0, 100, 200].forEach((ms) => setTimeout(report, ms));
    });
    await expect.poll(async () => areas((await logOf(page, 1)).slice(read))).toBe('14 23');

    const heard = (await logOf(page, 1)).length;
    const remap = new RemapPage(page);
    await page.getByRole('link', { name: 'Key Mapping' }).click();
    await remap.palettes.waitFor();
    await remap.cap('KeyA').click();
    await remap.key('KeyB').click();
    // Only the end of the traffic counts here: once 17 has followed 18, the writes filtered below
    // are in the log.
    await expect.poll(async () => areas((await logOf(page, 1)).slice(heard))).toMatch(/18 17$/);
    const written = requests((await logOf(page, 1)).slice(heard)).filter((hex) => hex.startsWith('0618'));
    // Characters 8 and 9 are the fifth byte: hex `38` gives 56, `25` gives 37.
    expect(written.map((hex) => parseInt(hex.slice(8, 10), 16))).toEqual([56, 56, 56, 56, 37]);
    expect(written.join()).toContain('100005');

    // Checked last, to cover the whole run. Keyboard 2 has the same product id as the chosen one,
    // so a mix-up would show here.
    expect([...await logOf(page, 0), ...await logOf(page, 2)]).toEqual([]);
    expect(await page.locator('.app-sidebar nav a', { hasText: 'Custom Keys' }).count()).toBe(0);
  },
);

inBrowser('a keyboard that is put back is opened again', [12924], async (page) => {
  const remap = new RemapPage(page);
  await page.locator('.showcase-card .enter').click();
  await page.getByRole('link', { name: 'Key Mapping' }).click();
  await remap.cap('KeyA').waitFor();
  await page.evaluate(() => window.keyboardRack!.keyboards[0]!.unplug());
  // Without this wait the keyboard could be back before the page noticed its absence.
  await page.getByRole('heading', { name: 'No device connected' }).waitFor();
  await page.evaluate(() => window.keyboardRack!.keyboards[0]!.plug());
  // No card is clicked again: the page has to reopen the keyboard by itself.
  await remap.cap('KeyA').click();
  await remap.key('KeyB').click();
  await remap.told('Key updated');
});

inBrowser('who closes the chooser of the browser is not told that there is no keyboard', [], async (page) => {
  await page.getByRole('button', { name: 'Connect Device' }).first().click();
  const message = page.locator('[data-sonner-toast]');
  await message.waitFor();
  expect(await message.innerText()).toBe('Failed to connect device');
});
