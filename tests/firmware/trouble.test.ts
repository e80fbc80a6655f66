import { expect } from 'vitest';
import { elapse, type TestApp } from '../harness';
import { scenario } from '../scenario';
import { requests } from '../support/wire';
import { acceptUpgrade, button, expectUpgraded, said } from './upgrading';

const page = '/keyboard-driver/pressKey';
const howToSaveIt = (app: TestApp) => app.page.getByText('Replug the device and try again');

scenario(
  'a bootloader that is listed like a keyboard goes on from where it is',
  { args: ['--firmware'], route: page },
  async (app) => {
    await said(app, 'No device connected');
    const keyboard = await app.plugIn({ productId: 12913, inBootloader: true, bootloaderWithTwoUsages: true });
    await said(app, 'Incomplete firmware upgrade detected');
    await app.page.getByText('Close', { exact: true }).click();
    await app.page.getByRole('link', { name: 'More Settings' }).click();
    await app.page.getByRole('button', { name: 'Continue Upgrade V1.10' }).click();
    await button(app, 'Continue').click();
    await said(app, 'Firmware upgrade complete');
    await expectUpgraded(app, 12913);
    expect(requests(await keyboard.log()).filter((hex) => hex.startsWith('06b1'))).toEqual([]);
  },
);

scenario('a keyboard that was pulled out in the middle goes on when it is plugged in again, also beside another one', {
  keyboards: ['12913', '12700'],
  args: ['--firmware'],
  route: page,
}, async (app) => {
  const keyboard = app.keyboard();
  await acceptUpgrade(app);
  await button(app, 'Continue').click();
  await expect.poll(async () => requests(await keyboard.log()).some((hex) => hex.startsWith('06b5'))).toBe(true);
  await keyboard.unplug();
  await expect.poll(() => new URL(app.page.url()).hash).toBe('#/hub');

  // The word on how to save it stands until then, whatever becomes of the other one.
  const other = app.keyboard(1);
  await app.page.locator('.showcase-card .enter').click();
  await acceptUpgrade(app);
  await expect.poll(async () => (await other.firmware()).state).toBe('upgrade');
  expect(await howToSaveIt(app).count()).toBe(1);
  await other.unplug();
  await expect.poll(() => new URL(app.page.url()).hash).toBe('#/hub');
  await other.plug();
  await elapse(app.page, 5000);
  expect(await howToSaveIt(app).count()).toBe(1);
  await keyboard.plug();
  await keyboard.unplug();
  await elapse(app.page, 1500);
  // The upgrade may have gone on meanwhile: then it asks, or says by itself that the keyboard is not there.
  await expect.poll(() => app.page.getByText(/Replug/).or(button(app, 'Continue')).count()).toBe(1);
  await keyboard.plug();
  await button(app, 'Continue').waitFor();
  await howToSaveIt(app).waitFor({ state: 'detached' });

  // Gone while the picker waits, it lets the other one be used.
  await keyboard.unplug();
  await button(app, 'Refresh BootLoader device list').click();
  await said(app, 'BootLoader not found. Replug and try again');
  await expect.poll(() => button(app, 'Continue').count()).toBe(0);
  await keyboard.plug();
  await button(app, 'Continue').click();
  await said(app, 'Firmware upgrade complete');
  await expectUpgraded(app, 12913);
});

scenario('a keyboard that is pulled out in the middle leads to the hub, and not to its neighbour', {
  keyboards: ['12700', '12700'],
  args: ['--firmware'],
  route: '/keyboard-driver/setting',
}, async (app) => {
  const keyboard = app.keyboard();
  await app.page.locator('.firmware-card').getByRole('button', { name: 'Update Now' }).click();
  await button(app, 'Confirm').click();
  await expect.poll(async () => (await keyboard.firmware()).state).not.toBe('keyboard');
  await keyboard.unplug();
  await app.page.getByText(/^Replug the device and try again · \w/).waitFor();
  await expect.poll(() => new URL(app.page.url()).hash).toBe('#/hub');
  expect(await app.keyboard(1).log()).toEqual([]);
  await keyboard.plug();
  await howToSaveIt(app).waitFor({ state: 'detached' });
});

scenario('whoever closes the window while a keyboard takes new firmware is asked first', {
  keyboards: ['12913'],
  args: ['--firmware'],
  route: page,
}, async (app) => {
  const keyboard = app.keyboard();
  await keyboard.fault({ act: 'delay', command: 'b5', ms: 100, times: 0 });
  await acceptUpgrade(app);
  await button(app, 'Continue').click();
  await expect.poll(async () => requests(await keyboard.log()).some((hex) => hex.startsWith('06b5'))).toBe(true);
  // Nothing else leads away.
  expect(await button(app, 'Settings').count()).toBe(0);
  for (const close of [
    () => app.page.evaluate(() => window.windowBridge!.close()),
    () => app.onDesktop({ click: 'Quit' }),
  ]) {
    await close();
    await said(app, 'after quitting it does not work');
    // So long the host waits for a change.
    await elapse(app.page, 2500);
    await button(app, 'Cancel').click();
  }
  await keyboard.heal();
  await said(app, 'Firmware upgrade complete');
  await expectUpgraded(app, 12913);
});

scenario('a keyboard that got no image is offered it again', {
  keyboards: ['12700'],
  args: ['--firmware'],
  route: '/keyboard-driver/setting',
}, async (app) => {
  const card = app.page.locator('.firmware-card');
  await app.page.route('**/images/**', (route) => route.abort());
  await acceptUpgrade(app);
  await said(app, 'Firmware could not be downloaded');
  await said(app, 'Failed to fetch');
  await app.page.unroute('**/images/**');
  await card.getByRole('button', { name: 'Update Now' }).click();
  await button(app, 'Confirm').waitFor();
  // No answer to what cannot be undone.
  await app.page.keyboard.press('Enter');
  await button(app, 'Confirm').click();
  await said(app, 'Firmware upgrade complete');
  await expectUpgraded(app, 12700);
});

scenario('a keyboard may refuse to leave its firmware, and a bootloader that comes late is found at the next start', {
  keyboards: ['12913'],
  args: ['--firmware'],
  route: '/keyboard-driver/setting',
}, async (app) => {
  await app.keyboard().fault({ act: 'refuse', command: 'b1' });
  await acceptUpgrade(app);
  await said(app, 'Firmware upgrade failed');
  await app.page.getByText('Fail', { exact: true }).waitFor();
  await app.keyboard().fault({ act: 'restart' });
  await app.page.locator('.firmware-card').getByRole('button', { name: 'Update Now' }).click();
  await button(app, 'Confirm').click();
  await said(app, 'BootLoader not found. Replug and click Refresh');
  await app.keyboard().plug();
  await expect.poll(async () => (await app.keyboard().firmware()).state).toBe('bootloader');
  await app.restart();
  await button(app, 'Continue').click();
  await said(app, 'Firmware upgrade complete');
  await expectUpgraded(app, 12913);
});

scenario('a bootloader is found although the system has to find its driver first', {
  args: ['--firmware'],
  route: page,
}, async (app) => {
  await said(app, 'No device connected');
  const keyboard = await app.plugIn({ productId: 12913, inBootloader: true });
  await button(app, 'Continue').waitFor();
  await keyboard.unplug();
  await app.page.reload();
  await said(app, 'No device connected');
  await keyboard.fault({ act: 'slow-driver', ms: 4000, times: 0 });
  await keyboard.plug();
  await button(app, 'Continue').waitFor();
});

scenario('a keyboard whose image does not come in its bootloader is to be plugged in again, and goes on then', {
  keyboards: ['12913'],
  args: ['--firmware'],
  route: page,
}, async (app) => {
  await acceptUpgrade(app);
  await button(app, 'Continue').waitFor();
  await app.page.route('**/images/**', (route) => route.abort());
  await app.page.reload();
  await howToSaveIt(app).waitFor();
  await app.page.unroute('**/images/**');
  await app.keyboard().unplug();
  // Sooner, a press in the same place would be the second one of a double click.
  await elapse(app.page, 500);
  await app.keyboard().plug();
  await button(app, 'Continue').click();
  await said(app, 'Firmware upgrade complete');
  await expectUpgraded(app, 12913);
});
