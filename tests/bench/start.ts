/*
 * Times the start of the program against an almost bare address on the same host. One app serves
 * all turns, while each load gets a browser context of its own; the clock is read inside the page,
 * so the way to the test process does not count.
 */
import type { Page } from 'playwright-core';
import { startApp, type TestApp } from '../harness';
import { median, type Report } from './report';

const TURNS = 7;

/** From the first request for the page to the first picture in which a keyboard can be opened. */
export default async function start(report: Report): Promise<void> {
  const app = await startApp({ keyboards: ['12924'] });
  try {
    const { page } = app.host;
    const times = { ours: [] as number[], bare: [] as number[] };
    for (let turn = 0; turn < TURNS; turn++) {
      times.ours.push(await inNewProfile(app, page, '.showcase-card .enter'));
      // Asked of the same host, so the cost of connecting is in both figures.
      times.bare.push(await inNewProfile(app, new URL('/boot', page).href, 'html'));
    }
    report({
      what: 'start to a usable hub',
      ours: median(times.ours),
      bare: median(times.bare),
      unit: 'ms',
      added: true,
      budget: 'at most 700 ms more than an empty page',
    });
  } finally {
    await app.stop();
  }
}

/** Nothing is cached there. */
async function inNewProfile(app: TestApp, address: string, target: string): Promise<number> {
  const context = await app.context.browser()!.newContext({ viewport: { width: 1540, height: 960 } });
  try {
    const page = await context.newPage();
    // Goes on as soon as the answer begins, so the watching starts while the page is still
    // loading.
    await page.goto(address, { waitUntil: 'commit' });
    return await timeUntilSeen(page, target);
  } finally {
    await context.close();
  }
}

/** In the page's own time, which begins with its navigation. */
const timeUntilSeen = (page: Page, target: string) =>
  page.evaluate((selector) => new Promise<number>((resolve) => {
    const look = () => {
      // The frame after the one that found the target begins once that picture has been handed on,
      // so its callback marks the end.
      if (document.querySelector(selector)?.checkVisibility()) requestAnimationFrame(() => resolve(performance.now()));
      else requestAnimationFrame(look);
    };
    look();
  }), target);
