import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { BOOTLOADER_USAGE, standardUsagePage } from '@shared/protocol';
import { controlCalls, TestKeyboard } from '../keyboard';
import { requests } from '../support/wire';
import { inWindow } from '../window';
import { leaveBridgeAlone, unwatched, WORD } from './emptyPage';
import { median, type Report } from './report';

const TURNS = 5;

/** The writing of a firmware, beside the same questions of an empty page to a second keyboard. */
export default async function firmware(report: Report): Promise<void> {
  const times = { ours: [] as number[], bare: [] as number[] };
  for (let turn = 0; turn < TURNS; turn++) {
    const data = mkdtempSync(path.join(tmpdir(), 'lumivane-bench-'));
    const host = await inWindow(data, '12913', '--firmware');
    const call = controlCalls(host.keyboards, host.token);
    try {
      await unwatched(data, async (page) => {
        await page.locator('.showcase-card .enter').click();
        for (const name of ['Update Now', 'Continue']) await page.getByRole('button', { name, exact: true }).click();
      });
      const { questions, time } = await written(new TestKeyboard(call, 0));
      times.ours.push(time);

      const options = { productId: 12913, inBootloader: true };
      const second = new TestKeyboard(call, (await call<{ id: number }>('POST', '/keyboards', options)).id);
      await leaveBridgeAlone(data, BOOTLOADER_USAGE, questions);
      await second.report(standardUsagePage.STANDARD, BOOTLOADER_USAGE, WORD);
      times.bare.push((await written(second)).time);
    } finally {
      await host.end();
      rmSync(data, { recursive: true, force: true });
    }
  }
  report({
    what: 'writing a firmware, beside the same questions of an empty page',
    ours: median(times.ours),
    bare: median(times.bare),
    unit: 'ms',
    budget: 'at most 1.2 times',
  });
}

/** From the announcement of the image to the order to start it, once the keyboard runs it. */
async function written(keyboard: TestKeyboard) {
  for (;;) {
    const { version, state } = await keyboard.firmware();
    if (version === '1.10' && state === 'keyboard') break;
    await wait(500);
  }
  const log = await keyboard.log();
  const start = log.findIndex(({ hex }) => hex.startsWith('06b3'));
  const end = log.findLastIndex(({ hex }) => hex.startsWith('06b7'));
  return { questions: requests(log.slice(start, end + 1)), time: log[end]!.ms - log[start]!.ms };
}
