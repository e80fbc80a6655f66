/*
 * Exercises custom keys from the stored list to the launch on a key press. Writes and list
 * followings take the page's usual path: the client posts to a stubbed Worker, which runs the
 * keeper on the same thread against an in-memory IndexedDB, and the answers come back through the
 * message listener. The tests share one database and one client, so those that store lists use
 * product numbers of their own. Press handling and the connection to a keyboard are tested apart
 * from that, with fake bridges and, where time matters, a fake clock.
 */
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { db } from '@/store/database';
import type { AppsBridge, HidBridge } from '@shared/bridge';
import {
  attachConsumerKeys,
  createCustomKey,
  type CustomKeyItem,
  customKeysOf,
  CustomKeyPresses,
  deleteCustomKey,
  nextAvailableSlot,
  parseCustomKeySlot,
  slotToTriplet,
  updateCustomKey,
} from '.';
import { keepCustomKeys } from './keeper';

/** Answers on their way to the page, as long as it is too busy for them. */
let late: (() => void)[] | undefined;

/** The same work on the page's own thread. */
vi.stubGlobal(
  'Worker',
  class {
    /**
     * Does nothing until a "message" listener arrives. The client adds its listener before it
     * posts anything, so no answer is lost here.
     */
    private hear = (_event: object) => {};
    addEventListener = (type: string, listener: typeof this.hear) => {
      if (type === 'message') this.hear = listener;
    };
    /**
     * Answers come in a microtask at the earliest, after postMessage has returned, as with a real
     * worker. Messages are handed over as they are, without the copying that a real worker brings.
     */
    postMessage = keepCustomKeys((data) => {
      const answer = () => this.hear({ data });
      if (late) late.push(answer);
      else queueMicrotask(answer);
    });
  },
);

const site = { name: 'Site', type: 'url', target: 'https://example.com' } as const;
const rows = async (productId: number) => (await db.customKeysSettings.get(productId))?.items ?? [];

describe('slots', () => {
  // The second byte is the low one: 5 and 0x20 give usage 0x2005, less the base 0x2000 is slot 5.
  // 0x2100 is the first usage past the range, and usage 0 is a release. Reports that are too short
  // or have another id name no slot.
  it.each([
    [[3, 5, 0x20], 5],
    [[3, 255, 0x20], 255],
    [[3, 0, 0x21], undefined],
    [[3, 0, 0], undefined],
    [[3, 5], undefined],
    [[6, 5, 0x20], undefined],
  ])('report %j names slot %s', (report, slot) => expect(parseCustomKeySlot(report)).toBe(slot));

  // With 7 as the highest ever given out the answer is 8, although 1 to 7 are free. At 255 nothing
  // is left above, so the lowest gap is taken, here 2.
  it('binds a key by a triplet, and gives a slot that no key can have kept, as long as there is one', () => {
    expect(slotToTriplet(5)).toEqual([0x20, 5, 0x20]);
    const taken = Array.from({ length: 256 }, (_, slot) => ({ slot }));
    expect(nextAvailableSlot([{ slot: 0 }], 7)).toBe(8);
    expect(nextAvailableSlot(taken.toSpliced(2, 1), 255)).toBe(2);
    expect(nextAvailableSlot(taken, 255)).toBeUndefined();
  });
});

// The highest slot is stored beside the items and outlives a deletion: after 0, 1 and 2, with 1
// deleted, the next is 3; with 3 deleted as well, the next is 4 and not 3 again. In the updates,
// null removes the picture of slot 0, while slot 2 keeps its own because its patch doesn't mention
// one.
test('keys made at the same moment get slots of their own, and none gets that of a deleted one', async () => {
  const made = await Promise.all([1, 2, 3].map(() => createCustomKey(1, { ...site, coverImage: 'data:,' })));
  expect(made.map((item) => item?.slot)).toEqual([0, 1, 2]);
  expect(made[1]?.key).toMatch(/^custom-1-1-\d+$/);
  await deleteCustomKey(1, 1);
  await createCustomKey(1, site);
  await deleteCustomKey(1, 3);
  await updateCustomKey(1, 0, { name: 'New', coverImage: null });
  await updateCustomKey(1, 2, { target: 'https://example.org' });
  await createCustomKey(1, site);
  expect((await rows(1)).map(({ slot, name, target, coverImage }) => [slot, name, target, coverImage])).toEqual([
    [0, 'New', site.target, undefined],
    [2, 'Site', 'https://example.org', 'data:,'],
    [4, 'Site', site.target, undefined],
  ]);
  // Product 0 is turned away before any transaction starts, so there is no item to return.
  expect(await createCustomKey(0, site)).toBeUndefined();
});

test('a damaged entry hides no other, and keeps nobody from adding the next', async () => {
  const sound = (await createCustomKey(3, site))!;
  // Neither null nor an entry with nothing but a slot passes the check of the stored items. The
  // next write puts back the sound ones alone, which is why two rows are left at the end: the
  // sound one and the new one.
  await db.customKeysSettings.update(3, { items: [null, { slot: 4 }, sound] as CustomKeyItem[] });
  const list = customKeysOf(3);
  const leave = list.follow(() => {});
  await vi.waitFor(() => expect(list.items).toEqual([sound]));
  leave();
  expect(await createCustomKey(3, site)).toBeDefined();
  expect(await rows(3)).toHaveLength(2);
});

test('all who follow a list share one copy, and whoever comes after the last of them gets no old one', async () => {
  const list = customKeysOf(2);
  const seen = { first: vi.fn(), second: vi.fn() };
  const leave = [list.follow(seen.first), list.follow(seen.second)];
  // The items are undefined until the first reading arrives, so an empty array proves that the
  // database was read.
  await vi.waitFor(() => expect(list.items).toEqual([]));
  const coverImage = 'data:image/png;base64,AAAA';
  await createCustomKey(2, { ...site, coverImage });
  await vi.waitFor(() => expect(list.items).toHaveLength(1));
  // The page sees a blob address, while the database keeps the whole text of the picture.
  expect(list.items![0].coverImage).toMatch(/^blob:/);
  expect((await rows(2))[0].coverImage).toBe(coverImage);
  // Equal counts show that both followers are told of the same readings.
  expect(seen.first.mock.calls.length).toBe(seen.second.mock.calls.length);
  leave[0]();
  expect(list.items).toHaveLength(1);
  leave[1]();
  expect(list.items).toBeUndefined();
  // Deleted while nobody follows. A copy kept from before would still show the key to the next
  // follower.
  await deleteCustomKey(2, 0);
  list.follow(seen.first);
  await vi.waitFor(() => expect(list.items).toEqual([]));
});

test('a list that is followed again at once has its pictures, not those of the time before', async () => {
  await createCustomKey(4, { ...site, coverImage: 'data:image/png;base64,AAAA' });
  const revoked = vi.spyOn(URL, 'revokeObjectURL');
  const list = customKeysOf(4);
  // Both names hold the same array. Setting `late` to undefined later lets new answers pass, while
  // the two that were held back stay reachable here.
  const answers = late = [];
  const leave = list.follow(() => {});
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  leave();
  list.follow(() => {});
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  late = undefined;
  // The answer to the first following is delivered after that one was left, so its number has no
  // taker and it is dropped. Its address was revoked on leaving; the list must hold the address
  // made for the second following.
  for (const answer of answers as (() => void)[]) answer();
  expect(revoked).toHaveBeenCalledOnce();
  expect(revoked).not.toHaveBeenCalledWith(list.items![0].coverImage);
});

describe('presses', () => {
  const items = [
    { slot: 5, type: 'url', target: ' https://example.com ' },
    { slot: 6, type: 'app', target: '/bin/true' },
    { slot: 7, type: 'url', target: '  ' },
  ] as CustomKeyItem[];
  const launched: string[] = [];
  // The entry is pushed before the function first waits, so the result can be compared right after
  // the last report.
  const launch = (way: string) => async (target: string) => {
    launched.push(`${way} ${target}`);
    return { success: true };
  };
  const apps = { launchUrl: launch('url'), launchPath: launch('app') } as unknown as AppsBridge;
  const down = (slot: number) => [3, slot, 0x20];
  const up = [3, 0, 0];

  beforeEach(() => {
    // The pause between launches is measured with performance.now, so the fake clock has to move
    // that too.
    vi.useFakeTimers();
    launched.length = 0;
  });
  afterEach(() => vi.useRealTimers());

  // Two separate rules are at work. A slot reported again without a release is still held, so 400
  // ms change nothing. After a release the 250 ms pause decides, counted per slot: 100 ms are too
  // short, 300 ms are enough, and slot 6 may follow slot 5 at once. A volume key names no slot and
  // therefore ends the hold like a release.
  it.each<[string, (number[] | number)[], string[]]>([
    ['held for long', [down(5), 400, down(5), up], ['url https://example.com']],
    ['twice within 250 ms', [down(5), up, 100, down(5), up], ['url https://example.com']],
    ['twice, 300 ms apart', [down(5), up, 300, down(5), up], ['url https://example.com', 'url https://example.com']],
    ['two keys at once', [down(5), down(6), up], ['url https://example.com', 'app /bin/true']],
    ['a volume key between', [down(6), [3, 0xe9, 0], 300, down(6)], ['app /bin/true', 'app /bin/true']],
    ['a key without an item, one without a target', [down(8), up, down(7), up], []],
    ['another kind of report', [[1, 5, 0x20]], []],
  ])('%s', (_name, steps, expected) => {
    const presses = new CustomKeyPresses(apps, (slot) => items.find((item) => item.slot === slot));
    for (const step of steps) {
      if (typeof step === 'number') vi.advanceTimersByTime(step);
      else presses.hear(step);
      // Nobody's clock decides.
      vi.setSystemTime(0);
    }
    expect(launched).toEqual(expected);
  });
});

test('of two equal keyboards the connected one is heard, and nothing stays open when it is left at once', async () => {
  const open: string[] = [];
  let finish = () => {};
  const hid = {
    listDevices: async () => ['first', 'second'].flatMap((path) => [
      { path: `${path} media`, usagePage: 0x0c, usage: 1 },
      { path, usagePage: 0xff87, usage: 0x20 },
    ]),
    openDevice: async (path: string) => {
      open.push(path);
      // Stays open-ended until the test calls `finish`, so that leaving can fall in the middle of
      // opening.
      await new Promise<void>((resolve) => {
        finish = resolve;
      });
    },
    closeDevice: async (path: string) => void open.splice(open.indexOf(path), 1),
    onData: () => () => {},
  } as unknown as HidBridge;
  const leave = attachConsumerKeys(
    hid,
    { vendorId: 1, productId: 2, path: 'second' },
    new CustomKeyPresses({} as AppsBridge, () => undefined),
  );
  await vi.waitFor(() => expect(open).toEqual(['second media']));
  // At this point there is nothing to detach yet. The pending attach has to notice the end once
  // opening is done, and close the path itself.
  leave();
  finish();
  await vi.waitFor(() => expect(open).toEqual([]));
});

test('the media keys’ interface is looked for again where the list of devices fails, or lacks it for a moment', async () => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  vi.useFakeTimers();
  const media = { path: 'media', usagePage: 0x0c, usage: 1 };
  const keyboard = { path: 'first', usagePage: 0xff87, usage: 0x20 };
  // The first look fails at once, the second after 1 s finds the keyboard without its media
  // interface, and the third, 5 s later, finds both.
  const listDevices = vi.fn()
    .mockRejectedValueOnce(new Error('too slow'))
    .mockResolvedValueOnce([keyboard])
    .mockResolvedValue([keyboard, media]);
  const openDevice = vi.fn(async () => {});
  const hid = { listDevices, openDevice, onData: () => () => {}, closeDevice: async () => {} };
  attachConsumerKeys(
    hid as unknown as HidBridge,
    { vendorId: 1, productId: 2, path: 'first' },
    new CustomKeyPresses({} as AppsBridge, () => undefined),
  );
  // The waits add up to 81 s, so 120 s would also reveal a look that went on after the success.
  // The async form lets promises settle between the timers.
  await vi.advanceTimersByTimeAsync(120_000);
  vi.useRealTimers();
  expect(openDevice.mock.calls).toEqual([['media', { nonExclusive: true }]]);
});
