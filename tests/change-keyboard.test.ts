/*
 * Covers the ways from one keyboard to another: through the cards of the hub, through the
 * switcher, and when the new one cannot be opened. Scenarios plug in simulated keyboards and
 * address them by index in the order in which they came. Most wait with wasRead until a keyboard
 * has been read before they leave it or look at the page, since the page is still busy until then.
 * The results are checked in the page, in its stored profiles and in the keyboard's own memory.
 */
import { expect } from 'vitest';
import { ADVANCED_KEYS_PAGE, AdvancedKeysPage } from './advancedKeysPage';
import { elapse, show } from './harness';
import { scenario } from './scenario';
import { stored } from './support/database';
import { everything, wasRead } from './support/reading';
import { areas } from './support/wire';

/**
 * Just the parts of a stored profile that are compared below. currentKeyRect holds the same bytes
 * as area 17 of the keyboard.
 */
interface Profile {
  scopeKey: string;
  name: string;
  data: { keymap: { currentKeyRect: number[] } };
}

scenario('two equal keyboards are told apart, and each gets a profile of its own', { route: '/hub' }, async (app) => {
  const { page } = app;
  await app.plugIn({ productId: 12924, serial: '010203040506' });
  await app.plugIn({ productId: 12924, serial: '0a0b0c0d0e0f' });
  // The second keyboard gets a Z at its second key, 3 bytes in. Without this difference both
  // profiles would hold equal keys, and a mix-up would go unnoticed.
  await app.keyboard(1).change('17', [0x10, 0x00, 0x1d], { offset: 3 });
  const cards = page.locator('.showcase-card');
  await expect.poll(() => cards.locator('h2').allTextContents()).toEqual(['Merrow 87', 'Merrow 87 (#2)']);

  await cards.first().locator('.enter').click();
  // The first must be read to the end before the page goes back, so that its profile can be stored
  // as well.
  await wasRead(app.keyboard(0));
  await page.getByRole('button', { name: 'Back to Home' }).click();
  await cards.nth(1).locator('.enter').click();
  // The second keyboard is read in full and does not get by with what is known of its equal.
  await expect.poll(async () => areas(await app.keyboard(1).log())).toBe(everything);

  await expect.poll(() => stored(page, 'deviceProfiles')).toHaveLength(2);
  const profiles = await stored<Profile>(page, 'deviceProfiles');
  // The profile is filed under the serial number, since the product ID is the same for both.
  const second = profiles.find(({ scopeKey }) => scopeKey === 'sn:0a0b0c0d0e0f');
  expect(second).toMatchObject({
    name: 'Profile 1',
    data: { keymap: { currentKeyRect: await app.keyboard(1).area('17') } },
  });
});

const kept = { keyboards: ['12924'], route: '/hub' };
scenario('why a keyboard cannot be opened is told once, not at every USB event', kept, async (app) => {
  const { page } = app;
  const why = page.getByText('The system does not let Lumivane open the keyboard');
  // The refusal must last: the keyboard is tried again when the next USB event comes. With times:
  // 0 it does not end after the first try.
  await app.keyboard().fault({ act: 'no-access', times: 0 });
  await page.goto(new URL('#/keyboard-driver/setting', page.url()).href);
  await why.waitFor();
  const failures: string[] = [];
  // Listening starts after the first refusal has been told, so the list holds just the failures
  // that the next plug-in causes.
  page.on('console', (message) => message.text().startsWith('[AutoConnect]') && failures.push(message.text()));
  await app.plugIn({ productId: 12913 });
  // Waiting for this failure proves that a new try was made; a count of one message would
  // otherwise say nothing.
  await expect.poll(() => failures.length).toBe(1);
  expect(await why.count()).toBe(1);
  await page.getByText('No device connected').waitFor();
});

const refused = { keyboards: ['12924', '12913'], route: '/keyboard-driver/setting' };
scenario('a keyboard that the system keeps from the user is refused, and the last one stays', refused, async (app) => {
  const { page } = app;
  await wasRead(app.keyboard(0));
  await app.keyboard(1).fault({ act: 'no-access' });
  await page.locator('.device-switcher').click();
  await page.getByRole('option', { name: 'Merrow 80 8K' }).click();
  await page.getByText('Failed to connect device').waitFor();
  // The name must fall back to the keyboard that is still open, and the switcher must be usable
  // again after the failure.
  await expect.poll(() => page.locator('.device-switcher').textContent()).toBe('Merrow 87');
  await expect.poll(() => page.locator('.device-switcher').isEnabled()).toBe(true);
});

scenario('whoever chooses a keyboard by keys goes on from there, also without motion', refused, async (app) => {
  const { page } = app;
  // Without motion there may be no end of an animation to wait for, yet the focus has to return to
  // the switcher all the same.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await wasRead(app.keyboard(0));
  const switcher = page.locator('.device-switcher');
  await switcher.press('Enter');
  await page.getByRole('option', { name: 'Merrow 80 8K' }).press('Enter');
  await wasRead(app.keyboard(1));
  await expect.poll(() => switcher.evaluate((button) => button === document.activeElement)).toBe(true);
});

scenario('while another keyboard is opened, nobody changes the one that is left', refused, async (app) => {
  const { page } = app;
  await wasRead(app.keyboard(0));
  const lock = page.locator('#performance-win-lock');
  await show(page, '/keyboard-driver/performance');
  await lock.waitFor();
  const before = await app.keyboard(0).area('14');
  // Listing the interfaces takes 900 ms each time, which keeps the switch under way long enough to
  // click in the meantime.
  await app.keyboard(1).fault({ act: 'slow-list', ms: 900, times: 0 });
  await page.locator('.device-switcher').click();
  await page.getByRole('option', { name: 'Merrow 80 8K' }).click();
  // The switcher shows the new name while the old keyboard's page is still there; this is the
  // moment to test.
  await page.locator('.device-switcher').getByText('Merrow 80 8K').waitFor();
  // The click goes to a point on the screen. A click through the locator would wait until the lock
  // can be used, and so miss the time in question.
  const { x, y } = (await lock.boundingBox())!;
  await page.mouse.click(x + 9, y + 9);
  await app.keyboard(1).heal();
  await wasRead(app.keyboard(1));
  expect(await app.keyboard(0).area('14')).toEqual(before);
  // Its keys are tried, and none of them looks for a keyboard of another name.
  const switcher = page.locator('.device-switcher');
  await expect.poll(() => switcher.isEnabled()).toBe(true);
  // Both names begin with an M, so a search by typed letters would jump to the other keyboard.
  await switcher.press('m');
  await elapse(page, 100);
  expect(await switcher.textContent()).toBe('Merrow 80 8K');
});

const editing = { keyboards: ['12924', '12913'], route: ADVANCED_KEYS_PAGE };
scenario(
  'another keyboard costs no advanced key that is not confirmed, unless its user says so',
  editing,
  async (app) => {
    const { page } = app;
    const keys = new AdvancedKeysPage(app);
    const question = page.getByRole('alertdialog', { name: 'Switch to another keyboard?' });
    const card = (name: string) => page.locator('.showcase-card', { hasText: name }).locator('.enter');
    // The key is filled in but not confirmed, which makes it the draft that a switch would cost.
    await keys.fill('mt', ['CapsLock'], ['ControlLeft']);
    await page.locator('.device-switcher').click();
    await page.getByRole('option', { name: 'Merrow 80 8K' }).click();
    await question.getByText('"Mod-Tap (MT)"').waitFor();
    await question.getByRole('button', { name: 'Cancel' }).click();
    await page.getByRole('button', { name: 'Back to Home' }).click();
    // Going back to the same keyboard asks nothing, and the Confirm button shows that the draft is
    // still in the editor.
    await card('Merrow 87').click();
    await page.getByRole('link', { name: 'Advanced Keys' }).click();
    await keys.button('Confirm').waitFor();
    await page.getByRole('button', { name: 'Back to Home' }).click();
    await card('Merrow 80 8K').click();
    // The way through the hub asks as well. This time the answer is yes, and the draft is given
    // up.
    await question.getByRole('button', { name: 'Switch' }).click();
    await wasRead(app.keyboard(1));
    await page.locator('.device-switcher').click();
    await page.getByRole('option', { name: 'Merrow 87' }).click();
    // Nothing unconfirmed is left, so the way back needs no answer.
    await expect.poll(() => page.locator('.device-switcher').textContent()).toBe('Merrow 87');
  },
);
