import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'playwright-core';
import type { PlugInOptions } from '../../stand-ins/keyboard/keyboard';
import { COMMAND_REPORT_ID, expectedResponse, standardUsagePage } from '@shared/protocol';
import type { Host } from '../harness';
import { controlCalls, TestKeyboard } from '../keyboard';
import { inWindow, pageOf } from '../window';

/** A report that answers nothing. */
export const WORD = `0${COMMAND_REPORT_ID}fe`.padEnd(128, '0');

/** The program in a window of its own, with one keyboard. */
export class OwnWindow {
  private constructor(private readonly data: string, private readonly host: Host, readonly keyboard: TestKeyboard) {}

  static async open(keyboard: PlugInOptions, ...more: string[]): Promise<OwnWindow> {
    const data = mkdtempSync(path.join(tmpdir(), 'lumivane-bench-'));
    const host = await inWindow(data, 'none', ...more);
    const call = controlCalls(host.keyboards, host.token);
    const { id } = await call<{ id: number }>('POST', '/keyboards', keyboard);
    return new OwnWindow(data, host, new TestKeyboard(call, id));
  }

  /** Who steers a page also hears of every message that it sends, which takes time: nobody does while it is measured. */
  async steer(act: (page: Page) => Promise<void>): Promise<void> {
    const page = await pageOf(this.data);
    await act(page);
    await page.context().browser()!.close();
  }

  /** Leaves the page nothing but the bridge. It asks the keyboard these questions each time that it gives the word. */
  async onlyAsk(usage: number, questions: readonly string[]): Promise<void> {
    const asked = questions.map((hex) => {
      const report = [...Buffer.from(hex, 'hex')];
      return { report, expected: expectedResponse(report.slice(1)) };
    });
    await this.steer(async (page) => {
      await page.route('**/assets/*.js', (route) => route.abort());
      // From outside it does not go through while the host answers the page's dialogs.
      await Promise.all([page.waitForEvent('load'), page.evaluate(() => location.reload())]);
      await page.evaluate(askAtEachWord, { asked, usagePage: standardUsagePage.STANDARD, usage });
    });
  }

  async close(): Promise<void> {
    await this.host.end();
    rmSync(this.data, { recursive: true, force: true });
  }
}

interface Task {
  asked: { report: number[]; expected: ReturnType<typeof expectedResponse> }[];
  usagePage: number;
  usage: number;
}

async function askAtEachWord({ asked, usagePage, usage }: Task): Promise<void> {
  const bridge = window.hidBridge!;
  const listed = await bridge.listDevices();
  const { path } = listed.find((entry) => entry.usagePage === usagePage && entry.usage === usage)!;
  await bridge.openDevice(path);
  bridge.onData(async () => {
    for (const { report, expected } of asked) await bridge.writeAndWaitResponse(path, report, expected);
  });
}
