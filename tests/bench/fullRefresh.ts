import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { standardUsage, standardUsagePage } from '@shared/protocol';
import { controlCalls, type LogEntry, TestKeyboard } from '../keyboard';
import { requests } from '../support/wire';
import { inWindow } from '../window';
import { leaveBridgeAlone, unwatched, WORD } from './emptyPage';
import { median, type Report } from './report';

/** Enough for the compilers of both sides to have warmed up by the middle of them. */
const TURNS = 30;
const RESET = [0xff88, 0x21, `070210${'00'.repeat(61)}`] as const;
const ASK = [standardUsagePage.STANDARD, standardUsage.STANDARD, WORD] as const;

/** From the question what the keyboard is to the answer which of its profiles it uses. */
const isRefresh = ({ hex }: LogEntry) => hex.startsWith('06') && !hex.startsWith('0622') && hex !== WORD;

/** A full refresh in the program's own window, beside the same questions of an empty page. */
export default async function fullRefresh(report: Report): Promise<void> {
  const data = mkdtempSync(path.join(tmpdir(), 'lumivane-bench-'));
  const folders = { ours: path.join(data, 'ours'), bare: path.join(data, 'bare') };
  const hosts = [await inWindow(folders.ours, '12924'), await inWindow(folders.bare, '12924')];
  const [ours, bare] = hosts.map(({ keyboards, token }) => new TestKeyboard(controlCalls(keyboards, token), 0));
  try {
    await unwatched(folders.ours, (page) => page.locator('.showcase-card .enter').click());
    await quiet(ours!, 0);
    const { questions } = await exchange(ours!, RESET);
    await leaveBridgeAlone(folders.bare, standardUsage.STANDARD, questions);
    const times = { ours: [] as number[], bare: [] as number[] };
    for (let turn = 0; turn < TURNS; turn++) {
      times.ours.push((await exchange(ours!, RESET)).time);
      times.bare.push((await exchange(bare!, ASK)).time);
    }
    report({
      what: 'full refresh of a keyboard, beside the same questions of an empty page',
      ours: median(times.ours),
      bare: median(times.bare),
      unit: 'ms',
      budget: 'at most 1.2 times',
    });
  } finally {
    for (const host of hosts) await host.end();
    rmSync(data, { recursive: true, force: true });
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
