import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { KeyboardRack, type PlugInOptions } from '../../../stand-ins/keyboard';
import { fromHex } from '../../../stand-ins/keyboard/hex';
import { HIDService } from '../hid/HIDService';
import { FramePump } from './FramePump';
import { syncLightMain } from './frameSender';

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
});

const rest = (ms: number) =>
  new Promise((resolve) => {
    setTimeout(resolve, ms);
  });

/** A pump over the real HID service, with keyboards that take `answer` ms for each packet. */
async function setUp(...timings: PlugInOptions['timing'][]) {
  const rack = new KeyboardRack();
  const service = new HIDService(rack.facility, () => {});
  const pump = new FramePump();
  pump.setHIDService(service);
  // The keyboards are opened side by side, but the result keeps the order of the timings, so tests
  // can take them by position.
  const boards = await Promise.all(timings.map(async (timing, at) => {
    const keyboard = rack.plugIn({ productId: 12924, timing });
    const path = keyboard.path('command');
    await service.openDevice(path);
    pump.addDevice({
      deviceId: `ui-${at}`,
      path,
      dataLength: 31,
      maxIndex: 261,
      keyPositions: [],
      actualDeviceId: path,
    });
    // Counts only the light packets of the host: the command is the byte after the report id.
    const packets = () =>
      keyboard.wire.log(0).filter(({ from, hex }) => from === 'host' && fromHex(hex)[1] === 0x1d).length;
    return { id: `ui-${at}`, path, keyboard, packets };
  }));
  // Called last by the tests that use setUp: it also fails them if a keyboard noted a violation.
  const end = () => {
    expect(boards.flatMap(({ keyboard }) => keyboard.violations)).toEqual([]);
    return service.dispose();
  };
  return { pump, service, boards, end };
}

/**
 * A data length of 31 less 7 bytes of header leaves 24 values a packet, and 261 values need 10
 * full packets and one of 21.
 */
const PACKETS = 11;
/**
 * All values are alike, so colours equal to one frame prove that no packet of another is mixed in.
 */
const frame = (level: number) => new Array<number>(261).fill(level);

// After the id come the command, the address and the count of values, then a sum, low byte first,
// and a zero. For one light the sum is 0x1d + 3 + 255 = 287, written 1f01. The address counts too:
// the second packet of 25 values starts at 24, so 29 + 24 + 1 + 1 = 55, or 0x37.
test.each([
  ['one light', [255, 0, 0], 63, ['061d0000031f0100ff0000']],
  ['levels are cut, not rounded, and never wrap round', [127.5, 300, -4], 31, ['061d0000039e01007fff00']],
  ['one value more than a packet takes', new Array(25).fill(1), 31, [
    `061d000018${'4d00'}00${'01'.repeat(24)}`,
    '061d180001370000' + '01',
  ]],
  ['nothing', [], 31, []],
])('cuts a frame into packets: %s', async (_name, lightData, dataLength, packets) => {
  const sent: string[] = [];
  await syncLightMain(lightData, {
    path: '',
    dataLength,
    protocol: { syncLightSetting: 0x1d },
    writeAndWaitResponse: async (data) => {
      sent.push(Buffer.from(data).toString('hex'));
      return Uint8Array.from([...data.slice(0, 7), 0x55]);
    },
  });
  expect(sent).toEqual(packets);
});

test('refuses what is no frame before anything is sent', async () => {
  const target = { path: '', protocol: { syncLightSetting: 0x1d as const }, writeAndWaitResponse: vi.fn() };
  // With a length of 7 the header leaves no room for a single value.
  await expect(syncLightMain([1], { ...target, dataLength: 7 })).rejects.toThrow();
  await expect(syncLightMain('red' as never, { ...target, dataLength: 31 })).rejects.toThrow();
  expect(target.writeAndWaitResponse).not.toHaveBeenCalled();
});

test('a slow keyboard shows the newest frame and holds up no other', async () => {
  const { pump, boards: [slow, quick], end } = await setUp({ answer: 8 }, { answer: 0 });
  // The loop lasts some 240 ms or more, while the slow keyboard needs about 11 × 8 = 88 ms for one
  // frame. Most frames are therefore replaced while they wait.
  for (let level = 1; level <= 60; level++) {
    pump.syncLightData(frame(level));
    await rest(4);
  }
  await expect.poll(() => slow!.keyboard.light.colours).toEqual(frame(60));
  expect(slow!.keyboard.light.frames).toBeLessThan(8);
  expect(quick!.keyboard.light.whole).toBeGreaterThan(4 * slow!.keyboard.light.whole);
  await end();
});

test('a pause waits for the packet on its way, and what came meanwhile is never sent', async () => {
  const { pump, boards: [board], end } = await setUp({ answer: 10 });
  pump.syncLightData(frame(1));
  // The first frame is already on its way, so this one waits and is dropped by the pause.
  pump.syncLightData(frame(2));
  await rest(25);
  await pump.pauseSync();
  const sent = board!.packets();
  expect(sent).toBeLessThan(PACKETS);
  // Sent during the pause, it is not even stored, so resuming has nothing to catch up on.
  pump.syncLightData(frame(3));
  await rest(30);
  expect(board!.packets()).toBe(sent);
  pump.resumeSync();
  await rest(30);
  expect(board!.packets()).toBe(sent);
  pump.syncLightData(frame(4));
  await expect.poll(() => board!.keyboard.light.colours).toEqual(frame(4));
  await end();
});

test('a pause of one keyboard lets its frame end, and leaves the others alone', async () => {
  const { pump, boards: [paused, other], end } = await setUp({ answer: 2 }, { answer: 2 });
  pump.syncLightData(frame(1));
  await pump.pauseDeviceSync(paused!.path);
  // Unlike the pause of all, which stops after the present packet, this one resolves only after
  // all 11.
  expect(paused!.packets()).toBe(PACKETS);
  pump.syncLightData(frame(2));
  await expect.poll(() => other!.keyboard.light.colours).toEqual(frame(2));
  expect(paused!.packets()).toBe(PACKETS);
  // Pausing and resuming go by the actual device id, here the path, but a frame is addressed by
  // the id of registration.
  pump.resumeDeviceSync(paused!.path);
  pump.syncLightData(frame(3), paused!.id);
  await expect.poll(() => paused!.keyboard.light.colours).toEqual(frame(3));
  await end();
});

test.each<[string, (pump: FramePump, path: string) => Promise<void>, (pump: FramePump) => void]>([
  ['resumed early', (pump) => pump.pauseSync(), (pump) => pump.resumeSync()],
  ['resumed early, one keyboard', (pump, path) => pump.pauseDeviceSync(path), (pump) => pump.resumeDeviceSync('path')],
  ['the keyboard is taken out', (pump, path) => pump.pauseDeviceSync(path), (pump) => pump.removeDevice('id')],
  ['all are taken out', (pump, path) => pump.pauseDeviceSync(path), (pump) => pump.clearDevices()],
])('nobody waits for a pause for ever: %s', async (_name, pause, leave) => {
  const pump = new FramePump();
  // The packet never gets its answer, so the frame cannot end and only the way out under test can
  // release the waiting pause. If it does not, the test times out.
  pump.setHIDService({ writeAndWaitResponse: () => new Promise(() => {}) });
  pump.addDevice({
    deviceId: 'id',
    path: 'path',
    dataLength: 31,
    maxIndex: 3,
    keyPositions: [],
    actualDeviceId: 'path',
  });
  // The frame counts as on its way before this call returns, so the pause finds something to wait
  // for.
  pump.syncLightData([1, 2, 3]);
  const waiting = pause(pump, 'path');
  leave(pump);
  await waiting;
});

test('a keyboard that is pulled out ends its frame at once, is told of once, and shines again when it is back', async () => {
  const { pump, service, boards: [board], end } = await setUp({ answer: 1 });
  board!.keyboard.unplug();
  for (let turn = 0; turn < 20; turn++) {
    pump.syncLightData(frame(1));
    await rest(2);
  }
  // The closing bracket matters: the pump's own messages begin with "[LightEngine]" and are not
  // counted here.
  expect(vi.mocked(console.error).mock.calls.filter(([text]) => String(text).startsWith('[Light]'))).toHaveLength(1);
  board!.keyboard.plug();
  // The keyboard stayed registered with the pump, so opening it again is enough.
  await service.openDevice(board!.path);
  pump.syncLightData(frame(2));
  await expect.poll(() => board!.keyboard.light.colours).toEqual(frame(2));
  await end();
});

test('the program ends in the middle of a frame without a complaint', async () => {
  const { pump, end } = await setUp({ answer: 10 });
  pump.syncLightData(frame(1));
  // Taking the keyboard out before the service ends is what keeps it quiet: a packet that fails is
  // reported only while its keyboard is registered.
  pump.clearDevices();
  await end();
  expect(console.error).not.toHaveBeenCalled();
});
