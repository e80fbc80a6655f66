/*
 * Checks how the program treats a keyboard that sleeps behind its receiver. Each scenario lets the
 * virtual keyboard fall asleep, acts on the page, and then reads from the keyboard's log which
 * areas were asked for. Waking it with heal shows what the program catches up on.
 */
import { expect } from 'vitest';
import { show } from './harness';
import { REMAP_PAGE } from './remapPage';
import { scenario } from './scenario';
import { everything, wasRead } from './support/reading';
import { areas, requests } from './support/wire';

const both = { keyboards: ['12913', '49271:12924'], route: '/hub' };

const PERFORMANCE = '/keyboard-driver/performance';
scenario('a keyboard that fell asleep answers no switch, and that is told at once', {
  keyboards: ['49271:12924'],
  route: '/hub',
}, async (app) => {
  const keyboard = app.keyboard();
  await keyboard.change('17', [0x10, 0, 0x1b], { offset: 3 });
  await show(app.page, '/keyboard-driver/light-effect');
  await wasRead(keyboard);
  // Put to sleep only after the first reading, so that the log from start on holds just what the
  // page and the click cause.
  await keyboard.fault({ act: 'asleep', times: 0 });
  const start = await keyboard.now();
  await show(app.page, PERFORMANCE);
  await app.page.locator('#performance-win-lock').click();
  await app.page.getByText('Wake the keyboard').waitFor();
  // One request for 55 is all that may go out: opening the page and clicking the switch send
  // nothing else to a sleeping keyboard.
  expect(areas(await keyboard.log(start))).toBe('55');
});

scenario('which keys are locked is read as soon as the keyboard is awake', {
  keyboards: ['49271:12924'],
  route: '/keyboard-driver/light-effect',
}, async (app) => {
  const keyboard = app.keyboard();
  await wasRead(keyboard);
  await keyboard.fault({ act: 'asleep', times: 0 });
  const start = await keyboard.now();
  const asked = async () => areas(await keyboard.log(start));
  await show(app.page, REMAP_PAGE);
  await expect.poll(asked).toBe('55');
  await keyboard.heal();
  // Nobody touches the page after heal; the program must find out by itself and go on to area 35.
  await expect.poll(asked).toMatch(/ 35$/);
});

scenario('a receiver whose keyboard sleeps is refused, and the last keyboard stays in use', both, async (app) => {
  const { page } = app;
  const cards = page.locator('.showcase-card .enter');
  const receiver = app.keyboard(1);
  await cards.first().click();
  await wasRead(app.keyboard(0));
  await page.getByRole('button', { name: 'Back to Home' }).click();

  await receiver.fault({ act: 'asleep', times: 0 });
  await cards.nth(1).click();
  await page.getByText('Keyboard not connected to dongle. Wake the keyboard or switch to 2.4G mode.').waitFor();
  // The refusal rests on a single request, and the hub stays open.
  expect(requests(await receiver.log())).toEqual([expect.stringMatching(/^0655000001560000/)]);
  expect(new URL(page.url()).hash).toBe('#/hub');

  const { length } = await app.keyboard(0).log();
  await cards.first().click();
  await page.locator('.device-switcher', { hasText: 'Merrow 80 8K' }).waitFor();
  // The first keyboard is entered again without a single new request, so what was read before is
  // still in use.
  expect(await app.keyboard(0).log(length)).toEqual([]);

  await receiver.heal();
  await page.locator('.device-switcher').click();
  await page.getByRole('option', { name: '2.4G receiver' }).click();
  // The log still holds the refused attempt, so the full reading is looked for within it.
  await expect.poll(async () => areas(await receiver.log())).toContain(`55 ${everything}`);
});
