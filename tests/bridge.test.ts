/*
 * Drives the window.hidBridge calls of the page against a simulated keyboard. Each scenario begins
 * with open, which finds an interface by usage page and usage and opens the first match; the path
 * it returns names the device in later calls. Requests are raw byte lists, and each call states
 * the command and address that its answer must carry. Faults set on the keyboard beforehand hold
 * back an answer or a write, which makes the queue and the timeout visible.
 */
import { expect } from 'vitest';
import type { Priority } from '../src/shared/channels';
import type { TestApp } from './harness';
import { scenario } from './scenario';
import { requests } from './support/wire';

/**
 * The sixth byte is the sum of command, address and length: 0x12 + 0x00 + 0x38 = 0x4a.
 */
const infoRequest = [0x06, 0x12, 0x00, 0x00, 0x38, 0x4a, 0x00, 0x00];
const oneKeyboard = { keyboards: ['12924'] };

/** Opens the command interface as the page does; its path. */
const open = ({ page }: TestApp) => page.evaluate(async () => {
  const [entry] = await window.hidBridge!.listDevices({ usagePage: 0xff87, usage: 0x20 });
  return (await window.hidBridge!.openDevice(entry!.path)).path;
});

/** A read of one byte of the info block; the address tells the requests apart. */
const readAt = (address: number) => {
  // Command, address and the length of 1 are added up; address 3 gives 0x12 + 3 + 1 = 0x16.
  const sum = 0x12 + address + 1;
  return [0x06, 0x12, address, 0x00, 0x01, sum, 0x00, 0x00];
};

scenario('the page reads a keyboard through the bridge', oneKeyboard, async (app) => {
  const path = await open(app);
  const answer = await app.page.evaluate(
    ([path, request]) =>
      window.hidBridge!.writeAndWaitResponse(path, request, { cmdId: 0x12, addrLow: 0, addrHigh: 0 }),
    [path, infoRequest] as const,
  );
  expect(answer.slice(8, 12)).toEqual([0x00, 0x00, 0x7c, 0x32]);
  // The low byte comes first: 0x7c + 0x32 * 256 = 124 + 12800 = 12924, the product ID.
  expect(answer[10]! + answer[11]! * 256).toBe(12924);
});

scenario('urgent requests overtake those that wait', oneKeyboard, async (app) => {
  const path = await open(app);
  const keyboard = app.keyboard();
  // The first request must still be waiting for its answer when the other four arrive, or there
  // would be no queue to overtake in.
  await keyboard.fault({ command: '12', act: 'delay', ms: 300 });
  const [first, n1, n2, h1, h2] = [0, 1, 2, 3, 4] as const;
  const order: [number, Priority][] = [[first, 'normal'], [n1, 'normal'], [n2, 'normal'], [h1, 'high'], [h2, 'high']];
  await app.page.evaluate(([path, requests]) => Promise.all(requests.map(({ request, priority }) => {
    const expected = { cmdId: 0x12, addrLow: request[2]!, addrHigh: 0 };
    return window.hidBridge!.writeAndWaitResponse(path, request, expected, 2000, priority);
  })), [path, order.map(([address, priority]) => ({ request: readAt(address), priority }))] as const);
  // Hex digits 4 and 5 are the third byte of a request, the address that readAt put there.
  const addresses = requests(await keyboard.log()).map((hex) => parseInt(hex.slice(4, 6), 16));
  expect(addresses).toEqual([first, h1, h2, n1, n2]);
});

scenario('a write that hangs ends, and the next one goes out', oneKeyboard, async (app) => {
  const path = await open(app);
  await app.keyboard().fault({ command: '12', act: 'hang-write' });
  const [hung, next] = await app.page.evaluate(async ([path, request]) => {
    const ask = () =>
      window.hidBridge!.writeAndWaitResponse(path, request, { cmdId: 0x12, addrLow: 0, addrHigh: 0 }, 300);
    // Both are asked at once, so the second waits behind the hung write. With allSettled the
    // timeout of the first does not hide the answer to the second.
    const answers = await Promise.allSettled([ask(), ask()]);
    return answers.map((answer) => (answer.status === 'fulfilled' ? answer.value.length : String(answer.reason)));
  }, [path, infoRequest] as const);
  expect(hung).toContain('writeAndWaitResponse timeout after 300ms');
  expect(next).toBe(64);
});

scenario(
  'a page that was loaded again finds keyboards closed and the screen unwatched, and hears events',
  { ...oneKeyboard, args: ['--made-up-media'] },
  async (app) => {
    const path = await open(app);
    expect(await app.page.evaluate(() => window.screenCapture!.start())).toEqual({ success: true });
    await app.page.reload();
    // By now the new page may have opened another interface.
    const opened = await app.page.evaluate(() => window.hidBridge!.getOpenedDevices());
    expect(opened.map((device) => device.path)).not.toContain(path);
    expect(await app.page.evaluate(() => window.screenCapture!.isRunning())).toBe(false);
    // Not awaited yet: the promise settles at the first device event, so the listener has to be in
    // place before the cable is pulled.
    const unplugged = app.page.evaluate(() => new Promise((resolve) => {
      window.hidBridge!.onDeviceChanged(resolve);
    }));
    await app.page.evaluate(() => window.hidBridge!.listDevices());
    await app.keyboard().unplug();
    expect(await unplugged).toEqual({ type: 'detach', vendorId: 0x28e9, productId: 12924 });
  },
);
