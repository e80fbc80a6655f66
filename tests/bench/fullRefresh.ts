import { KeyboardRack } from '../../stand-ins/keyboard';
import { startApp } from '../harness';
import type { LogEntry, TestKeyboard } from '../keyboard';
import { requests } from '../support/wire';
import { median, type Report } from './report';

const TURNS = 10;
const RESET_REPORT = `070210${'00'.repeat(61)}`;
const SYNC = [0xff88, 0x21] as const;

const pause = (ms: number) => new Promise((resolve) => { setTimeout(resolve, ms); });
/** From the question what the keyboard is to the answer which of its profiles it uses. */
const isRefresh = (hex: string) => !hex.startsWith('0622');

/**
 * A full refresh through the page and the host, beside the same exchanges made directly on the keyboard, and beside
 * the same questions of a page that does nothing else: what lies between those two is the bridge's own time.
 */
export default async function fullRefresh(report: Report): Promise<void> {
  const app = await startApp({ keyboards: ['12924'], route: '/hub' });
  try {
    const keyboard = app.keyboard();
    await app.page.locator('.showcase-card .enter').click();
    await quiet(keyboard, 0);
    const times = { ours: [] as number[], bare: [] as number[], asked: [] as number[] };
    for (let turn = 0; turn < TURNS; turn++) {
      const since = (await keyboard.log()).at(-1)!.n + 1;
      await keyboard.report(...SYNC, RESET_REPORT);
      const log = (await quiet(keyboard, since)).filter(({ hex }) => hex.startsWith('06') && isRefresh(hex));
      times.ours.push(log.at(-1)!.ms - log[0].ms);
      times.bare.push(await exchangeDirectly(requests(log)));
      times.asked.push(await app.page.evaluate(askOverBridge, requests(log).map((hex) => [...Buffer.from(hex, 'hex')])));
    }
    const refresh = { ours: median(times.ours), unit: 'ms' };
    report({ what: 'full refresh of a keyboard', ...refresh, bare: median(times.bare), budget: 'at most 1.5 times' });
    report({
      what: 'full refresh beside its bare questions', ...refresh, bare: median(times.asked), budget: 'at most 1.2 times',
    });
  } finally {
    await app.stop();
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

async function askOverBridge(packets: number[][]): Promise<number> {
  const opened = await window.hidBridge!.getOpenedDevices();
  const { path } = opened.find(({ usagePage }) => usagePage === 0xff87)!;
  const start = performance.now();
  for (const packet of packets) {
    const [, cmdId, addrLow, addrHigh] = packet;
    await window.hidBridge!.writeAndWaitResponse(path, packet, { cmdId, addrLow, addrHigh });
  }
  return performance.now() - start;
}

async function exchangeDirectly(packets: readonly string[]): Promise<number> {
  const rack = new KeyboardRack();
  const keyboard = rack.plugIn({ productId: 12924 });
  const handle = await rack.facility.open(keyboard.path('command'));
  let answered = () => {};
  handle.onData(() => answered());
  const start = performance.now();
  for (const packet of packets) {
    const answer = new Promise<void>((resolve) => { answered = resolve; });
    await handle.write([...Buffer.from(packet, 'hex')]);
    await answer;
  }
  const time = performance.now() - start;
  await handle.close();
  return time;
}
