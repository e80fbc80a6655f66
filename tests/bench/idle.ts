import { readFileSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';
import type { CDPSession } from 'playwright-core';
import { startApp } from '../harness';
import type { Report } from './report';

const SETTLING = 4000;
const WATCHED = 15_000;
/** Linux counts the time of a process in hundredths of a second. */
const TICKS = 100;

/** What the program takes of a core while nobody touches it: page, browser and host, beside an empty page. */
export default async function idle(report: Report): Promise<void> {
  const app = await startApp({ keyboards: ['12924'], route: '/hub' });
  try {
    const browser = await app.context.browser()!.newBrowserCDPSession();
    await app.page.locator('.showcase-card .enter').waitFor();
    // Chromium tidies its memory once, some time after each start.
    await (await app.context.newCDPSession(app.page)).send('HeapProfiler.collectGarbage');
    const ours = await share(async () => await browserTime(browser) + hostTime(app.host.process.pid!));
    await app.page.goto('about:blank');
    const bare = await share(() => browserTime(browser));
    report({
      what: 'idle on the hub',
      ours,
      bare,
      unit: '% of a core',
      added: true,
      budget: 'at most 1 more than an empty page',
    });
  } finally {
    await app.stop();
  }
}

async function share(spent: () => Promise<number>): Promise<number> {
  await wait(SETTLING);
  const [before, start] = [await spent(), performance.now()];
  await wait(WATCHED);
  return (await spent() - before) * 100_000 / (performance.now() - start);
}

async function browserTime(browser: CDPSession): Promise<number> {
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
  return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0);
}

function hostTime(pid: number): number {
  if (process.platform !== 'linux') return 0;
  const [user, system] = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]!.split(' ').slice(11, 13);
  return (Number(user) + Number(system)) / TICKS;
}
