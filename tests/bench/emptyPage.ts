import type { Page } from 'playwright-core';
import { COMMAND_REPORT_ID, expectedResponse, standardUsagePage } from '@shared/protocol';
import { pageOf } from '../window';

/** Any report of a keyboard that is no answer. */
export const WORD = `${COMMAND_REPORT_ID.toString(16).padStart(2, '0')}fe`.padEnd(128, '0');

/** Who steers a page also hears of every message that it sends, which takes time: nobody does while it is measured. */
export async function unwatched<T>(data: string, act: (page: Page) => Promise<T>): Promise<T> {
  const page = await pageOf(data);
  const answer = await act(page);
  await page.context().browser()!.close();
  return answer;
}

/**
 * Leaves a window nothing but the bridge. Its page asks a keyboard these questions each time that it gives the word:
 * what the program itself needs for them is our own code.
 */
export async function leaveBridgeAlone(data: string, usage: number, questions: readonly string[]): Promise<void> {
  const asked = questions.map((hex) => {
    const report = [...Buffer.from(hex, 'hex')];
    return { report, expected: expectedResponse(report.slice(1)) };
  });
  await unwatched(data, async (page) => {
    await page.route('**/assets/*.js', (route) => route.abort());
    await page.reload();
    await page.evaluate(askAtEachWord, { asked, usagePage: standardUsagePage.STANDARD, usage });
  });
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
