import { setTimeout as wait } from 'node:timers/promises';
import { standardUsage, standardUsagePage } from '@shared/protocol';
import type { LogEntry, TestKeyboard } from '../keyboard';
import { requests } from '../support/wire';
import { OwnWindow, WORD } from './ownWindow';
import { median, type Report } from './report';

/** Enough for the compilers of both sides to have warmed up by the middle of them. */
const TURNS = 30;
const RESET = [0xff88, 0x21, `070210${'00'.repeat(61)}`] as const;
const ASK = [standardUsagePage.STANDARD, standardUsage.STANDARD, WORD] as const;

/** From the question what the keyboard is to the answer which of its profiles it uses. */
const isRefresh = ({ hex }: LogEntry) => hex.startsWith('06') && !hex.startsWith('0622') && hex !== WORD;

/** A full refresh in the program's own window, beside the same questions of an empty page. */
export default async function fullRefresh(report: Report): Promise<void> {
  const ours = await OwnWindow.open({ productId: 12924 });
  const bare = await OwnWindow.open({ productId: 12924 });
  try {
    await ours.steer((page) => page.locator('.showcase-card .enter').click());
    await quiet(ours.keyboard, 0);
    const { questions } = await exchange(ours.keyboard, RESET);
    await bare.onlyAsk(standardUsage.STANDARD, questions);
    const times = { ours: [] as number[], bare: [] as number[] };
    for (let turn = 0; turn < TURNS; turn++) {
      times.ours.push((await exchange(ours.keyboard, RESET)).time);
      times.bare.push((await exchange(bare.keyboard, ASK)).time);
    }
    report({
      what: 'full refresh of a keyboard, beside the same questions of an empty page',
      ours: median(times.ours),
      bare: median(times.bare),
      unit: 'ms',
      budget: 'at most 1.2 times',
    });
  } finally {
    await ours.close();
    await bare.close();
  }
}

/** What a report of the keyboard starts. */
async function exchange(keyboard: TestKeyboard, [page, usage, hex]: readonly [number, number, string]) {
  const since = await keyboard.now();
  await keyboard.report(page, usage, hex);
  const log = (await quiet(keyboard, since)).filter(isRefresh);
  return { questions: requests(log), time: log.at(-1)!.ms - log[0]!.ms };
}

/** The reports since then, once the page has asked and nothing follows it. */
async function quiet(keyboard: TestKeyboard, since: number): Promise<LogEntry[]> {
  for (;;) {
    const before = await keyboard.log(since);
    await wait(400);
    const log = await keyboard.log(since);
    if (log.length === before.length && requests(log).length > 0) return log;
  }
}
