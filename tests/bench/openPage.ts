import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { startApp } from '../harness';
import { median, type Report } from './report';

const TURNS = 5;
/** The program loads its pages ahead, and a person looks before the first click. */
const LOOKING = 1000;

/** From the first click on a keyboard, and then on a page, to the picture that shows it. */
export default async function openPage(report: Report): Promise<void> {
  const times = { bare: [] as number[], keyboard: [] as number[], page: [] as number[] };
  const tasks: number[] = [];
  for (let turn = 0; turn < TURNS; turn++) {
    const app = await startApp({ keyboards: ['12924'], route: '/hub' });
    const open = async (click: string, see: string) => {
      const { time, longest } = await untilSeen(app.page, click, see);
      tasks.push(longest);
      await wait(LOOKING);
      return time;
    };
    try {
      await app.page.locator('.showcase-card .enter').waitFor();
      await wait(LOOKING);
      times.bare.push(await open('html', 'html'));
      times.keyboard.push(await open('.showcase-card .enter', '.app-sidebar'));
      times.page.push(await open('.app-sidebar a[href$="/pressKey"]', '.keyboard-board'));
    } finally {
      await app.stop();
    }
  }
  const shared = { bare: median(times.bare), unit: 'ms', added: true, budget: 'at most 100' };
  report({ what: 'first click on a keyboard', ours: median(times.keyboard), ...shared });
  report({ what: 'first click on its largest page', ours: median(times.page), ...shared });
  report({
    what: 'longest task of all these clicks',
    ours: Math.max(...tasks),
    ...shared,
    bare: 0,
    budget: 'at most 50',
  });
}

const untilSeen = (page: Page, click: string, see: string) =>
  page.evaluate(([clicked, seen]) => {
    const start = performance.now();
    const tasks: number[] = [];
    const watch = new PerformanceObserver((list) => tasks.push(...list.getEntries().map(({ duration }) => duration)));
    watch.observe({ type: 'longtask' });
    document.querySelector<HTMLElement>(clicked!)!.click();
    return new Promise<{ time: number; longest: number }>((resolve) => {
      // Asking for every picture would hold up the page that is being built.
      const changes = new MutationObserver(() => requestAnimationFrame(look));
      const look = () => {
        if (!document.querySelector(seen!)?.checkVisibility()) return;
        changes.disconnect();
        // The first task after a picture runs when it has been drawn.
        setTimeout(() => {
          const time = performance.now() - start;
          setTimeout(() => resolve({ time, longest: Math.max(0, ...tasks) }), 500);
        });
      };
      changes.observe(document, { childList: true, subtree: true, attributes: true });
      requestAnimationFrame(look);
    });
  }, [click, see]);
