import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { scenario } from '../scenario';

/** In place of the settings the program gets a page of this code. */
const settingsAre = (page: Page, code: string) =>
  page.route(/assets\/settings[^/]*\.js/, (route) => route.fulfill({ contentType: 'text/javascript', body: code }));

scenario('a page that throws leaves the rest of the program alone', { route: '/hub' }, async ({ page }) => {
  await settingsAre(page, 'export default () => { throw new RangeError("out of ink"); }');
  await page.getByRole('button', { name: 'Settings' }).click();
  const alert = page.getByRole('alert');
  await alert.getByRole('heading', { name: '加载失败' }).waitFor();
  expect(await alert.textContent()).toContain('RangeErrorout of ink');
  await alert.getByRole('button', { name: '刷新页面' }).waitFor();
  await alert.getByRole('button', { name: '返回' }).click();
  await page.getByRole('tab', { name: 'My Devices' }).waitFor();
});

scenario('even nothing at all can be thrown', { route: '/hub' }, async ({ page }) => {
  await settingsAre(page, 'export default () => { throw null; }');
  await page.getByRole('button', { name: 'Settings' }).click();
  await page.getByRole('alert').getByText('null').waitFor();
});

declare global {
  interface Window {
    isHealed?: boolean;
  }
}

/** Breaks what stands around all pages. */
function refuseWheelListeners() {
  const add = window.addEventListener;
  window.addEventListener = function listen(this: Window, ...args: Parameters<typeof add>) {
    if (args[0] === 'wheel' && !window.isHealed) throw new Error('nobody may listen');
    add.apply(this, args);
  };
}

scenario('what fails around the pages can be tried again', { before: refuseWheelListeners }, async ({ page }) => {
  await page.getByRole('heading', { name: '系统错误' }).waitFor();
  const retry = page.getByRole('button', { name: '重试' });
  await retry.click();
  await retry.waitFor();
  await page.evaluate(() => {
    window.isHealed = true;
  });
  await retry.click();
  await page.getByRole('tab', { name: 'My Devices' }).waitFor();
});
