import { readFileSync } from 'node:fs';
import path from 'node:path';
import { expect } from 'vitest';
import type { TestApp } from './harness';
import { REMAP_PAGE, RemapPage } from './remapPage';
import { scenario } from './scenario';
import { EDITOR, EditorPage } from './studio/editorPage';
import { requests } from './support/wire';

const CHUNKS = 5;

/** A key of the board gets another function, and the keyboard takes its time over two of the table's parts. */
async function changeSlowly(app: TestApp): Promise<() => Promise<number>> {
  const remap = new RemapPage(app.page);
  await remap.cap('F5').click();
  for (const chunk of [1, CHUNKS - 1]) await app.keyboard().fault({ command: '18', chunk, act: 'delay', ms: 1500 });
  await remap.key('KeyA').click();
  const written = async () => requests(await app.keyboard().log(), /18/).length;
  await expect.poll(written, { interval: 10 }).toBe(2);
  return written;
}

const ways: [string, (app: TestApp) => unknown][] = [
  ['the tray', (app) => app.onDesktop({ click: 'Quit' })],
  ['the window', (app) => app.page.evaluate(() => window.windowBridge!.close())],
  ['the system', (app) => app.host.process.kill('SIGTERM')],
];

for (const [who, leave] of ways) {
  scenario(
    `${who} ends the program only when a change is whole`,
    { keyboards: ['12924'], route: REMAP_PAGE },
    async (app) => {
      const written = await changeSlowly(app);
      await leave(app);
      await expect.poll(written, { interval: 20 }).toBe(CHUNKS);
      expect(await app.ended()).toBe(0);
    },
  );
}

const chosen: [string, string, number, (app: TestApp) => Promise<void>][] = [
  ['a step of the actuation point', 'keyTravel', 0x38, async ({ page }) => {
    await page.locator('[data-key][aria-label^="KeyW,"]').click();
    await page.getByRole('button', { name: 'Increase' }).first().click();
  }],
  ['an effect', 'light-effect', 0x14, async ({ page }) => {
    await page.getByRole('radio', { name: 'Neon Glow', exact: true }).click();
  }],
];

for (const [what, page, area, choose] of chosen) {
  scenario(
    `${what} that was chosen just before the end is written`,
    { keyboards: ['12924'], route: `/keyboard-driver/${page}` },
    async (app) => {
      const written = async () =>
        requests(await app.keyboard().log()).filter((hex) => hex.startsWith(`06${(area + 1).toString(16)}`)).length;
      await choose(app);
      expect(await written()).toBe(0);
      await app.page.evaluate(() => window.windowBridge!.close());
      await expect.poll(written, { interval: 20 }).toBeGreaterThan(1);
      expect(await app.ended()).toBe(0);
    },
  );
}

scenario('an effect that was saved just before the end reaches the service', { route: EDITOR }, async (app) => {
  const editor = new EditorPage(app);
  await editor.signIn();
  await editor.add('矩形', '基础矩形');
  await editor.button('保存素材').click();
  await app.page.getByPlaceholder('请输入素材名称').fill('Late');
  await app.onService({ expireTokens: true });
  await app.page.keyboard.press('Enter');
  await app.page.evaluate(() => window.windowBridge!.close());
  expect(await app.ended()).toBe(0);
  expect(readFileSync(path.join(app.data, 'service/data.json'), 'utf8')).toContain('Late');
});
