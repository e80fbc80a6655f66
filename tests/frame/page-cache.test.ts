import { expect } from 'vitest';
import { elapse, show, type TestApp } from '../harness';
import { scenario } from '../scenario';
import { areas } from '../support/wire';

/** The whole log, once nothing has been added to it for a while. */
async function restingLog(app: TestApp) {
  for (;;) {
    const { length } = await app.keyboard().log();
    await elapse(app.page, 400);
    const log = await app.keyboard().log();
    if (log.length === length) return log;
  }
}

scenario(
  'coming back finds a page as it was, and reads nothing again',
  { keyboards: ['12924'], route: '/hub' },
  async (app) => {
    const { page } = app;
    const read = async () => areas(await app.keyboard().log());
    const openKeys = async () => {
      await page.getByRole('button', { name: /^Open controls/ }).click();
      await page.getByRole('link', { name: 'Key Mapping' }).click();
    };
    await openKeys();
    await expect.poll(read).toMatch(/ 22\b/);
    const tab = page.getByRole('tab', { name: 'Combo Keys' });
    await tab.click();
    await page.getByRole('button', { name: 'Restore defaults' }).click();
    const question = page.getByRole('alertdialog');
    await question.waitFor();
    const log = await restingLog(app);

    // The title bar lies above every dialog; an open one waits for its page.
    await page.locator('.title-bar button').first().click();
    await page.getByRole('heading', { name: 'Settings' }).waitFor();
    expect(await question.count()).toBe(0);
    await page.locator('.settings-page').getByRole('button', { name: 'Back' }).click();
    await question.getByRole('button', { name: 'Cancel' }).click();

    await page.getByRole('button', { name: 'Back to Home' }).click();
    await openKeys();
    expect(await tab.getAttribute('aria-selected')).toBe('true');
    expect(await restingLog(app)).toEqual(log);
  },
);

scenario('the program opens where it was left, and takes up the keyboard there', {
  keyboards: ['12924'],
  route: '/hub',
}, async (app) => {
  const place = () => new URL(app.page.url()).hash;
  const board = app.page.getByRole('group', { name: 'Keyboard layout preview' });
  await app.page.getByRole('button', { name: /^Open controls/ }).click();
  await board.waitFor();
  await app.page.goto('about:blank');
  await app.page.goto(app.host.page);
  await board.waitFor();
  expect(place()).toBe('#/keyboard-driver/light-effect');
  await show(app.page, '/light-sync/editor');
  await expect.poll(() => app.page.evaluate(() => localStorage.getItem('lumivane-last-workspace'))).toBe('light-sync');
  await app.page.goto('about:blank');
  await app.page.goto(app.host.page);
  await expect.poll(place).toBe('#/light-sync/library');
});

const onKeys = { keyboards: ['12924'], route: '/keyboard-driver/pressKey' };
scenario('a press on the sidebar opens the page here, whatever else is held', onKeys, async ({ context, page }) => {
  const [keys, customKeys] = ['Key Mapping', 'Custom Keys'].map((name) => page.getByRole('link', { name }));
  await customKeys!.click({ modifiers: ['Shift'] });
  await expect.poll(() => page.url()).toMatch(/customKey$/);
  await keys!.click({ button: 'middle' });
  await expect.poll(() => page.url()).toMatch(/pressKey$/);
  expect(context.pages()).toHaveLength(1);
});

scenario('who listens hears which page has opened', { keyboards: ['12924'], route: '/hub' }, async (app) => {
  const heard = () =>
    app.page.evaluate(() => document.activeElement!.matches('h1') && document.activeElement!.textContent);
  const open = () => app.page.getByRole('button', { name: /^Open controls/ }).press('Enter');
  await open();
  await expect.poll(heard).toBe('Lighting');
  // The page that is left by its own button stays in memory, and with it the button.
  await app.page.getByRole('button', { name: 'Back to Home' }).press('Enter');
  await expect.poll(heard).toBe('Lumivane');
  await app.page.getByRole('button', { name: 'Settings' }).press('Enter');
  await expect.poll(heard).toBe('Settings');
  await app.page.getByRole('button', { name: 'Back', exact: true }).press('Enter');
  await open();
  await expect.poll(heard).toBe('Lighting');
  // A press that leaves nothing to invert.
  await app.page.getByRole('link', { name: 'Actuation' }).press('Enter');
  await app.page.getByText('Quick Travel').waitFor();
  for (const name of ['Select All Keys', 'Invert Selection'])
    await app.page.getByRole('button', { name }).press('Enter');
  await expect.poll(() => app.page.evaluate(() => document.activeElement!.textContent)).toBe('Select All Keys');
  await app.keyboard().unplug();
  await expect.poll(heard).toBe('Lumivane');
});

scenario('keys that are tried after coming back by mouse are not typed into the field of last time', {
  keyboards: ['12913'],
  route: '/keyboard-driver/keyTravel',
}, async ({ page }) => {
  const open = (name: string) => page.getByRole('link', { name }).click();
  await page.getByRole('button', { name: /^KeyW,/ }).click();
  const field = page.getByRole('spinbutton').first();
  await field.click();
  await field.fill('0.8');
  await page.keyboard.press('Enter');
  await open('Key Mapping');
  await page.getByRole('tab', { name: 'Combo Keys' }).waitFor();
  await open('Actuation');
  await field.waitFor();
  await elapse(page, 100);
  for (const key of ['ArrowUp', 'ArrowUp', '3']) await page.keyboard.press(key);
  expect(await field.inputValue()).toBe('0.800');
  // Tab goes on from there.
  await page.keyboard.press('Shift+Tab');
  await page.locator('.travel-column :focus').waitFor();
});
