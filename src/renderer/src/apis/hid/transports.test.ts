import { afterEach, describe, expect, test, vi } from 'vitest';
import { answerFilter, buildPacket, COMMAND_REPORT_ID, standardUsage, standardUsagePage } from '@shared/protocol';
import { KeyboardRack, type PlugInOptions, type VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { BrowserHid, type BrowserHidOptions } from '../../../../../stand-ins/keyboard/browserHid';
import { inProcessBridge } from '../../../../../tests/support/inProcessBridge';
import { hasCollection } from './browserHid';
import {
  type ConnectRequest,
  createHIDDevice,
  type DeviceInfo,
  HIDDeviceManager,
  type HIDDeviceOptions,
  HostHIDAdapter,
  type IHIDDevice,
  WebHIDDevice,
} from './index';

const READ_INFO = buildPacket(0x12, [], [0, 0], 24);
const READ_FUNCTIONS = buildPacket(0x14, [], [0, 0], 24);
/**
 * The same command as in READ_FUNCTIONS, so what a test changes under this number can be read back
 * with that packet.
 */
const FUNCTIONS = 0x14;
const MODEL = { productId: 12924, timing: { patience: 5 } };

const ask = (device: IHIDDevice | undefined, packet = READ_INFO, timeoutMs = 500) =>
  device!.sendDataAndWaitResponse(packet, COMMAND_REPORT_ID, timeoutMs, answerFilter(packet));
/**
 * The low byte comes first: 124 and 50 give 124 + 50 * 256 = 12924.
 */
const productOf = (answer: number[]) => answer[10] + answer[11] * 256;
/**
 * Repeats the check each millisecond until it passes, so that the tests need no guessed pauses.
 */
const until = (check: () => void) => vi.waitFor(check, { interval: 1, timeout: 30_000 });
const pause = (ms: number) =>
  new Promise((resolve) => {
    setTimeout(resolve, ms);
  });

/**
 * Set anew by `plugIn` and read by `afterEach`, which is why they live outside the tests.
 */
let rack: KeyboardRack;
let manager: HIDDeviceManager;
let dispose = async () => {};

/**
 * Has to come first in a test: the transport is chosen by the globals stubbed here, and the
 * manager is bound to what they offer.
 */
function plugIn(transport: string, models: PlugInOptions[], browser: BrowserHidOptions = { granted: true }) {
  rack = new KeyboardRack();
  const keyboards = models.map((model) => rack.plugIn(model));
  if (transport === 'host') {
    const bridge = inProcessBridge(rack.facility);
    vi.stubGlobal('window', { hidBridge: bridge.hidBridge });
    dispose = bridge.dispose;
  } else {
    vi.stubGlobal('navigator', { hid: new BrowserHid(rack, browser) });
  }
  const filters = [{ usagePage: standardUsagePage.STANDARD, usage: standardUsage.STANDARD }];
  manager = new HIDDeviceManager({ defaultDeviceConfig: { filters } });
  return keyboards;
}

async function requestFor(keyboard: VirtualKeyboard): Promise<ConnectRequest> {
  // The host names an interface by its path, the browser by its object. The stubbed bridge shows
  // which of the two is in use.
  if (globalThis.window?.hidBridge) return { ...keyboard.usb, path: keyboard.path('command') };
  const deviceObject = (await navigator.hid!.getDevices()).find((device) =>
    (device as unknown as { keyboard: VirtualKeyboard }).keyboard === keyboard
    && hasCollection(device, standardUsagePage.STANDARD, standardUsage.STANDARD)
  );
  return { ...keyboard.usb, deviceObject };
}

const connect = async (keyboard: VirtualKeyboard, options?: HIDDeviceOptions) =>
  manager.connectDevice(await requestFor(keyboard), options);

/**
 * Searches everything logged so far in this test as one string. The join puts a comma between
 * arguments, so a text that is followed by the id as a separate argument has to end with one.
 */
const logged = (text: string, deviceId: string) =>
  until(() => expect(vi.mocked(console.info).mock.calls.flat().join()).toContain(`${text}${deviceId}`));
const companionOf = (deviceId: string) => logged('同步伴侣设备已连接: ', deviceId);

// Keeps the output quiet and at the same time records the calls that `logged` reads.
for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});

afterEach(async () => {
  // The manager goes first, because closing its devices still needs the bridge or the stubbed
  // browser that is removed below.
  await manager.destroy();
  const left = () => rack.keyboards.map(({ wire, violations }) => ({ handles: wire.handles, violations }));
  // Applies to each test: in the end no handle is open and no keyboard has noted a violation.
  // Closing may take a moment, hence the repeated check.
  await until(() => expect(left()).toEqual(rack.keyboards.map(() => ({ handles: 0, violations: [] }))));
  await dispose();
  // Otherwise a following browser test, which sets no `dispose`, would end the old bridge a second
  // time.
  dispose = async () => {};
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

// The tests in this block run once per transport and expect the same behaviour of both.
describe.each(['host', 'browser'])('through the %s', (transport) => {
  test.each([
    { behindReceiver: false, dataLength: 63 },
    { behindReceiver: true, dataLength: 31 },
  ])('a request is answered, reports have the right length: $dataLength', async ({ behindReceiver, dataLength }) => {
    const [keyboard] = plugIn(transport, [{ ...MODEL, behindReceiver }]);
    const device = manager.getDevice(await connect(keyboard))!;
    const answer = await ask(device);
    expect(answer.slice(0, 4)).toEqual([6, 0x12, 0, 0]);
    expect(productOf(answer)).toBe(12924);
    // The report id stands before the data: 63 + 1 = 64 numbers, or 31 + 1 = 32 behind a receiver.
    expect(answer).toHaveLength(dataLength + 1);
    expect(device.getDataLength()).toBe(dataLength);
  });

  test('a silent keyboard costs its time limit, the next request is answered', async () => {
    const [keyboard] = plugIn(transport, [MODEL]);
    const device = manager.getDevice(await connect(keyboard));
    keyboard.faults.add({ act: 'silent' });
    // The message names the limit, which shows that the request ended by its own 20 ms and not by
    // another timeout.
    await expect(ask(device, READ_INFO, 20)).rejects.toThrow(/20ms/);
    expect(productOf(await ask(device))).toBe(12924);
  });

  test('a connection that opens too late is closed again', async () => {
    const [keyboard] = plugIn(transport, [MODEL]);
    const request = await requestFor(keyboard);
    keyboard.faults.add({ act: 'slow-list', ms: 40 });
    const { deviceObject } = request;
    const open = deviceObject?.open.bind(deviceObject);
    // Where the request carries a device object, its `open` is held back too. Either way 40 ms of
    // delay outlast the limit of 10 ms.
    if (deviceObject && open) vi.spyOn(deviceObject, 'open').mockImplementation(() => pause(40).then(open));
    const opened = vi.spyOn(keyboard, 'open');
    await expect(manager.connectDevice(request, { timeout: { connect: 10 } })).rejects.toThrow('连接设备超时');
    expect(manager.getDeviceCount()).toBe(0);
    // Waits until the late opening has really happened; only then does the check for open handles
    // in `afterEach` prove that it was closed again.
    await until(() => expect(opened).toHaveBeenCalled());
  });

  test('overlapping connects share one connection, a connect during a disconnect gets a new one', async () => {
    const [keyboard] = plugIn(transport, [MODEL]);
    const onConnect = vi.fn();
    manager.onDeviceConnect(onConnect);
    const [id, second] = await Promise.all([connect(keyboard), connect(keyboard)]);
    expect(second).toBe(id);
    expect(onConnect).toHaveBeenCalledTimes(1);
    // The id stays the same across a reconnect, so the connection itself has to tell old from new.
    const before = manager.getDevice(id)!.getConnection();
    const ending = Promise.all([manager.disconnectDevice(id), manager.disconnectDevice(id)]);
    // Starts while both disconnects are under way, and must not be given the connection that is
    // ending.
    expect(await connect(keyboard)).toBe(id);
    await ending;
    const device = manager.getDevice(id)!;
    expect(device.getConnection()).not.toBe(before);
    expect(productOf(await ask(device))).toBe(12924);
  });

  test('a sync companion that comes after its keyboard was connected anew ends itself', async () => {
    const [keyboard] = plugIn(transport, [MODEL]);
    // Made before the delay below is set: in the browser `requestFor` lists the devices itself and
    // would use up the one slow answer.
    const request = await requestFor(keyboard);
    const heard: string[] = [];
    manager.onDeviceData((id) => heard.push(id));
    const hid = globalThis.navigator?.hid;
    const list = hid?.getDevices.bind(hid);
    if (hid && list) vi.spyOn(hid, 'getDevices').mockImplementationOnce(() => pause(40).then(list));
    const id = await manager.connectDevice(request);
    keyboard.faults.add({ act: 'slow-list', ms: 40 });
    // The companion of the first connection is still being looked for when its keyboard goes and
    // comes back under the same id.
    await manager.disconnectDevice(id);
    await manager.connectDevice(request);
    await companionOf(id);
    await logged('[HIDDeviceManager] main device missing after sync connected, destroy sync,', id);
    keyboard.change(FUNCTIONS, [1], { report: true });
    // Exactly one entry: a leftover companion of the first connection would report the same change
    // again.
    await until(() => expect(heard).toEqual([id]));
  });

  test('of two equal keyboards each is heard under its own id', async () => {
    const keyboards = plugIn(transport, [MODEL, MODEL]);
    const heard: string[] = [];
    manager.onDeviceData((id) => heard.push(id));
    const ids = [await connect(keyboards[0]), await connect(keyboards[1])];
    // A change made before both companions listen could go unheard.
    await Promise.all(ids.map(companionOf));
    keyboards[1].change(FUNCTIONS, [7], { report: true });
    // Had the companions been swapped, the change at the second keyboard would show up under the
    // first id.
    await until(() => expect(heard).toEqual([ids[1]]));
    expect((await ask(manager.getDevice(ids[1]), READ_FUNCTIONS))[8]).toBe(7);
    expect((await ask(manager.getDevice(ids[0]), READ_FUNCTIONS))[8]).toBe(0);
  });

  test('hot-plug callbacks hear of every device that comes or goes, until they are removed', async () => {
    const [keyboard] = plugIn(transport, [MODEL]);
    const Transport = transport === 'host' ? HostHIDAdapter : WebHIDDevice;
    // A set, so that an event reported more than once for the same keyboard counts once.
    const told = new Set<string>();
    const hear = (what: string) => ({ productId }: DeviceInfo) => told.add(`${productId} ${what}`);
    const stopHearing = [Transport.onDeviceConnect(hear('came')), Transport.onDeviceDisconnect(hear('went'))];
    keyboard.unplug();
    await until(() => expect(told).toContain('12924 went'));
    keyboard.plug();
    await until(() => expect(told).toContain('12924 came'));
    stopHearing.forEach((stop) => stop());
    told.clear();
    keyboard.unplug();
    // That nothing comes cannot be waited for, so a late event gets a short time to show itself.
    await pause(10);
    expect(told).toEqual(new Set());
  });

  test('normal sends are refused until the outermost batch has ended, also by a failure', async () => {
    const [keyboard] = plugIn(transport, [MODEL]);
    const id = await connect(keyboard);
    const frame = buildPacket(0x1d, [1, 2, 3]);
    const send = () => manager.getDevice(id)!.sendData(frame, COMMAND_REPORT_ID, 'normal');
    const refused = 'normal 优先级已被抑制';
    const batch = manager.runWithDeviceBatch(id, async () => {
      await manager.runWithDeviceBatch(id, async () => expect(send()).rejects.toThrow(refused));
      // The inner batch is over here, but the outer one still holds the suppression.
      await expect(send()).rejects.toThrow(refused);
      throw new Error('failed within');
    });
    await expect(batch).rejects.toThrow('failed within');
    // The failure ended the outer batch, and normal sends pass again.
    await expect(send()).resolves.toBeUndefined();
  });

  test('with reconnection on, a lost keyboard comes back as a new connection', async () => {
    const [keyboard] = plugIn(transport, [MODEL]);
    const told: string[] = [];
    const device = createHIDDevice({
      onDisconnect: () => told.push('lost'),
      reconnect: {
        enabled: true,
        delay: 10,
        maxAttempts: 2,
        onReconnecting: (attempt, most) => told.push(`${attempt} of ${most}`),
        onReconnectSuccess: () => told.push('back'),
        onReconnectFailed: () => told.push('given up'),
      },
    });
    await device.connectToAuthorizedDevice(await requestFor(keyboard));
    const before = device.getConnection();
    keyboard.unplug();
    await until(() => expect(told).toEqual(['lost']));
    expect([device.getConnectionStatus(), device.getConnection()]).toEqual([false, undefined]);
    // Under a new path the keyboard cannot be found by the old one, so reconnecting has to
    // recognise it in another way.
    keyboard.plug({ newPath: true });
    await until(() => expect(told).toEqual(['lost', '1 of 2', 'back']));
    expect(device.getConnection()).not.toBe(before);
    expect(productOf(await ask(device))).toBe(12924);
    keyboard.unplug();
    // The first three entries belong to the first loss. Now the keyboard stays away, and both
    // permitted attempts fail before the device gives up.
    await until(() => expect(told.slice(3)).toEqual(['lost', '1 of 2', '2 of 2', 'given up']));
    // Made without the manager, so `manager.destroy()` in `afterEach` does not reach it.
    await device.destroy();
  });
});

test('unplugged during a request: it fails, listeners hear once, the same path connects anew', async () => {
  const [keyboard] = plugIn('host', [MODEL]);
  const lost = vi.fn();
  manager.onDeviceDisconnect(lost);
  const id = await connect(keyboard);
  const device = manager.getDevice(id)!;
  // Without an answer the request stays open long enough to be caught by the unplugging.
  keyboard.faults.add({ act: 'silent' });
  // The expectation is attached before the keyboard goes, so that the rejection does not count as
  // unhandled.
  const request = expect(ask(device)).rejects.toThrow('Device disconnected');
  // One entry in the log shows that the request has reached the keyboard.
  await until(() => expect(keyboard.wire.log()).toHaveLength(1));
  keyboard.unplug();
  await request;
  await until(() => expect(lost).toHaveBeenCalledTimes(1));
  expect(manager.getDevice(id)).toBeUndefined();
  // The old object stays disconnected; a new connection has to come from the manager.
  await expect(ask(device)).rejects.toThrow('设备未连接');
  keyboard.plug();
  expect(await connect(keyboard)).toBe(id);
  expect(productOf(await ask(manager.getDevice(id)))).toBe(12924);
});

test.each([
  ['could not be opened at first', {}],
  ['was left out for the preview', { skipSyncCompanion: true }],
])('a second interface that %s is opened for the keyboard in use', async (_why, options: HIDDeviceOptions) => {
  const [keyboard] = plugIn('host', [MODEL]);
  // Replaces the manager from `plugIn`, which has connected nothing yet, by one that tries again
  // after 10 ms.
  manager = new HIDDeviceManager({ companionRetryMs: 10 });
  const open = rack.facility.open.bind(rack.facility);
  const busy = new Set(options.skipSyncCompanion ? [] : [keyboard.path('sync')]);
  vi.spyOn(rack.facility, 'open').mockImplementation(async (path) => {
    // `delete` is true only the first time, so the sync interface fails to open once and opens on
    // the next try. When the companion is skipped the set is empty, and nothing fails.
    if (busy.delete(path)) throw new Error('busy');
    return open(path);
  });
  const id = await connect(keyboard, options);
  const heard = vi.fn();
  manager.onDeviceData(heard);
  // Covers both cases: the companion that was skipped has to be asked for, the one that failed may
  // already be due for another try.
  manager.ensureSyncCompanion(id);
  await until(() => expect(manager.getSyncConnection(id)).toBeDefined());
  keyboard.change(FUNCTIONS, [1], { report: true });
  await until(() => expect(heard).toHaveBeenCalledTimes(1));
});

test('a keyboard that the system fails to close can be opened again', async () => {
  const [keyboard] = plugIn('host', [MODEL]);
  const open = rack.facility.open.bind(rack.facility);
  vi.spyOn(rack.facility, 'open').mockImplementationOnce(async (path) => {
    const handle = await open(path);
    return {
      ...handle,
      close: () =>
        handle.close().then(() => {
          throw new Error('busy');
        }),
    };
  });
  const id = await connect(keyboard);
  // Resolves in spite of the failed close, and the device leaves the manager all the same.
  await manager.disconnectDevice(id);
  expect(manager.getDevice(id)).toBeUndefined();
  expect(productOf(await ask(manager.getDevice(await connect(keyboard))))).toBe(12924);
});

test('a keyboard is opened also where each list of devices takes nine seconds, and others always ask for one', async () => {
  const [keyboard] = plugIn('host', [MODEL]);
  keyboard.faults.add({ act: 'slow-list', ms: 9000, times: 0 });
  const list = rack.facility.list.bind(rack.facility);
  const othersAsk = () => void HostHIDAdapter.getAuthorizedDevices().catch(() => {});
  vi.spyOn(rack.facility, 'list').mockImplementation(() => {
    // Each list sets off another request by someone else, so the connecting keyboard always has
    // competition for it.
    othersAsk();
    return list();
  });
  // `setInterval` stays real and drives the faked clock: 100 ms pass with each tick, so a list of
  // 9000 ms takes 90 ticks.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const clock = setInterval(() => vi.advanceTimersByTime(100), 1);
  try {
    othersAsk();
    expect(await connect(keyboard, { skipSyncCompanion: true })).toBe(keyboard.path('command'));
  } finally {
    clearInterval(clock);
    // Real timers have to be back before `afterEach`, whose waiting would stand still on a clock
    // that nobody advances.
    vi.useRealTimers();
  }
});

test('a path that is gone leads to the command interface of the same model', async () => {
  const [keyboard] = plugIn('host', [MODEL]);
  // The ids of the model are right and only the path is stale, so the connection falls back on
  // them.
  const id = await manager.connectDevice({ ...keyboard.usb, path: 'gone' });
  expect(manager.getDeviceInfo(id)?.path).toBe(keyboard.path('command'));
});

test('the keyboard picked in the browser is the one connected, also when it was connected before', async () => {
  const keyboards = plugIn('browser', [MODEL, MODEL], { granted: true, pick: (offered) => offered[1] });
  await connect(keyboards[0]);
  const id = await manager.requestAndConnectDevice();
  // Only the picked keyboard is changed, so reading 7 proves that it is the one connected and not
  // its equal twin.
  keyboards[1].change(FUNCTIONS, [7]);
  expect((await ask(manager.getDevice(id), READ_FUNCTIONS))[8]).toBe(7);
  // Picking it again gives the existing id, and the connection still answers afterwards.
  expect(await manager.requestAndConnectDevice()).toBe(id);
  expect((await ask(manager.getDevice(id), READ_FUNCTIONS))[8]).toBe(7);
});
