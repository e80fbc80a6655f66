import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { KeyboardRack, type VirtualKeyboard } from '../../stand-ins/keyboard';
import { controlCalls, type LogEntry, TestKeyboard } from '../keyboard';
import { requests } from '../support/wire';
import { inWindow, pageOf } from '../window';
import { median, type Report } from './report';

/** Enough for the compilers of both sides to have warmed up by the middle of them. */
const TURNS = 30;
const RESET_REPORT = `070210${'00'.repeat(61)}`;
const SYNC = [0xff88, 0x21] as const;

const pause = (ms: number) =>
  new Promise((resolve) => {
    setTimeout(resolve, ms);
  });
/** From the question what the keyboard is to the answer which of its profiles it uses. */
const isRefresh = (hex: string) => !hex.startsWith('0622');

/**
 * A full refresh in the program's own window, beside the same exchanges made directly on the keyboard, and beside the
 * same questions of a page that does nothing else: what lies between those two is our own code.
 */
export default async function fullRefresh(report: Report): Promise<void> {
  const data = mkdtempSync(path.join(tmpdir(), 'lumivane-bench-'));
  const host = await inWindow(data, '12924');
  const keyboard = new TestKeyboard(controlCalls(host.keyboards, host.token), 0);
  try {
    await unwatched(data, (page) => page.locator('.showcase-card .enter').click());
    await quiet(keyboard, 0);
    const times = { ours: [] as number[], bare: [] as number[] };
    let questions: string[] = [];
    for (let turn = 0; turn < TURNS; turn++) {
      const since = (await keyboard.log()).at(-1)!.n + 1;
      await keyboard.report(...SYNC, RESET_REPORT);
      const log = (await quiet(keyboard, since)).filter(({ hex }) => hex.startsWith('06') && isRefresh(hex));
      questions = requests(log);
      times.ours.push(log.at(-1)!.ms - log[0].ms);
      const spare = new KeyboardRack().plugIn({ productId: 12924 });
      times.bare.push(await exchangeDirectly(questions, spare, 'command'));
    }
    const bytes = questions.map((hex) => [...Buffer.from(hex, 'hex')]);
    await unwatched(data, (page) => page.evaluate(askOverBridge, { questions: bytes, turns: TURNS }));
    await pause(TURNS * 200);
    const asked = await unwatched(data, (page) => page.evaluate(() => (window as { asked?: number[] }).asked!));
    const refresh = { ours: median(times.ours), unit: 'ms' };
    report({ what: 'full refresh of a keyboard', ...refresh, bare: median(times.bare), budget: 'at most 1.5 times' });
    report({
      what: 'full refresh beside its bare questions',
      ...refresh,
      bare: median(asked),
      budget: 'at most 1.2 times',
    });
  } finally {
    await host.end();
    rmSync(data, { recursive: true, force: true });
  }
}

/** The reports since then, once a refresh has ended and nothing follows it. */
async function quiet(keyboard: TestKeyboard, since: number): Promise<LogEntry[]> {
  for (;;) {
    const before = await keyboard.log(since);
    await pause(400);
    const log = await keyboard.log(since);
    if (log.length === before.length && requests(log).length > 0) return log;
  }
}

/** Who steers a page also hears of every message that it sends, which takes time: nobody does while it is measured. */
export async function unwatched<T>(data: string, act: (page: Page) => Promise<T>): Promise<T> {
  const page = await pageOf(data);
  const answer = await act(page);
  await page.context().browser()!.close();
  return answer;
}

/** Goes on after this call has ended; the times stand in `window.asked`. */
async function askOverBridge({ questions, turns }: { questions: number[][]; turns: number }): Promise<void> {
  const opened = await window.hidBridge!.getOpenedDevices();
  const { path } = opened.find(({ usagePage }) => usagePage === 0xff87)!;
  const asked: number[] = [];
  Object.assign(window, { asked });
  setTimeout(async () => {
    while (asked.length < turns) {
      const start = performance.now();
      for (const question of questions) {
        const [, cmdId, addrLow, addrHigh] = question;
        await window.hidBridge!.writeAndWaitResponse(path, question, { cmdId, addrLow, addrHigh });
      }
      asked.push(performance.now() - start);
    }
  }, 500);
}

/** How long the keyboard itself needs for these requests, in ms. */
export async function exchangeDirectly(
  packets: readonly string[],
  keyboard: VirtualKeyboard,
  role: 'command' | 'bootloader',
) {
  let answered = () => {};
  const close = keyboard.open(role, { data: () => answered(), lost: () => {} });
  const start = performance.now();
  for (const packet of packets) {
    const answer = new Promise<void>((resolve) => {
      answered = resolve;
    });
    await keyboard.write(role, [...Buffer.from(packet, 'hex')], true);
    await answer;
  }
  const time = performance.now() - start;
  close();
  return time;
}
