/*
 * Starts the program afresh for each of four uses and reports the longest task that blocked its
 * page meanwhile. Each act first brings the page to the right state and then hands only the use
 * itself to longestTask, which watches, acts and reads the result.
 */
import type { Page } from 'playwright-core';
import { AdvancedKeysPage, ADVANCED_KEYS_PAGE } from '../advancedKeysPage';
import { elapse, type AppOptions, startApp, type TestApp } from '../harness';
import { drawn, LibraryPage, listOf } from '../studio/libraryPage';
import type { Report } from './report';

/** The longest time in which the page did not listen to its user. */
async function longestTask(page: Page, act: () => Promise<unknown>): Promise<number> {
  // The observer has to stand before the act. Browsers report a task as long only above 50 ms, so
  // a result of 0 means that none went beyond that.
  await page.evaluate(() => {
    const tasks: number[] = [];
    new PerformanceObserver((list) => tasks.push(...list.getEntries().map(({ duration }) => duration)))
      .observe({ type: 'longtask' });
    // Kept on the window because the second evaluate shares no variables with this one.
    Object.assign(window, { tasks });
  });
  await act();
  // Entries reach the observer with a delay; without this wait the last task could be missed.
  await elapse(page, 500);
  return page.evaluate(() => Math.max(0, ...(window as unknown as { tasks: number[] }).tasks));
}

async function drag(page: Page, selector: string): Promise<void> {
  const { x, y, width, height } = (await page.locator(selector).boundingBox())!;
  await page.mouse.move(x + 5, y + 5);
  await page.mouse.down();
  // Sixty moves from corner to corner, 5 pixels inside the edge, so that the page handles a stream
  // of changes and not one jump.
  await page.mouse.move(x + width - 5, y + height - 5, { steps: 60 });
  await page.mouse.up();
}

async function paintAllKeys({ page }: TestApp): Promise<number> {
  await page.getByRole('radio', { name: 'Custom', exact: true }).first().click();
  await page.getByRole('button', { name: 'Select All Keys' }).click();
  return longestTask(page, () => drag(page, '.ui-colour-picker > .shades'));
}

/** How long a finger stays down, in ms: at once, a press and its end would count as one task. */
const FINGER = 50;

async function buildAdvancedKey(app: TestApp): Promise<number> {
  const keys = new AdvancedKeysPage(app);
  // Locators look for their element when they are clicked, so those that appear only after an
  // earlier click can be listed here already.
  const pressed = [keys.mode('dks'), keys.cap('KeyA'), keys.bench.locator('[data-key=KeyX]'), keys.button('Confirm')];
  await keys.cap('KeyA').waitFor();
  return longestTask(app.page, async () => {
    for (const one of pressed) await one.click({ delay: FINGER });
    await keys.mode('rs').waitFor();
  });
}

const SAMPLES_A_SECOND = 500;

async function testTravel(app: TestApp): Promise<number> {
  await app.page.getByRole('switch', { name: 'Travel Test' }).click();
  await app.page.getByRole('switch', { name: 'Travel Test', checked: true }).waitFor();
  return longestTask(app.page, async () => {
    // The byte after 0721 counts up and wraps: turn 255 sends ff, turn 256 sends 00 and turn 300
    // sends 2c. The value thus changes with each report.
    for (let at = 0; at < SAMPLES_A_SECOND; at++)
      await app.keyboard().report(0xff88, 0x21, `0721${(at % 256).toString(16).padStart(2, '0')}`.padEnd(128, '0'));
  });
}

async function scrollLibrary(app: TestApp): Promise<number> {
  const library = new LibraryPage(app);
  const records = Array.from({ length: 500 }, (_, at) => drawn(at + 1, `Light ${at + 1}`));
  // Has to be in place before signing in, so that the library finds the 500 records when it first
  // asks.
  await app.onService({ trouble: { path: '/userElectronMaterials/page', ...listOf(records), times: 0 } });
  await library.signIn();
  await library.card('Light 7').first().waitFor();
  await app.page.mouse.move(700, 500);
  return longestTask(app.page, async () => {
    for (let turn = 0; turn < 60; turn++) {
      // 40 turns down by 700 and 20 up by 1400 both make 28000, so the way back is as long but
      // twice as fast.
      await app.page.mouse.wheel(0, turn < 40 ? 700 : -1400);
      await elapse(app.page, 30);
    }
  });
}

const acts: [string, AppOptions, (app: TestApp) => Promise<number>][] = [
  ['a colour is drawn over all keys', { keyboards: ['12924'], route: '/keyboard-driver/light-effect' }, paintAllKeys],
  ['a dynamic keystroke is made', { keyboards: ['12924'], route: ADVANCED_KEYS_PAGE }, buildAdvancedKey],
  ['a key is tested', { keyboards: ['12924'], route: '/keyboard-driver/axis' }, testTravel],
  ['500 materials are scrolled', { route: '/hub' }, scrollLibrary],
];

/** The longest task of the page while somebody uses it. */
export default async function using(report: Report): Promise<void> {
  for (const [what, options, act] of acts) {
    const app = await startApp(options);
    try {
      report({
        what: `longest task while ${what}`,
        ours: await act(app),
        bare: 0,
        unit: 'ms',
        added: true,
        budget: 'at most 50',
      });
    } finally {
      await app.stop();
    }
  }
}
