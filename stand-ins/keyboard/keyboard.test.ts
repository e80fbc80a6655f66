import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { HidHandle } from '../../src/main/hid/facility';
import { fromHex, toHex } from './hex';
import type { PlugInOptions } from './keyboard';
import { KeyboardRack } from './rack';

const rest = (ms = 5) => new Promise((resolve) => { setTimeout(resolve, ms); });

/** A host that speaks to the command interface with requests spelled out here, byte by byte. */
async function connect(options: PlugInOptions) {
  const rack = new KeyboardRack();
  const keyboard = rack.plugIn({ timing: { answer: 0, report: 0 }, ...options });
  const entries = await rack.facility.list();
  const handle = await rack.facility.open(entries.find((entry) => entry.usagePage === 0xff87)!.path);
  const answers: string[] = [];
  handle.onData((report) => answers.push(toHex(report)));
  const ask = async (hex: string) => {
    const count = answers.length;
    await handle.write(fromHex(hex));
    while (answers.length === count) await rest(0);
    return answers[count]!;
  };
  return { rack, keyboard, entries, handle, answers, ask };
}

const request = (command: number, address: number, length: number, payload: number[] = []) => {
  const body = [command, address & 0xff, address >> 8, length];
  const sum = [...body, ...payload].reduce((total, byte) => total + byte, 0);
  return toHex([6, ...body, sum & 0xff, sum >> 8, 0, ...payload]);
};

/** Areas in the order in which the application reads them all, by command. */
const REFRESH = [0x12, 0x16, 0x14, 0x23, 0x21, 0x19, 0x17, 0x26, 0x33, 0x29, 0x38, 0x3a, 0x30];

describe('memory', () => {
  test.each([
    [12913, 66, 142, { 17: 252, 14: 64, 38: 1008, '3a': 256, '1b': 256, 19: 252, 21: 252 }],
    [12700, 43, 96, { 17: 270, 14: 64, 38: 0, '3a': 0, '1b': 256, 19: 270, 21: 270 }],
    [12737, 54, 116, { 17: 216, 14: 64, 38: 720, '3a': 256, '1b': 256, 19: 216, 21: 216 }],
    [12924, 67, 144, { 17: 261, 14: 70, 38: 1044, '3a': 256, '1b': 256, 19: 261, 21: 261 }],
    [12819, 71, 153, { 17: 261, 14: 70, 38: 1044, '3a': 256, '1b': 256, 19: 416, 21: 312 }],
    [12932, 85, 188, { 17: 261, 14: 70, 38: 1044, '3a': 256, '1b': 256, 19: 783, 21: 783 }],
  ])('%i takes %i exchanges for a full refresh, %i through the receiver', (productId, wired, wireless, sizes) => {
    const { memory } = new KeyboardRack().plugIn({ productId });
    const size = (command: number) => memory.area(command)!.length;
    const exchanges = (chunk: number) => REFRESH.reduce((sum, area) => sum + Math.ceil(size(area) / chunk), 0);
    expect([exchanges(56), exchanges(24)]).toEqual([wired, wireless]);
    for (const [area, bytes] of Object.entries(sizes)) expect([area, size(parseInt(area, 16))]).toEqual([area, bytes]);
    expect([0x12, 0x22, 0x30, 0x35, 0x3c].map(size)).toEqual([64, 64, 64, 256, 56]);
  });
});

describe('requests and answers', () => {
  test('the first and the last reads of a refresh', async () => {
    const { ask, keyboard } = await connect({ productId: 12924 });
    expect(await ask('06 12 00 00 38 4A 00 00')).toMatch(/^0612000038....5500007c32570157570403210104040000019001/);
    expect(await ask('06 12 38 00 08 52 00 00')).toMatch(/^0612380008520055(00){56}$/);
    expect(await ask('06 16 E0 00 25 1B 01 00')).toMatch(/^0616e00025....55.{112}$/);
    expect(await ask('06 38 F0 03 24 4F 01 00')).toMatch(/^0638f00324....55c80064001e401e0014000a00/);
    expect(await ask(request(0x22, 0, 56))).toMatch(/^0622000038....551a00ff034009(00){50}$/);
    expect(keyboard.violations).toEqual([]);
  });
});
