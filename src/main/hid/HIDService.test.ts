import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HidDeviceEntry } from '@shared/channels';
import { pause } from '@shared/promises';
import type { HidFacility, HidHandle, UsbIds } from './facility';
import { HIDService } from './HIDService';

const entry = (path: string, usage = 0x20): HidDeviceEntry => ({
  path,
  vendorId: 0x28e9,
  productId: 12924,
  usagePage: 0xff87,
  usage,
});

/** A handle whose writes and closing the test can hold back or fail. */
class FakeHandle implements HidHandle {
  written: string[] = [];
  onWrite: (report: readonly number[]) => Promise<number> = async (report) => report.length;
  closing: () => Promise<void> = async () => {};
  closed = 0;
  data: (report: Uint8Array) => void = () => {};
  error: (error: Error) => void = () => {};

  write(report: readonly number[]): Promise<number> {
    this.written.push(String.fromCharCode(...report));
    return this.onWrite(report);
  }
  close(): Promise<void> {
    this.closed += 1;
    return this.closing();
  }
  onData(listener: (report: Uint8Array) => void): void {
    this.data = listener;
  }
  onError(listener: (error: Error) => void): void {
    this.error = listener;
  }
}

const handles: FakeHandle[] = [];
const sent: [string, ...unknown[]][] = [];
const plugged = new Set<(device: UsbIds) => void>();
let facility: HidFacility;
let service: HIDService;

const never = () => new Promise<never>(() => {});
const bytes = (text: string) => [...Buffer.from(text)];
const startsWith = (text: string) => (report: Uint8Array) => report[0] === text.charCodeAt(0);
const request = (text: string, timeout?: number, priority?: 'high' | 'normal') =>
  service.writeAndWaitResponse('a', bytes(text), startsWith(text), timeout, priority);
const answer = (text: string) => handles[0].data(Uint8Array.from(bytes(text)));
const settle = () => vi.advanceTimersByTimeAsync(0);

beforeEach(async () => {
  vi.useFakeTimers();
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  handles.length = sent.length = 0;
  plugged.clear();
  facility = {
    list: async () => [entry('a'), entry('b', 6)],
    open: async () => {
      handles.push(new FakeHandle());
      return handles.at(-1)!;
    },
    onAttach: (listener) => {
      plugged.add(listener);
      return () => plugged.delete(listener);
    },
    onDetach: () => () => {},
  };
  service = new HIDService(facility, (channel, ...payload) => {
    sent.push([channel, ...payload]);
  });
  await service.openDevice('a');
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a high request overtakes the waiting normal ones and never the one that runs', async () => {
  const work = [request('x'), request('n', 5000, 'normal'), request('m', 5000, 'normal'), request('h'), request('i')];
  for (const turn of 'xhinm') {
    await settle();
    expect(handles[0].written.at(-1)).toBe(turn);
    answer(turn);
  }
  await Promise.all(work);
  expect(service.answers).toBe(3);
});

test('the time-out of a request counts from its turn', async () => {
  const first = request('x', 3000).catch((error: Error) => error.message);
  const second = request('y', 2000).catch((error: Error) => error.message);
  await vi.advanceTimersByTimeAsync(3000);
  expect(await first).toBe('writeAndWaitResponse timeout after 3000ms');
  await vi.advanceTimersByTimeAsync(1999);
  answer('y!');
  expect(Buffer.from(await second as Uint8Array).toString()).toBe('y!');
});

test('only the awaited answer is kept from the page', async () => {
  const work = request('x');
  await settle();
  answer('sync');
  answer('x1');
  answer('x2');
  await work;
  expect(sent).toEqual(['sync', 'x2'].map((text) => ['hid:data', { path: 'a', data: bytes(text) }]));
});

test('a write that hangs is given up, the queue goes on, and what expired behind it is never written', async () => {
  handles[0].onWrite = never;
  const hung = service.write('a', bytes('w'));
  const expired = service.write('a', bytes('e'), 'normal');
  await vi.advanceTimersByTimeAsync(1000);
  const later = service.write('a', bytes('l'), 'normal');
  const failures = Promise.allSettled([hung, expired]);
  await vi.advanceTimersByTimeAsync(3999);
  handles[0].onWrite = async () => 1;
  await vi.advanceTimersByTimeAsync(1);
  expect((await failures).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(await later).toBe(1);
  expect(handles[0].written).toEqual(['w', 'l']);
});

test('a failed write ends its request with the error of the device', async () => {
  handles[0].onWrite = async () => {
    throw new Error('stalled');
  };
  await expect(request('x')).rejects.toThrow('stalled');
  handles[0].onWrite = async () => 1;
  expect(await service.write('a', [1])).toBe(1);
});

test('a path opened twice stays open until its second closing', async () => {
  await service.openDevice('a');
  const waiting = request('x');
  await service.closeDevice('a');
  expect(handles[0].closed).toBe(0);
  const failure = expect(waiting).rejects.toThrow('Device closed');
  await service.closeDevice('a');
  await failure;
  await expect(service.write('a', [1])).rejects.toThrow('Device not opened: a');
  await service.closeDevice('a');
  expect([handles.length, handles[0].closed]).toEqual([1, 1]);
});

test('overlapping opens share one handle', async () => {
  await Promise.all([service.openDevice('b'), service.openDevice('b')]);
  expect(handles).toHaveLength(2);
  await service.closeDevice('b');
  expect(service.getOpenedDevices().map(({ path }) => path)).toEqual(['a', 'b']);
});

test('a path reopened while it closes waits and gets a new handle', async () => {
  let finish = () => {};
  handles[0].closing = () =>
    new Promise((resolve) => {
      finish = resolve;
    });
  const closing = service.closeDevice('a');
  const opening = service.openDevice('a');
  await settle();
  expect(handles).toHaveLength(1);
  finish();
  await Promise.all([closing, opening]);
  await service.write('a', bytes('w'));
  expect(handles.map(({ written }) => written)).toEqual([[], ['w']]);
});

test.each([
  ['fails', () => Promise.reject(new Error('busy'))],
  ['hangs', never],
])('a closing that %s leaves no dead handle behind', async (_how, closing) => {
  handles[0].closing = closing;
  const failure = expect(service.closeDevice('a')).rejects.toThrow();
  await vi.advanceTimersByTimeAsync(5000);
  await failure;
  await service.openDevice('a');
  await service.write('a', bytes('w'));
  expect(handles[1].written).toEqual(['w']);
});

test('an unplugged device fails all its work and is reported once', async () => {
  handles[0].onWrite = never;
  const work = [service.write('a', [1]), request('x'), request('y')];
  const failures = Promise.allSettled(work);
  handles[0].error(new Error('some other trouble'));
  expect(sent).toEqual([]);
  const lost = new Error('could not read from HID device: No such device');
  handles[0].error(lost);
  handles[0].error(lost);
  expect((await failures).map((result) => (result as PromiseRejectedResult).reason.message))
    .toEqual(work.map(() => 'Device disconnected'));
  expect(sent).toMatchObject([['hid:disconnect', { path: 'a', deviceInfo: entry('a') }]]);
  expect(service.getOpenedDevices()).toEqual([]);
});

test('its end closes every handle, also one that is being opened, and the watch on USB', async () => {
  await service.openDevice('a');
  const opening = service.openDevice('b');
  await service.dispose();
  await opening;
  expect(handles.map(({ closed }) => closed)).toEqual([1, 1]);
  expect(plugged.size).toBe(0);
});

test('a reload closes at once, however slow: what the next page opens meanwhile stays open', async () => {
  await service.openDevice('b');
  let finish = () => {};
  handles[0].closing = () =>
    new Promise((resolve) => {
      finish = resolve;
    });
  const closing = service.closeAll();
  await settle();
  const opening = service.openDevice('b');
  finish();
  await Promise.all([closing, opening]);
  expect(service.getOpenedDevices().map(({ path }) => path)).toEqual(['b']);
});

test('a filter field that is missing or 0 filters nothing', async () => {
  const paths = async (filter?: object) => (await service.listDevices(filter)).map(({ path }) => path);
  expect(await paths()).toEqual(['a', 'b']);
  expect(await paths({ vendorId: 0x28e9, usage: 0 })).toEqual(['a', 'b']);
  expect(await paths({ usage: 6 })).toEqual(['b']);
});

test('an enumeration that hangs fails after ten seconds', async () => {
  facility.list = never;
  const failure = expect(service.listDevices()).rejects.toThrow('timeout after 10000ms');
  await vi.advanceTimersByTimeAsync(10_000);
  await failure;
});

test('whoever asks during a list shares the next one, and what he opens by it does not wait for a third', async () => {
  const turns: string[] = [];
  facility.list = async () => {
    turns.push('list');
    const names = ['a', 'b'].slice(0, turns.length);
    await pause(9000);
    return names.map((name) => entry(name));
  };
  const { open } = facility;
  facility.open = (path) => {
    turns.push(`open ${path}`);
    return open(path);
  };
  const first = service.listDevices();
  await vi.advanceTimersByTimeAsync(1000);
  const shared = [service.openDevice('b'), service.listDevices(), service.listDevices()];
  await vi.advanceTimersByTimeAsync(9000);
  expect(await first).toHaveLength(1);
  const last = service.listDevices();
  await vi.advanceTimersByTimeAsync(8000);
  expect((await Promise.all(shared)).slice(1)).toEqual([[entry('a'), entry('b')], [entry('a'), entry('b')]]);
  await vi.advanceTimersByTimeAsync(9000);
  await last;
  expect(turns).toEqual(['list', 'list', 'open b', 'list']);
});
