/*
 * Builds request packets and plugs one virtual keyboard into a new rack for a test. `connect`
 * lists the interfaces, opens the command interface and then the sync and consumer ones where
 * listed, and gathers what arrives as hex in arrays that the test shares with the listeners.
 */
import { fromHex, toHex } from './hex';
import type { PlugInOptions } from './keyboard';
import { KeyboardRack } from './rack';

export const rest = (ms = 0) =>
  new Promise((resolve) => {
    setTimeout(resolve, ms);
  });

/** A request spelled out apart from the keyboard's own packet code. */
export function request(command: number, address: number, length: number, payload: number[] = []): string {
  // The checksum leaves out the report id: command 0x12 with length 0x38 at address 0 sums to
  // 0x4a, sent low byte first as 4a 00.
  const body = [command, address & 0xff, address >> 8, length];
  const sum = [...body, ...payload].reduce((total, byte) => total + byte, 0);
  return toHex([6, ...body, sum & 0xff, sum >> 8, 0, ...payload]);
}

/** A host that opened the command interface and, beside it, hears what the keyboard sends by itself. */
export async function connect(options: PlugInOptions) {
  const rack = new KeyboardRack();
  const keyboard = rack.plugIn({ timing: { answer: 0, report: 0 }, ...options });
  const entries = await rack.facility.list();
  const answers: string[] = [];
  const reports: string[] = [];
  const errors: string[] = [];
  const open = async (usagePage: number, heard: string[]) => {
    const handle = await rack.facility.open(entries.find((entry) => entry.usagePage === usagePage)!.path);
    handle.onData((report) => heard.push(toHex(report)));
    handle.onError((error) => errors.push(error.message));
    return handle;
  };
  const handle = await open(0xff87, answers);
  for (const page of [0xff88, 0x0c]) if (entries.some((entry) => entry.usagePage === page)) await open(page, reports);

  const ask = async (hex: string) => {
    // The first report after this count is taken for the answer. If none comes the loop never
    // ends, so tests of silence call `handle.write` instead.
    const count = answers.length;
    await handle.write(fromHex(hex));
    while (answers.length === count) await rest();
    return answers[count]!;
  };
  return { rack, keyboard, entries, handle, answers, reports, errors, ask };
}
