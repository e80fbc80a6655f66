/*
 * Exercises virtual keyboards from the page's side: picking one, finding granted devices, reports
 * in both directions, unplugging and plugging in again. Each test fills a rack of its own, so no
 * state passes from one to the next.
 */
import { expect, test } from 'vitest';
import { BrowserHid } from './browserHid';
import { fromHex, toHex } from './hex';
import { request, rest } from './host.fixture';
import { KeyboardRack } from './rack';

const COMMANDS = { usagePage: 0xff87, usage: 0x20 };

function setUp(...productIds: number[]) {
  const rack = new KeyboardRack();
  productIds.forEach((productId) => rack.plugIn({ productId, timing: { answer: 1 } }));
  return rack;
}

test('the page gets the keyboard that was picked, and later finds all of its interfaces', async () => {
  const rack = setUp(12924, 12737);
  const hid = new BrowserHid(rack, { pick: (keyboards) => keyboards[1] });
  expect(await hid.getDevices()).toEqual([]);
  const picked = await hid.requestDevice({ filters: [COMMANDS] });
  expect(picked.map(({ productId, collections }) => [productId, collections])).toEqual([[12737, [COMMANDS]]]);
  const granted = await hid.getDevices();
  // The typing interface is hidden from pages. The one for commands comes last of the three, hence
  // the index 2 in the other tests.
  expect(granted.map(({ collections }) => collections[0]!.usagePage)).toEqual([0xff88, 0x0c, 0xff87]);
  expect(granted[2]).toBe(picked[0]);
  expect(await new BrowserHid(rack, { pick: () => undefined }).requestDevice({ filters: [] })).toEqual([]);
});

test('the report id stands apart both ways, and requests need not wait for each other', async () => {
  const rack = setUp(12924);
  const device = (await new BrowserHid(rack, { granted: true }).getDevices())[2]!;
  // The first byte is the report id, which `sendReport` takes as an argument of its own, so it is
  // cut off here.
  const body = Uint8Array.from(fromHex(request(0x12, 0, 56)).slice(1));
  await expect(device.sendReport(6, body)).rejects.toThrow('opened first');
  await device.open();
  const heard: string[] = [];
  device.addEventListener('inputreport', (event) => {
    const { reportId, data } = event as Event & { reportId: number; data: DataView };
    // Eight hex digits are the first four bytes of the answer. In "12000038" the last one, 0x38,
    // is the length 56 that was asked for.
    heard.push(`${reportId} ${toHex(new Uint8Array(data.buffer, data.byteOffset, data.byteLength)).slice(0, 8)}`);
  });
  // The second request goes out without waiting for the first to be answered. Both answers must
  // arrive, and the keyboard must not count this as a violation.
  await Promise.all([device.sendReport(6, body), device.sendReport(6, body)]);
  await rest(5);
  expect(heard).toEqual(['6 12000038', '6 12000038']);
  expect(rack.keyboards[0]!.violations).toEqual([]);
});

test('an unplugged keyboard closes its devices and tells the page', async () => {
  const rack = setUp(12924);
  const hid = new BrowserHid(rack, { granted: true });
  await rest();
  const device = (await hid.getDevices())[2]!;
  await device.open();
  const events: unknown[] = [];
  for (const type of ['connect', 'disconnect']) {
    hid.addEventListener(
      type,
      (event) => events.push([type, (event as Event & { device: unknown }).device === device]),
    );
  }
  rack.keyboards[0]!.unplug();
  await rest();
  expect([device.opened, await hid.getDevices()]).toEqual([false, []]);
  rack.keyboards[0]!.plug();
  await rest();
  // Only events about the old object pass the filter. It hears its own disconnect, but plugging in
  // again makes a new object, so the last event is a connect for a different device.
  expect(events.filter((event) => (event as unknown[])[1])).toEqual([['disconnect', true]]);
  expect(events.at(-1)).toEqual(['connect', false]);
});
