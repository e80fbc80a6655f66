/*
 * Plays keyboards being plugged in, opened and pulled out against a stubbed service, and checks
 * what the firmware session then offers. `checkForFirmware` is driven for an opened keyboard,
 * `resumeInBootloader` for one that is found in its bootloader. Requests gather in `asked`, and
 * `reply` decides each answer, so a test can change the world between question and answer. The
 * session store, the rack of keyboards and the two wait settings are shared by the tests; the
 * hooks reset the first two only.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { open, page, plugIn, rack } from '../../../../../tests/support/deviceLayer';
import { fetchDeviceHistoryVersions, fetchDeviceUpgradeInfo } from '@/apis/firmware';
import { deviceManager } from '@/apis/hid';
import { isPreviewing, useActiveDeviceStore, usePreviewDeviceStore } from '@/store/activeDevice';
import { useLightStore } from '@/store/device';
import { checkForFirmware, resumeInBootloader, useFirmwareUpgradeSession as session } from '.';
import { laterLooks, nextQuestion } from './offers';

const offered = { url: 'https://files.test/a.bin', version: '1.10', explain: 'Better' };
const asked: unknown[] = [];
/**
 * Looked up anew at each request, so a test may swap it while a check is still running, or even
 * from inside a reply.
 */
let reply: () => Promise<Response>;

beforeEach(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  // Whatever the selector, the element found has this base address; the paths of the service are
  // appended to it, as in `question`.
  vi.stubGlobal('document', { querySelector: () => ({ content: 'https://service.test/api/' }) });
  vi.stubGlobal('fetch', (url: string, { body }: RequestInit) => {
    // Noted before the reply is made, so a question that fails counts as asked too.
    asked.push([url, JSON.parse(String(body))]);
    return reply();
  });
  asked.length = 0;
  reply = async () => Response.json({ status: 0, data: offered });
  session.setState(session.getInitialState());
});

afterEach(() => {
  // A keyboard left plugged in would be found by the next test that looks for a bootloader.
  for (const one of rack.keyboards) one.unplug();
  useActiveDeviceStore.getState().reset();
});

/**
 * All that `asked` holds after exactly one question. The product id travels as a string, and
 * version '0' stands where no version was read from the keyboard.
 */
const question = (pid: string, version: string) => [['https://service.test/api/device/upgrade', {
  pid,
  version,
  type: 1,
}]];
const refuseVersion = { act: 'refuse', command: 0xb0 } as const;

// Columns: the keyboard, whether it refuses to tell its version, the questions expected, and the
// address offered. Without a version 12913 is not asked about at all, while 12700 is asked about
// with '0'. Behind the receiver 12913 is asked about with '0' as well, and 12924 in no case.
test.each<[string, { productId: number; behindReceiver?: true }, boolean, unknown[], string]>([
  ['an 8K keyboard', { productId: 12913 }, false, question('12913', '1.05'), offered.url],
  ['an 8K keyboard that hides its version', { productId: 12913 }, true, [], ''],
  ['a mechanical keyboard', { productId: 12700 }, false, question('12700', '1.05'), offered.url],
  ['a mechanical keyboard that hides its version', { productId: 12700 }, true, question('12700', '0'), offered.url],
  [
    'a keyboard behind the receiver',
    { productId: 12913, behindReceiver: true },
    false,
    question('12913', '0'),
    offered.url,
  ],
  ['another one behind the receiver', { productId: 12924, behindReceiver: true }, false, [], ''],
  ['a keyboard without upgrades', { productId: 12924 }, false, [], ''],
])('what is asked for %s', async (_, options, hidesVersion, questions, firmwareUrl) => {
  const keyboard = plugIn(options);
  const id = await open(keyboard);
  if (hidesVersion) keyboard.faults.add(refuseVersion);
  // Opening the keyboard has already put commands on the wire; from here on only those of the
  // check count.
  const { length } = keyboard.wire.log();
  await checkForFirmware(id);
  expect(asked).toEqual(questions);
  expect(session.getState()).toMatchObject({
    firmwareUrl,
    upgradeRequiresWired: !!firmwareUrl && !!options.behindReceiver,
  });
  // The '0' in the question must not come from a failed attempt: behind the receiver the version
  // command may not be sent at all.
  if (options.behindReceiver) expect(keyboard.wire.log(length).filter(({ hex }) => hex.startsWith('06b0'))).toEqual([]);
});

test('behind its receiver a keyboard is offered only what is newer than it was on its cable', async () => {
  const check = async (options: { behindReceiver?: true; serial?: string }, newest: string) => {
    reply = async () => Response.json({ status: 0, data: { ...offered, version: newest } });
    const keyboard = plugIn({ productId: 12913, serial: '0102030405f1', ...options });
    await checkForFirmware(await open(keyboard));
    keyboard.unplug();
    const { firmwareUrl, firmwareVersion, isAnswered } = session.getState();
    return [firmwareUrl, firmwareVersion, isAnswered];
  };
  const behindReceiver = true;
  // On its cable the keyboard tells 1.05, which is remembered for its serial number. The next
  // check depends on that: the newest is 1.05 as well, so nothing is offered. With 1.10 as the
  // newest there is an offer, and the version is left empty.
  await check({}, '1.05');
  expect(await check({ behindReceiver }, '1.05')).toEqual(['', '1.05', true]);
  // Nobody knows whether it has got that elsewhere since.
  expect(await check({ behindReceiver }, '1.10')).toEqual([offered.url, '', true]);
  // Another serial number has no remembered version, so even 1.05 is offered.
  expect(await check({ behindReceiver, serial: '0102030405f2' }, '1.05')).toEqual([offered.url, '', true]);
  // An empty serial number identifies no keyboard: what was read on the cable must not be applied
  // to the next one without a serial.
  await check({ serial: '' }, '1.05');
  expect(await check({ behindReceiver, serial: '' }, '1.05')).toEqual([offered.url, '', true]);
});

test('an answer that comes late belongs to no other keyboard, and none starts an upgrade by itself', async () => {
  const first = await open(plugIn({ productId: 12913 }));
  let answer = (_response: Response) => {};
  reply = () =>
    new Promise((resolve) => {
      answer = resolve;
    });
  const late = checkForFirmware(first);
  // `answer` does nothing until the request has been made; called earlier, it would leave `late`
  // pending for good.
  await expect.poll(() => asked).toHaveLength(1);
  // This model has no upgrades and asks nothing, so an address in the session could only come from
  // the first keyboard's late answer.
  await checkForFirmware(await open(plugIn({ productId: 12924 })));
  answer(Response.json({ status: 0, data: offered }));
  await late;
  expect(session.getState().firmwareUrl).toBe('');

  // The first keyboard was unplugged with its question still open; the answer was yes.
  session.getState().requestStartUpgrade();
  reply = async () => Response.json({ status: 0, data: offered });
  // The earlier yes must not carry over: the new keyboard gets its offer, but no overlay opens.
  await checkForFirmware(await open(plugIn({ productId: 12700 })));
  expect(session.getState()).toMatchObject({ firmwareUrl: offered.url, showUploadOverlay: false });
});

test('a keyboard in its bootloader is taken up at the start, also when another one is opened before the service answers', async () => {
  plugIn({ productId: 12913, inBootloader: true });
  // The other keyboard is opened while the question is pending, which must not replace the
  // bootloader as the target.
  reply = async () => {
    await open(plugIn({ productId: 12924 }));
    return Response.json({ status: 0, data: offered });
  };
  await resumeInBootloader();
  expect(asked).toEqual(question('12913', '0'));
  expect(session.getState()).toMatchObject({ showUploadOverlay: true, upgradeTargetMeta: { productId: 12913 } });
});

test('a bootloader that the system shows late is taken up, at the start only while no keyboard is in use', async () => {
  // Short waits between the looks. No hook restores them, so they hold for the tests below as
  // well.
  laterLooks.ms = [20, 20, 20, 20];
  const keyboard = plugIn({ productId: 12913, inBootloader: true });
  const plugLate = () => {
    keyboard.unplug();
    keyboard.faults.add({ act: 'slow-driver', ms: 60_000, times: 0 });
    keyboard.plug();
  };
  plugLate();
  const starting = resumeInBootloader();
  // Opened while the bootloader is still hidden: once that shows up, a keyboard is in use, and the
  // look at the start must leave it alone.
  await open(plugIn({ productId: 12924 }));
  keyboard.faults.clear();
  await starting;
  expect(session.getState().showUploadOverlay).toBe(false);
  plugLate();
  // 10 ms is shorter than each of the waits set above, so a later look can find it. The first list
  // fails on top of that, and 12924 is still in use, which does not matter when a bootloader is
  // awaited.
  setTimeout(() => keyboard.faults.clear(), 10);
  vi.spyOn(rack.facility, 'list').mockRejectedValueOnce(new Error('HID enumeration timeout'));
  await resumeInBootloader({ isAwaited: true });
  expect(session.getState().showUploadOverlay).toBe(true);
});

test('a bootloader that is listed like a keyboard starts no upgrade when it is plugged in during a look at the start', async () => {
  let awaited: Promise<void> | undefined;
  // Replaces one call only, so the lists asked for inside it are real ones. The plugging in thus
  // falls into the middle of the first look, and a second one begins before that has its result.
  vi.spyOn(rack.facility, 'list').mockImplementationOnce(() => {
    plugIn({ productId: 12913, inBootloader: true, bootloaderWithTwoUsages: true });
    awaited = resumeInBootloader({ isAwaited: true });
    return rack.facility.list();
  });
  await resumeInBootloader();
  await awaited;
  expect(session.getState().showUploadOverlay).toBe(false);
});

test('an upgrade that has begun before the service answers goes on', async () => {
  plugIn({ productId: 12913, inBootloader: true });
  reply = async () => {
    // By the time the answer arrives an upload is running, so neither the address nor the overlay
    // may be put into the session.
    session.setState({ firmwareUploading: true });
    return Response.json({ status: 0, data: offered });
  };
  await resumeInBootloader();
  expect(session.getState()).toMatchObject({ firmwareUrl: '', showUploadOverlay: false });
});

test('a bootloader is taken up at the start although the first list fails, and another keyboard is opened meanwhile', async () => {
  plugIn({ productId: 12913, inBootloader: true });
  let opening: Promise<string> | undefined;
  vi.spyOn(rack.facility, 'list').mockImplementationOnce(async () => {
    // Not awaited before the error, so that the opening overlaps with the second list, which
    // `detectAnyBootloaderDevice` asks for at once. The test waits for it at the end, lest it run
    // on into the next one.
    opening = open(plugIn({ productId: 12924 }));
    throw new Error('HID enumeration timeout');
  });
  await resumeInBootloader();
  expect(session.getState().showUploadOverlay).toBe(true);
  await opening;
});

test('a keyboard that leaves its bootloader before the service answers is not taken up', async () => {
  const keyboard = plugIn({ productId: 12913, inBootloader: true });
  reply = async () => {
    keyboard.unplug();
    return Response.json({ status: 0, data: offered });
  };
  await resumeInBootloader({ isAwaited: true });
  expect(session.getState().showUploadOverlay).toBe(false);
});

test('beside a keyboard in use one in its bootloader is taken up when it is plugged in', async () => {
  await open(plugIn({ productId: 12924 }));
  plugIn({ productId: 12913, inBootloader: true });
  // The same two keyboards give both results: only `isAwaited` lets the bootloader be taken up
  // beside a keyboard in use.
  await resumeInBootloader();
  expect(session.getState().showUploadOverlay).toBe(false);
  await resumeInBootloader({ isAwaited: true });
  expect(session.getState().showUploadOverlay).toBe(true);
});

test('a service that does not answer is asked about a keyboard in use once more', async () => {
  nextQuestion.ms = 20;
  const answer = reply;
  const fail = () => Promise.reject(new TypeError('Failed to fetch'));
  const id = await open(plugIn({ productId: 12913 }));
  reply = fail;
  await checkForFirmware(id);
  // The question and one repetition, then the check gives up and the session stays unanswered.
  expect(asked).toHaveLength(2);
  expect(session.getState()).toMatchObject({ isAnswered: false, firmwareUrl: '' });
  // Fails once and puts the working reply back, so the repetition succeeds.
  reply = () => {
    reply = answer;
    return fail();
  };
  await checkForFirmware(id);
  expect(session.getState().firmwareUrl).toBe(offered.url);
});

// The boolean is whether the overlay opens. Both get the offer, but a bootloader with two usages
// is opened like a keyboard, and then no upgrade starts by itself.
test.each<[string, boolean, () => Promise<unknown>]>([
  ['that was found', true, async () => {
    plugIn({ productId: 12913, inBootloader: true });
    await resumeInBootloader();
  }],
  ['that was opened', false, async () => {
    plugIn({ productId: 12913, inBootloader: true, bootloaderWithTwoUsages: true });
    const [found] = await page.session.readAuthorizedDevices();
    await checkForFirmware(await deviceManager.connectDevice(found));
  }],
])('for a keyboard in its bootloader %s the service is asked until it answers', async (_, showUploadOverlay, begin) => {
  nextQuestion.ms = 20;
  reply = () => Promise.reject(new TypeError('Failed to fetch'));
  const asking = begin();
  // A third question is more than a keyboard in use gets, which shows that the asking goes on.
  // `asking` can't be awaited before the reply is changed, since it ends only with an answer.
  await expect.poll(() => asked.length).toBeGreaterThan(2);
  reply = async () => Response.json({ status: 0, data: offered });
  await asking;
  expect(session.getState()).toMatchObject({ firmwareUrl: offered.url, showUploadOverlay });
});

test('an upgrade that was said to go on by itself does so, also when another keyboard is opened meanwhile', async () => {
  nextQuestion.ms = 20;
  plugIn({ productId: 12913, inBootloader: true });
  // The first question opens another keyboard and fails, the second is answered: the repetition
  // must still be about 12913.
  reply = async () => {
    await open(plugIn({ productId: 12924 }));
    reply = async () => Response.json({ status: 0, data: offered });
    throw new TypeError('Failed to fetch');
  };
  await resumeInBootloader();
  expect(session.getState()).toMatchObject({ showUploadOverlay: true, upgradeTargetMeta: { productId: 12913 } });
});

test('an upgrade asks before it ends what lights the keyboard', async () => {
  const id = await open(plugIn({ productId: 12913 }));
  useLightStore.getState().setOpenMusicService(true);
  usePreviewDeviceStore.getState().registerPreviewDevice(id);
  const { requestStartUpgrade, cancelPreflight, confirmPreflightAndStart } = session.getState();
  requestStartUpgrade();
  expect(session.getState()).toMatchObject({ showUploadOverlay: false, preflightConflicts: ['music', 'preview'] });
  // Cancelling leaves the music on; only confirming ends both conflicts and opens the overlay. A
  // further request then finds none.
  cancelPreflight();
  expect(useLightStore.getState().openMusicService).toBe(true);
  requestStartUpgrade();
  confirmPreflightAndStart();
  expect(session.getState()).toMatchObject({ showUploadOverlay: true, showPreflightDialog: false });
  requestStartUpgrade();
  expect(session.getState().preflightConflicts).toEqual([]);
  expect([useLightStore.getState().openMusicService, isPreviewing(id)]).toEqual([false, false]);
});

// The last column is either the data read or the message of the error, since the test turns a
// rejection into its message. A refusal with an empty `msg` gets a fallback text, and fields that
// are no strings become empty ones.
test.each<[string, () => Response | Promise<Response>, unknown]>([
  ['nothing', () => Response.json({ status: 0, data: null }), { url: '', version: '', explain: '' }],
  ['a refusal', () => Response.json({ status: 3, msg: '' }), '请求失败'],
  ['a refusal with its reason', () => Response.json({ status: 3, msg: 'closed' }), 'closed'],
  ['a page', () => new Response('<html>'), 'The device service answered with something else'],
  ['numbers for texts', () => Response.json({ status: 0, data: { url: 1, version: 2 } }), {
    url: '',
    version: '',
    explain: '',
  }],
  ['an error', () => new Response('{}', { status: 500 }), 'The device service answered with status 500'],
])('a service that answers %s', async (_, say, result) => {
  // Built when asked for, as the body of a `Response` can be read only once.
  reply = async () => say();
  const answer = fetchDeviceUpgradeInfo({ pid: '12913', version: '0', type: 1 });
  expect(await answer.catch((error: Error) => error.message)).toEqual(result);
});

test('a history without a list is empty, and a release without its version no release', async () => {
  const read = () => fetchDeviceHistoryVersions({ pid: '12913', type: 1, page: 0, limit: 10 });
  // Both fields have the wrong type: the text 'none' becomes an empty list, and the text '25'
  // counts as 0. A release without its version, however, makes the whole call reject.
  reply = async () => Response.json({ status: 0, data: { list: 'none', totalData: '25' } });
  expect(await read()).toEqual({ list: [], totalData: 0 });
  reply = async () => Response.json({ status: 0, data: { list: [{ explain: '' }] } });
  await expect(read()).rejects.toThrow('without its version');
});
