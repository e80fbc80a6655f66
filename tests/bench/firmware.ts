/*
 * Times the writing of a firmware in the program's window against a page that has only the bridge.
 * Each turn clicks through an update, takes the questions out of that keyboard's log and replays
 * them to a second keyboard, so the program's side has to run first.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { BOOTLOADER_USAGE, standardUsagePage } from '@shared/protocol';
import type { TestKeyboard } from '../keyboard';
import { requests } from '../support/wire';
import { OwnWindow, WORD } from './ownWindow';
import { median, type Report } from './report';

const TURNS = 5;

/** The writing of a firmware, beside the same questions of an empty page to a second keyboard in its bootloader. */
export default async function firmware(report: Report): Promise<void> {
  const times = { ours: [] as number[], bare: [] as number[] };
  for (let turn = 0; turn < TURNS; turn++) {
    const ours = await OwnWindow.open({ productId: 12913 }, '--firmware');
    const bare = await OwnWindow.open({ productId: 12913, inBootloader: true });
    try {
      await ours.steer(async (page) => {
        await page.locator('.showcase-card .enter').click();
        for (const name of ['Update Now', 'Confirm', 'Continue'])
          await page.getByRole('button', { name, exact: true }).click();
      });
      const { questions, time } = await written(ours.keyboard);
      times.ours.push(time);
      await bare.onlyAsk(BOOTLOADER_USAGE, questions);
      // The handler that asks the questions is in the page once onlyAsk has returned; this report
      // sets it off.
      await bare.keyboard.report(standardUsagePage.STANDARD, BOOTLOADER_USAGE, WORD);
      times.bare.push((await written(bare.keyboard)).time);
    } finally {
      await ours.close();
      await bare.close();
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
  // The half second between two looks does not blur the figure, because the time comes from the
  // stamps in the log.
  for (;;) {
    const { version, state } = await keyboard.firmware();
    if (version === '1.10' && state === 'keyboard') break;
    await wait(500);
  }
  const log = await keyboard.log();
  const start = log.findIndex(({ hex }) => hex.startsWith('06b3'));
  // The first 06b3 and the last 06b7 bound the slice, so repeats in between stay in it.
  const end = log.findLastIndex(({ hex }) => hex.startsWith('06b7'));
  return { questions: requests(log.slice(start, end + 1)), time: log[end]!.ms - log[start]!.ms };
}
