/*
 * Opens keyboards from their cards on the hub and checks what was asked of them, from the log that
 * each simulated keyboard keeps. areas sums that log up as the commands that were read, requests
 * gives the single requests as hex. Between them the scenarios cover a cable, a receiver, a read
 * that fails and a user who leaves before the connection stands.
 */
import { expect } from 'vitest';
import { elapse } from './harness';
import { scenario } from './scenario';
import { stored } from './support/database';
import { everything } from './support/reading';
import { areas, requests } from './support/wire';

scenario(
  'a click on its card opens a keyboard and reads it once',
  { keyboards: ['12924'], route: '/hub' },
  async (app) => {
    await app.page.locator('.showcase-card .enter').click();
    await expect.poll(async () => areas(await app.keyboard().log())).toBe(everything);
    await expect.poll(() => stored(app.page, 'deviceProfiles')).toMatchObject([{
      name: 'Profile 1',
      scopeKey: 'sn:1a00ff034009',
    }]);
    const asked = requests(await app.keyboard().log());
    // A set drops duplicates, so equal sizes mean that no request was sent twice.
    expect(new Set(asked).size).toBe(asked.length);
    // After the command 12 come the place and the count, low byte first: 0x38 bytes from 0, then 8
    // more from 0x38.
    expect(asked.slice(0, 2)).toEqual(['06120000384a0000', '0612380008520000']);
    expect(asked.findLast((hex) => hex.startsWith('0616'))).toBe('0616e000251b0100');
    expect(asked.findLast((hex) => hex.startsWith('0638'))).toBe('0638f003244f0100');
    expect(new URL(app.page.url()).hash).toBe('#/keyboard-driver/light-effect');
  },
);

scenario(
  'through a receiver the keyboard behind it is shown',
  { keyboards: ['49271:12924'], route: '/hub' },
  async (app) => {
    await app.page.locator('.showcase-card .enter').click();
    await expect.poll(async () => areas(await app.keyboard().log())).toContain(`55 ${everything}`);
    const asked = requests(await app.keyboard().log());
    // Command 55 has to come first, before anything is read from the keyboard behind the receiver.
    expect(asked[0]).toMatch(/^0655000001560000/);
    // Two hex digits are one byte, so no request may be longer than 32 bytes.
    expect(Math.max(...asked.map((hex) => hex.length / 2))).toBeLessThanOrEqual(32);
    await app.page.getByRole('link', { name: 'Switches & Calibration' }).waitFor();
  },
);

scenario('what a keyboard will not tell is told, and read when it is asked again', {
  keyboards: ['12924'],
  route: '/hub',
}, async (app) => {
  const { page } = app;
  await app.keyboard().fault({ act: 'fail-write', command: '17', times: 2 });
  await page.locator('.showcase-card .enter').click();
  await page.getByRole('link', { name: 'Key Mapping' }).click();
  const notice = page.getByRole('alert').filter({ hasText: 'Cannot read device info' });
  await notice.waitFor();
  await page.getByRole('button', { name: 'KeyA', exact: true }).waitFor();
  // Keys whose mapping could not be read must not be shown as changed ones.
  expect(await page.locator('.modified').count()).toBe(0);
  await notice.getByRole('button', { name: 'Retry' }).click();
  await notice.waitFor({ state: 'detached' });
  await expect.poll(() => page.getByRole('button', { name: 'KeyA', exact: true }).textContent()).toBe('A');
  // The second 12 shows that Retry starts the reading from the beginning, not at the area that
  // failed.
  expect(areas(await app.keyboard().log())).toMatch(/^12 .* 12 /);
});

scenario('who has left the hub when a keyboard is connected at last stays where they are', {
  keyboards: ['49271:12924'],
  route: '/hub',
}, async (app) => {
  const { page } = app;
  await app.keyboard().fault({ act: 'delay', command: '55', ms: 1000 });
  // Both clicks happen within one call in the page, so the hub is left before the delayed answer
  // can arrive.
  await page.locator('.showcase-card .enter').evaluate((card: HTMLElement) => {
    card.click();
    document.querySelector<HTMLElement>('.title-bar button')!.click();
  });
  const settings = page.getByRole('heading', { name: 'Settings' });
  await settings.waitFor();
  // Waits for the late answer itself; looking sooner would prove nothing.
  await expect.poll(async () => (await app.keyboard().log()).filter(({ from }) => from === 'keyboard').length).toBe(1);
  // Time for the page to go to the keyboard after all, if it were to do so.
  await elapse(page, 300);
  expect(await settings.isVisible()).toBe(true);
});
