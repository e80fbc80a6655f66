/*
 * Works the settings page: profiles, the factory reset and moving about by keys. Small helpers
 * find buttons, names and messages, and choose and apply build on them to use a profile's menu or
 * switch to it. The byte at WIN_LOCK serves as a mark: it is set in one profile, and what the
 * keyboard holds after a switch or a reset tells whose settings arrived. The last scenario also
 * reads the stored profiles, because there the keyboard and the profile in use differ.
 */
import { expect } from 'vitest';
import type { Page } from 'playwright-core';
import { elapse, show } from './harness';
import { scenario } from './scenario';
import { stored } from './support/database';

const PAGE = '/keyboard-driver/setting';
/**
 * Index into area 14 and also into the functionalArea of a stored profile, so both have to be laid
 * out alike.
 */
const WIN_LOCK = 12;

/**
 * exact keeps a name such as Delete from matching longer ones. It has no effect on a regular
 * expression, so /^Create/ may be followed by more text.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const card = (page: Page) => page.getByRole('region', { name: 'Profile Presets' });
const names = (page: Page) => card(page).locator('.name').allTextContents();
const inUse = (page: Page) => card(page).locator('[aria-pressed=true] .name').textContent();
const told = (page: Page, text: string) => page.getByText(text, { exact: true }).first().waitFor();

async function choose(page: Page, profile: string, item: string) {
  await button(page, `Actions for ${profile}`).click();
  await page.getByRole('menuitem', { name: item }).click();
}

async function apply(page: Page, profile: string) {
  await card(page).getByRole('button', { name: profile, exact: true }).click();
  await button(page, 'Apply to Device').waitFor();
  // Enter goes to whatever has the focus, so this works only if the question puts it on its Apply
  // button by itself.
  await page.keyboard.press('Enter');
  await told(page, `Switched to ${profile}`);
}

scenario(
  'profiles are made, named, copied, switched and deleted',
  { keyboards: ['12924'], route: PAGE },
  async (app) => {
    const { page } = app;
    const keyboard = app.keyboard();
    const winLock = async () => (await keyboard.area('14'))[WIN_LOCK];
    await button(page, /^Create/).click();
    await told(page, 'Created Profile 2');

    await choose(page, 'Profile 2', 'Rename');
    const name = page.getByRole('textbox', { name: 'Profile name' });
    await name.fill('   ');
    await name.press('Enter');
    await told(page, 'Name cannot be empty');
    await name.fill('');
    // 301 characters go in at once, and 32 of them stay.
    await page.keyboard.insertText(` ${'long '.repeat(60)}`);
    expect((await name.inputValue()).length).toBe(32);
    // Blanks around a name are cut off, which is also why a name of blanks alone was refused.
    await name.fill(' Ranked ');
    await name.press('Enter');
    await expect.poll(() => names(page)).toEqual(['Profile 1', 'Ranked']);

    // Kept as functions so that each question is asked only in its turn. A click beside it has to
    // count as Cancel: Ranked is neither in use nor deleted afterwards.
    const askings = [
      () => card(page).getByRole('button', { name: 'Ranked', exact: true }).click(),
      () => choose(page, 'Ranked', 'Delete'),
    ];
    for (const ask of askings) {
      await ask();
      await button(page, 'Cancel').waitFor();
      await page.mouse.click(400, 900);
      await button(page, 'Cancel').waitFor({ state: 'detached' });
    }

    await show(page, '/keyboard-driver/performance');
    await page.locator('#performance-win-lock').click();
    await expect.poll(winLock).toBe(1);
    await show(page, PAGE);
    await apply(page, 'Ranked');
    // Ranked was made before the lock was set in Profile 1, so switching to it brings back 0.
    expect([await inUse(page), await winLock()]).toEqual(['Ranked', 0]);
    // From the profile that was clicked Tab goes on.
    await page.keyboard.press('Tab');
    await button(page, 'Actions for Ranked').and(page.locator(':focus')).waitFor();
    await choose(page, 'Profile 1', 'Duplicate');
    await expect.poll(() => names(page)).toEqual(['Profile 1', 'Profile 1 (2)', 'Ranked']);
    // The copy was made while the keyboard held the 0 of Ranked. The lock of 1 can therefore only
    // come from what was stored for Profile 1.
    await apply(page, 'Profile 1 (2)');
    expect(await winLock()).toBe(1);

    // By keys one goes on from what took its place.
    await page.keyboard.press('Tab');
    await button(page, 'Actions for Profile 1 (2)').press('Enter');
    await page.getByRole('menuitem', { name: 'Delete' }).press('Enter');
    await button(page, 'Delete').press('Enter');
    await button(page, /^Ranked/).and(page.locator(':focus')).waitFor();
    expect(await names(page)).toEqual(['Profile 1', 'Ranked']);
    for (let count = 3; count <= 16; count++) {
      // Two quick clicks must make a single profile, so the number grows by one each round. At 16
      // the button is disabled.
      await button(page, /^Create/).dblclick();
      await expect.poll(async () => (await names(page)).length).toBe(count);
    }
    expect(await button(page, /^Create/).isDisabled()).toBe(true);
  },
);

scenario(
  'what a reset has taken comes back by a click on the profile in use, which asks nothing where the keyboard holds it',
  { keyboards: ['12924'], route: PAGE },
  async (app) => {
    const { page } = app;
    const winLock = async () => (await app.keyboard().area('14'))[WIN_LOCK];
    await show(page, '/keyboard-driver/performance');
    await page.locator('#performance-win-lock').click();
    await expect.poll(winLock).toBe(1);
    await show(page, PAGE);
    await button(page, 'Reset').click();
    await button(page, 'Confirm').click();
    await told(page, 'Factory settings restored');
    // The reset changes the keyboard but not the profile, whose lock of 1 comes back with the
    // switch below.
    expect([await inUse(page), await winLock()]).toEqual(['Profile 1', 0]);
    const inUseCard = card(page).getByRole('button', { name: /^Profile 1\s*In Use/ });
    await inUseCard.click();
    await button(page, 'Apply to Device').click();
    await told(page, 'Switched to Profile 1');
    expect(await winLock()).toBe(1);
    // Keyboard and profile agree now, so this click must ask nothing. Creating a profile first
    // leaves time for a wrong question to show before it is counted.
    await inUseCard.click();
    await button(page, /^Create/).click();
    await told(page, 'Created Profile 2');
    expect(await page.getByRole('alertdialog').count()).toBe(0);

    // Whether the keyboard still holds it takes a moment to find out, and the next press counts more.
    await app.keyboard().change('17', [9], { offset: 20 });
    await page.evaluate(() => window.dispatchEvent(new Event('blur')));
    // Runs as one call, so that hardly any time passes between the two clicks. After the change
    // above the keyboard differs from Profile 1, but the question for it must not come late and
    // push aside the one for Profile 2.
    await card(page).locator('.profile-row > [aria-pressed]').evaluateAll(([first, second]) => {
      (first as HTMLElement).click();
      second.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
      (second as HTMLElement).click();
    });
    const question = page.getByRole('alertdialog', { name: 'Switch to "Profile 2"?' });
    await question.waitFor();
    await elapse(page, 600);
    expect(await question.count()).toBe(1);
  },
);

scenario(
  'a reset that the keyboard refuses is no reset; the next one is',
  { keyboards: ['12913'], route: PAGE },
  async (app) => {
    const { page } = app;
    const keyboard = app.keyboard();
    await told(page, 'V1.05');
    await button(page, /^Profile 2/).press('Enter');
    // One selector asks for both, so the card in use must also be the one with the focus.
    await expect.poll(() => page.locator('[aria-pressed=true]:focus .name').textContent()).toBe('Profile 2');
    await keyboard.change('14', [1], { offset: WIN_LOCK, report: true });
    // Only the first try is refused. The question has to stay open after it, as Confirm is pressed
    // again without a new click on Reset.
    await keyboard.fault({ command: '20', act: 'refuse' });
    await button(page, 'Reset').click();
    await button(page, 'Confirm').click();
    await told(page, 'Factory reset failed');
    expect((await keyboard.area('14'))[WIN_LOCK]).toBe(1);
    await button(page, 'Confirm').click();
    await told(page, 'Factory settings restored');
    await page.getByRole('alertdialog').waitFor({ state: 'detached' });
    // Area 23 is the measure for what area 14 has to be after a reset.
    expect(await keyboard.area('14')).toEqual(await keyboard.area('23'));
  },
);

scenario('the list of sections leads on by keys', { keyboards: ['12924'], route: PAGE }, async ({ page }) => {
  const entry = page.getByRole('navigation').getByRole('button', { name: 'Restore Factory Settings' });
  await entry.press('Enter');
  // The focus has to go along with the jump, or Tab would lead on through the list and not to
  // Reset.
  await page.getByRole('heading', { name: 'Restore Factory Settings' }).and(page.locator(':focus')).waitFor();
  expect(await entry.getAttribute('aria-current')).toBe('location');
  await page.keyboard.press('Tab');
  await button(page, 'Reset').and(page.locator(':focus')).waitFor();
});

scenario('a profile keeps what was set in it when the program ends in the middle of a switch', {
  keyboards: ['12924'],
  route: PAGE,
}, async (app) => {
  const { page } = app;
  const keyboard = app.keyboard();
  const winLock = async () => (await keyboard.area('14'))[WIN_LOCK];
  const goTo = (path: string) => show(page, `/keyboard-driver/${path}`);
  await button(page, /^Create/).click();
  await goTo('performance');
  await keyboard.fault({ command: '15', act: 'delay', ms: 2000 });
  await page.locator('#performance-win-lock').click();
  await expect.poll(winLock).toBe(1);
  await goTo('setting');
  await keyboard.fault({ command: '39', act: 'delay', ms: 400, times: 0 });
  await card(page).getByRole('button', { name: 'Profile 2', exact: true }).click();
  await button(page, 'Apply to Device').click();
  // Also while the switch still waits for that change, nobody can delete its profile.
  expect(await button(page, 'Actions for Profile 2').isDisabled()).toBe(true);
  // The 0 belongs to Profile 2 and shows that the switch has begun to reach the keyboard. The
  // delay keeps it from being finished when the page is left.
  await expect.poll(winLock).toBe(0);
  // Accepts the question a page may ask before it is left, which would otherwise hold up the next
  // goto.
  page.on('dialog', (dialog) => void dialog.accept());
  const address = page.url();
  await page.goto('about:blank');
  // Before that a keyboard understands nothing, and the next page can be quicker.
  await expect.poll(async () => (await keyboard.log()).at(-1)!.from).toBe('keyboard');
  await keyboard.heal();
  await page.goto(address);
  // The switch never came to its end, so Profile 1 still counts as in use.
  await expect.poll(() => inUse(page)).toBe('Profile 1');
  await goTo('light-effect');
  await page.getByRole('radio', { name: 'Wave Flow' }).click();
  const settings = async () => {
    const profiles = await stored<{ name: string; data: { functionalArea: number[] } }>(page, 'deviceProfiles');
    return profiles.find((profile) => profile.name === 'Profile 1')!.data.functionalArea;
  };
  const EFFECT = 1;
  // The new effect makes the page store Profile 1 again, and the poll waits for that. Only then
  // does a lock of 1 prove that the 0 left on the keyboard was not stored over it.
  await expect.poll(async () => (await settings())[EFFECT]).toBe(0);
  expect((await settings())[WIN_LOCK]).toBe(1);
});
