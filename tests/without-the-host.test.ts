import { chromium } from 'playwright-core';
import { expect, test } from 'vitest';
import { RemapPage } from './remapPage';
import { browserKeyboards } from './support/browserKeyboards';
import { servePage } from './support/pageServer';
import { everything } from './support/reading';
import { areas, requests } from './support/wire';

test('in a browser the chosen one of two equal keyboards is opened, heard and changed', async () => {
  const server = await servePage();
  const browser = await chromium.connect(process.env.LUMIVANE_TEST_BROWSER!);
  const page = await browser.newPage({ viewport: { width: 1540, height: 960 } });
  await page.addInitScript(await browserKeyboards([{ productId: 12913 }, { productId: 12924 }, { productId: 12924 }]));
  const logOf = (id: number) => page.evaluate((at) => window.keyboardRack!.keyboards[at]!.wire.log(), id);
  try {
    await page.goto(server.address);
    await page.locator('.showcase-card .enter').nth(1).click();
    await expect.poll(async () => areas(await logOf(1))).toBe(everything);
    expect(requests(await logOf(1))[0]).toMatch(/^06120000384a0000/);

    const read = (await logOf(1)).length;
    await page.evaluate(() => {
      const report = () => window.keyboardRack!.keyboards[1]!.change(0x14, [1], { report: true });
      [0, 100, 200].forEach((ms) => setTimeout(report, ms));
    });
    await expect.poll(async () => areas((await logOf(1)).slice(read))).toBe('14 23');

    const heard = (await logOf(1)).length;
    const remap = new RemapPage(page);
    await page.getByRole('link', { name: 'Key Mapping' }).click();
    await remap.palettes.waitFor();
    await remap.cap('KeyA').click();
    await remap.key('KeyB').click();
    await expect.poll(async () => areas((await logOf(1)).slice(heard))).toMatch(/18 17$/);
    const written = requests((await logOf(1)).slice(heard)).filter((hex) => hex.startsWith('0618'));
    expect(written.map((hex) => parseInt(hex.slice(8, 10), 16))).toEqual([56, 56, 56, 56, 37]);
    expect(written.join()).toContain('100005');

    expect([...await logOf(0), ...await logOf(2)]).toEqual([]);
    expect(await page.evaluate(() => window.keyboardRack!.keyboards.flatMap(({ violations }) => violations))).toEqual(
      [],
    );
    expect(await page.locator('.app-sidebar nav a', { hasText: 'Custom Keys' }).count()).toBe(0);
  } finally {
    await browser.close();
    server.close();
  }
});
