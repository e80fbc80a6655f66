/*
 * Ends the program at awkward moments and checks what is left behind. The scenarios leave by tray,
 * window or signal and expect 0 from `app.ended()`. Where a keyboard is involved in a write, they
 * start the program again and compare the keyboard's areas with what was chosen or held before.
 * Where work is unsaved, they answer the question the program asks, first to stay and finally to
 * quit. The last one looks for the saved effect in the service's own data.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { expect } from 'vitest';
import { AdvancedKeysPage } from './advancedKeysPage';
import { pressEscape, show, type TestApp } from './harness';
import { holds, placeOf, REMAP_PAGE, RemapPage } from './remapPage';
import { scenario } from './scenario';
import { EDITOR, EditorPage } from './studio/editorPage';
import { wasRead } from './support/reading';
import { requests } from './support/wire';

/**
 * HID usage numbers of the two keys, by which `placeOf` finds their places.
 */
const [F5, F6] = [0x3e, 0x3f];

/** A key of the board gets another function, and the keyboard takes its time over the second part of the table. */
async function changeSlowly(app: TestApp) {
  const remap = new RemapPage(app.page);
  await remap.cap('F5').click();
  // The delay is set before the key is picked, so that it is in place when the table is written.
  // Chunks count from 0, so 1 is the second part.
  await app.keyboard().fault({ command: '18', chunk: 1, act: 'delay', ms: 500 });
  await remap.key('KeyA').click();
  // Returns as soon as the second request is in the log, while its answer is still held back for
  // 500 ms. Polling every 10 ms leaves the caller most of that time to end the program in the
  // middle of the change.
  await expect.poll(async () => requests(await app.keyboard().log(), /18/).length, { interval: 10 }).toBe(2);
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
      const [changed, other] = [await placeOf(app, F5), await placeOf(app, F6)];
      await changeSlowly(app);
      await leave(app);
      expect(await app.ended()).toBe(0);
      // Before its first change the next run takes back what is half done.
      await app.start();
      const remap = new RemapPage(app.page);
      await remap.cap('F6').click();
      await remap.key('KeyB').click();
      // F6 is checked first: once it holds B (0x05), the new run has made its first change, and
      // with it any taking back is over. F5 still holding A (0x04) then shows that the slow change
      // was finished before the end.
      await holds(app, '17', other, [0x10, 0, 0x05]);
      await holds(app, '17', changed, [0x10, 0, 0x04]);
    },
  );
}

scenario(
  'whoever closes the window while a profile is applied leaves the whole profile on a keyboard behind its receiver',
  { keyboards: ['49271:12924'], route: REMAP_PAGE },
  async (app) => {
    const { page } = app;
    // Gives both areas as a pair: index 0 is area 17, index 1 is area 38. `changed` picks by the
    // same index.
    const held = () => Promise.all(['17', '38'].map((area) => app.keyboard().area(area)));
    const button = (name: string) => page.getByRole('button', { name, exact: true });
    const changed = async (at: number, before: number[][]) =>
      expect.poll(async () => (await held())[at]).not.toEqual(before[at]);
    await wasRead(app.keyboard());
    await show(page, '/keyboard-driver/setting');
    await page.getByRole('button', { name: /^Create/ }).click();
    await button('Profile 2').waitFor();
    // Taken after the profile is created and before any edit, so it is the state that applying the
    // profile has to bring back.
    const before = await held();
    await show(page, REMAP_PAGE);
    const remap = new RemapPage(page);
    await remap.cap('F5').click();
    await remap.key('KeyA').click();
    // Each edit must have reached the keyboard before going on; otherwise the comparison at the
    // end could hold without the profile ever being applied.
    await changed(0, before);
    await show(page, '/keyboard-driver/keyTravel');
    await page.locator('[data-key][aria-label^="KeyW,"]').click();
    await page.getByRole('button', { name: 'Increase' }).first().click();
    await changed(1, before);
    await show(page, '/keyboard-driver/setting');
    // Slows the keyboard only now, so the edits above run at full speed and the applying does not.
    await app.keyboard().fault({ act: 'delay', ms: 10, times: 0 });
    await button('Profile 2').click();
    await button('Apply to Device').click();
    // Follows the click at once, without waiting for a sign that the profile is applied.
    await page.evaluate(() => window.windowBridge!.close());
    expect(await app.ended()).toBe(0);
    await app.start();
    expect(await held()).toEqual(before);
  },
);

/**
 * Each case holds its name, the page it starts on, the keyboard area it alters and the steps that
 * choose the value.
 */
const chosen: [string, string, string, (app: TestApp) => Promise<void>][] = [
  ['a step of the actuation point', 'keyTravel', '38', async ({ page }) => {
    await page.locator('[data-key][aria-label^="KeyW,"]').click();
    await page.getByRole('button', { name: 'Increase' }).first().click();
  }],
  ['a number', 'keyTravel', '38', async ({ page }) => {
    await page.locator('[data-key][aria-label^="KeyW,"]').click();
    await page.locator('.travel-column').first().getByRole('spinbutton').fill('1.5');
  }],
  ['an effect', 'light-effect', '14', async ({ page }) => {
    await page.getByRole('radio', { name: 'Neon Glow', exact: true }).click();
  }],
];

for (const [what, page, area, choose] of chosen) {
  scenario(
    `${what} that was chosen just before the end is written`,
    { keyboards: ['12924'], route: `/keyboard-driver/${page}` },
    async (app) => {
      const before = await app.keyboard().area(area);
      await choose(app);
      // The area is still unchanged right after the choice, so the write is yet to come when the
      // window closes. Without this check the case would also pass if the value had been written
      // at once.
      expect(await app.keyboard().area(area)).toEqual(before);
      await app.page.evaluate(() => window.windowBridge!.close());
      expect(await app.ended()).toBe(0);
      await app.start();
      expect(await app.keyboard().area(area)).not.toEqual(before);
    },
  );
}

scenario('a drawing that was not saved goes only when its user says so', { route: EDITOR }, async (app) => {
  const { page } = app;
  const editor = new EditorPage(app);
  // Resolves when the question is on the screen, not when the program has ended.
  const leave = async () => {
    await page.evaluate(() => window.windowBridge!.close());
    await page.getByText('The drawing in the light studio is not saved').waitFor();
  };
  const answer = async (name: string) => {
    await leave();
    await page.getByRole('button', { name }).click();
  };
  await editor.signIn();
  await editor.add('矩形', '基础矩形');
  await answer('Cancel');
  // Waits until the question is gone, so that the next one found is a new one.
  await page.getByRole('button', { name: 'Quit' }).waitFor({ state: 'detached' });
  // Also while it is on its way to a service that is slow, and may refuse it.
  await app.onService({ trouble: { path: '/userElectronMaterials/save', delay: 20_000 } });
  // The service holds the save back for 20 seconds, so it is still under way when the window is
  // closed below.
  await editor.button('保存素材').click();
  await page.getByPlaceholder('请输入素材名称').fill('Slow');
  await page.keyboard.press('Enter');
  // Who stays after all, while the program still waits, is asked again.
  await leave();
  // Clicks inside the page to keep the two answers only 100 ms apart. The buttons are looked up
  // anew each round and only among enabled ones; if Cancel could not be pressed after Quit, `find`
  // would give nothing and the step would throw.
  await page.evaluate(async () => {
    for (const name of ['Quit', 'Cancel']) {
      const buttons = document.querySelectorAll<HTMLButtonElement>('.ui-dialog button:enabled');
      [...buttons].find((button) => button.textContent === name)!.click();
      await new Promise((resolve) => {
        setTimeout(resolve, 100);
      });
    }
  });
  await page.getByRole('button', { name: 'Quit' }).waitFor({ state: 'detached' });
  // `answer` closes the window again first, so this also shows that the earlier Quit was
  // withdrawn.
  await answer('Quit');
  expect(await app.ended()).toBe(0);
});

/**
 * Each case holds its name, the page it starts on, the title the question must quote and the steps
 * that leave the work unsaved.
 */
const unsaved: [string, string, string, (app: TestApp) => Promise<void>][] = [
  ['a half recorded macro', 'pressKey', 'Edit Macro Key', async ({ page }) => {
    const remap = new RemapPage(page);
    await remap.tab('Macro Keys');
    await remap.tile('M1').click();
    await page.getByRole('button', { name: 'Start Recording' }).click();
    await page.keyboard.press('a');
  }],
  ['an advanced key', 'advancedKey', 'Toggle (TGL)', async (app) => {
    const advanced = new AdvancedKeysPage(app);
    await advanced.mode('tgl').click();
    await advanced.cap('KeyW').click();
  }],
  ['a combination in front of an advanced key', 'advancedKey', 'Create Combo Key', async (app) => {
    const advanced = new AdvancedKeysPage(app);
    // The advanced key is filled in first and left behind; the question must then name the
    // combination opened after it.
    await advanced.fill('tgl', ['KeyW']);
    await show(app.page, REMAP_PAGE);
    await new RemapPage(app.page).tab('Combo Keys');
    await app.page.getByRole('button', { name: 'Create Combo Key' }).click();
    await app.page.getByRole('dialog').locator('[data-key=KeyA]').click();
  }],
];

for (const [what, route, title, make] of unsaved) {
  scenario(
    `${what} that was not saved goes only when its user says so, also from another page`,
    { keyboards: ['12913'], route: `/keyboard-driver/${route}` },
    async (app) => {
      const { page } = app;
      const asked = () => page.getByText(`"${title}" is open with changes that are not saved`).waitFor();
      const answer = async (name: string) => {
        await asked();
        await page.getByRole('button', { name }).click();
      };
      await make(app);
      await page.evaluate(() => window.windowBridge!.close());
      await asked();
      // Escape counts as staying: the question goes away and the program runs on.
      await pressEscape(page.getByRole('button', { name: 'Quit' }));
      await page.getByRole('button', { name: 'Quit' }).waitFor({ state: 'detached' });
      // The unsaved work is now on a page no longer shown, yet both the restart and the quit below
      // must still ask about it.
      await show(page, '/settings');
      await page.getByRole('heading', { name: 'Settings' }).waitFor();
      await app.onDesktop({ click: 'Restart App' });
      await answer('Cancel');
      await page.getByRole('button', { name: 'Quit' }).waitFor({ state: 'detached' });
      await app.onDesktop({ click: 'Quit' });
      await answer('Quit');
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
  // The tokens expire after signing in and just before Enter, so the save meets an expired one
  // while the window is closing.
  await app.onService({ expireTokens: true });
  await app.page.keyboard.press('Enter');
  await app.page.evaluate(() => window.windowBridge!.close());
  // Reads the service's file from outside, as the page may already be gone.
  await expect.poll(() => readFileSync(path.join(app.data, 'service/data.json'), 'utf8')).toContain('Late');
  // Its user is asked first when it takes more than a second.
  app.host.process.kill('SIGTERM');
  expect(await app.ended()).toBe(0);
});
