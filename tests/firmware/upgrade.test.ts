import { expect } from 'vitest';
import { pressEscape } from '../harness';
import { scenario } from '../scenario';
import { areas, requests } from '../support/wire';
import { acceptUpgrade, button, expectUpgraded, said } from './upgrading';

const page = '/keyboard-driver/pressKey';

scenario('one of two equal keyboards takes new firmware, and is ready again', {
  keyboards: ['12913', '12913'],
  args: ['--firmware'],
  route: page,
}, async (app) => {
  await said(app, 'New firmware available V1.10');
  await acceptUpgrade(app);
  await button(app, 'Continue').click();
  await said(app, 'Firmware upgrade complete');
  await expectUpgraded(app, 12913);
  const commands = requests(await app.keyboard().log()).map((hex) => hex.slice(2, 4));
  const upgrade = commands.slice(commands.indexOf('b1'), commands.indexOf('b7'));
  expect(upgrade.filter((command) => !command.startsWith('b'))).toEqual([]);
  expect(upgrade.filter((command) => command === 'b5')).toHaveLength(1302);
  await expect.poll(async () => areas(await app.keyboard().log())).toMatch(/ b7 .*12 .* 22/);
  expect(await app.keyboard(1).log()).toEqual([]);
});

scenario('a mechanical keyboard takes new firmware without being picked', {
  keyboards: ['12700', '12700'],
  args: ['--firmware'],
  route: page,
}, async (app) => {
  await acceptUpgrade(app);
  await said(app, 'Firmware upgrade complete');
  await expectUpgraded(app, 12700);
  await app.page.locator('.keyboard-board').waitFor();
  await app.page.getByRole('link', { name: 'More Settings' }).click();
  await app.page.getByText('V1.10').waitFor();
  await app.page.route('**/device/historyVersion', (route) => route.abort(), { times: 1 });
  await button(app, 'Version History').click();
  await button(app, 'Retry').click();
  await pressEscape(app.page.getByRole('dialog').getByText('Firmware is already up to date.'));
  // The oldest may come first, and the next page fail.
  const versions = ['1.10', '', '1.11'];
  await app.page.route('**/device/historyVersion', (route) => {
    const version = versions.shift();
    if (!version) return route.abort();
    const list = [{ version, created_at: '', explain: '' }];
    return route.fulfill({ json: { status: 0, data: { list, totalData: 25 } } });
  }, { times: 3 });
  await button(app, 'Version History').click();
  await button(app, 'Load More').click();
  await pressEscape(app.page.getByRole('heading', { name: 'V1.11' }));

  const choose = async (at: number) => {
    await app.page.getByRole('combobox').click();
    await app.page.getByRole('option').nth(at).click();
  };
  await choose(1);
  await said(app, 'New firmware available V1.10');
  await button(app, 'Update Now').first().click();
  await app.page.getByRole('alertdialog').getByText('Corran 87 (#2)').waitFor();
  await button(app, 'Cancel').click();
  await choose(0);
  await app.page.locator('.firmware-card').getByText('Firmware is already up to date.').waitFor();
  await expect.poll(() => app.page.getByText('New firmware available').count(), { timeout: 5000 }).toBe(0);
});

scenario('behind its receiver a keyboard only hears that there is new firmware', {
  keyboards: ['49271:12913'],
  args: ['--firmware'],
  route: page,
}, async (app) => {
  await said(app, 'Switch to wired mode before updating firmware.');
  expect(await button(app, 'Update Now').count()).toBe(0);
});
