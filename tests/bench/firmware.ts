import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { KeyboardRack } from '../../stand-ins/keyboard';
import { keepIn } from '../../stand-ins/keyboard/firmware/files';
import { controlCalls, TestKeyboard } from '../keyboard';
import { requests } from '../support/wire';
import { inWindow } from '../window';
import { exchangeDirectly, unwatched } from './fullRefresh';
import { median, type Report } from './report';

const TURNS = 5;

/** The writing of a firmware, beside the same exchanges made directly on the keyboard. */
export default async function firmware(report: Report): Promise<void> {
  const times = { ours: [] as number[], bare: [] as number[] };
  for (let turn = 0; turn < TURNS; turn++) {
    const data = mkdtempSync(path.join(tmpdir(), 'lumivane-bench-'));
    const host = await inWindow(data, '12913', '--firmware');
    const keyboard = new TestKeyboard(controlCalls(host.keyboards, host.token), 0);
    try {
      await unwatched(data, async (page) => {
        await page.locator('.showcase-card .enter').click();
        for (const name of ['Update Now', 'Continue']) await page.getByRole('button', { name, exact: true }).click();
      });
      while ((await keyboard.firmware()).version !== '1.10' || (await keyboard.firmware()).state !== 'keyboard')
        await wait(500);
      const log = await keyboard.log();
      const start = log.findIndex(({ hex }) => hex.startsWith('06b3'));
      const end = log.findLastIndex(({ hex }) => hex.startsWith('06b6'));
      times.ours.push(log[end]!.ms - log[start]!.ms);

      const spare = new KeyboardRack(keepIn(path.join(data, 'spare'))).plugIn({ productId: 12913 });
      spare.firmware.flash.change({ mode: 'bootloader' });
      times.bare.push(await exchangeDirectly(requests(log.slice(start, end + 1)), spare, 'bootloader'));
    } finally {
      await host.end();
      rmSync(data, { recursive: true, force: true });
    }
  }
  report({
    what: 'writing a firmware',
    ours: median(times.ours),
    bare: median(times.bare),
    unit: 'ms',
    budget: 'at most 1.5 times',
  });
}
