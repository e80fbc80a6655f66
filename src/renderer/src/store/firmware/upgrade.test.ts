/*
 * Runs whole upgrades against virtual keyboards, with only the network, the page and the waiting
 * times replaced. A test plugs in a keyboard, puts an offer into the session and calls the local
 * upgrade helper, which plays the overlay and its user. Results are read from three places: the
 * reports on the wire, the image in the keyboard's flash, and the session state. The image and the
 * network's answer are shared variables that a test sets before it upgrades, and the session and
 * active device are reset after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PlugInOptions, VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import type { Fault } from '../../../../../stand-ins/keyboard/faults';
import { makeImage } from '../../../../../stand-ins/keyboard/firmware/image';
import { edits, open, plugIn, rack } from '../../../../../tests/support/deviceLayer';
import { answerLimits, readiness } from '@/apis/firmware';
import { deviceManager } from '@/apis/hid';
import type { TextKey } from '@/locales';
import { appToast } from '@/locales/appToast';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { keyboardToUpgrade, listBootloaderCandidates, upgradeFirmware, useFirmwareUpgradeSession as session } from '.';
import { runFullRefreshWithDriverSync } from '@/store/device';
import { resumeNext } from './offers';
import { rebootWait } from './reboot';
import { bootloaderStart } from './runner8k';

const SERVICE = 'https://service.test/api';
const ADDRESS = 'https://files.test/firmware.bin';

let image: Uint8Array<ArrayBuffer>;
/**
 * Called anew for each fetch, so a test may swap it in the middle of an upgrade.
 */
let answer: () => Response;

beforeEach(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  vi.stubGlobal('document', { querySelector: () => ({ content: SERVICE }) });
  vi.stubGlobal('fetch', async () => answer());
  // A good image labelled text/html: the successful upgrades below show that the label alone must
  // not get it refused.
  answer = () =>
    new Response(image, { headers: { 'content-length': String(image.length), 'content-type': 'text/html' } });
  // These limits are changed in place, because the modules under test hold the same objects and
  // read them while they run.
  Object.assign(answerLimits, { short: 60, long: 60 });
  readiness.pause = 5;
  Object.assign(bootloaderStart, { ms: 40, limit: 60_000, glance: 5 });
  // The mechanical runner waits for limit and the 8K runner for short, so a test about an 8K
  // keyboard that stays away has to lower short itself.
  Object.assign(rebootWait, { limit: 200, short: 60_000, glance: 5 });
});

// Each test also checks here that no keyboard on the rack recorded a violation, whatever else it
// was about.
afterEach(() => {
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const one of rack.keyboards) one.unplug();
  session.getState().resetUpgradeUi();
  useActiveDeviceStore.getState().reset();
});

/**
 * Options are spread last, so a timing given by a test replaces the whole timing object and not
 * single values of it.
 */
const plug = (productId: number, options: Partial<PlugInOptions> = {}) =>
  plugIn({ productId, timing: { answer: 0, restart: 10, bootloader: 10 }, ...options });

/**
 * Only firmwareProductId says which model the offer is for; the bytes of the image may belong to
 * another, which one test below makes use of.
 */
const offer = (productId: number) =>
  session.setState({ firmwareUrl: ADDRESS, firmwareProductId: productId, showUploadOverlay: true });

/** What the overlay does, with a user who `picks` the first bootloader. Gives the steps that it showed. */
async function upgrade({ picks = () => {}, onStep = (_step: string) => {} } = {}): Promise<string[]> {
  const steps: string[] = [];
  const keyboard = keyboardToUpgrade();
  if (typeof keyboard === 'string') throw new Error(keyboard);
  let listed: Awaited<ReturnType<typeof listBootloaderCandidates>> = [];
  await upgradeFirmware(keyboard, {
    go: (step) => {
      steps.push(step);
      onStep(step);
    },
    // The callback runs after the list was made and before the bootloader is opened, which is the
    // gap in which a test can pull the cable.
    waitForBootloaderPick: async () => {
      picks();
      return listed[0].open();
    },
    refreshBootloaderList: listBootloaderCandidates,
    // The 8K runner hands over its list before it waits for the pick, so listed is filled by then.
    // The mechanical runner calls neither.
    setBootCandidates: (list) => {
      listed = list;
    },
    setSelectedKey: () => {},
  }, () => true);
  return steps;
}

/**
 * The prefix may reach past the report id: 06b1 selects one command, 06b the whole group.
 */
const sent = (keyboard: VirtualKeyboard, reportId: string) =>
  keyboard.wire.log()
    .filter(({ from, hex }) => from === 'host' && hex.startsWith(reportId)).map(({ hex }) => hex);

test('an 8K keyboard takes a whole image through its bootloader', async () => {
  const keyboard = plug(12913);
  await open(keyboard);
  image = makeImage({ productId: 12913, major: 1, minor: 10 }, 72_857);
  offer(12913);
  expect(await upgrade()).toEqual([
    'fetchingFirmware',
    'toBootLoader',
    'preparing',
    'waitingStabilize',
    'selectBootLoader',
    'pollingReady',
    'confirmingFirmware',
    'startingTransfer',
    'writingData',
    'finalizing',
    'completed',
  ]);
  const reports = sent(keyboard, '06b');
  expect(reports).toContain('06b1000038e90000');
  const data = reports.filter((hex) => hex.startsWith('06b5'));
  // Each report carries 56 bytes: 1301 full ones make 72,856, and the last byte of 72,857 needs
  // one more.
  expect(data).toHaveLength(1302);
  // Offset and length are little-endian: 601c0100 is 72,800, which is 1300 times 56, and 3800 is
  // 56.
  expect(data[1300]).toMatch(/^06b5601c01003800/);
  // Offset 72,856 and length 1: one byte of data, then 55 zero bytes that fill the report.
  expect(data[1301]).toMatch(/^06b5981c01000100..0{110}$/);
  expect(Buffer.from(keyboard.firmware.flash.image).equals(image)).toBe(true);
  expect(session.getState()).toMatchObject({ firmwareUrl: '', showUploadOverlay: false, firmwareUploading: false });
  // The upgrade may end before the restart is over, so the state is polled.
  await expect.poll(() => [keyboard.plugged, keyboard.state]).toEqual([true, 'keyboard']);
});

const isBack = 'toast.firmwareUpgradeComplete';
const isMissing = 'toast.firmwareWrittenWaitReboot';

// With after at 1 the first restart, into the bootloader, still works, and the fault strikes at
// the one that follows the image.
test.each<[string, Fault, TextKey, isBootloaderAgain?: boolean]>([
  ['that the system shows late', { act: 'slow-driver', ms: 100, times: 0 }, isBack],
  ['that does not come back', { act: 'restart', after: 1 }, isMissing],
  ['that comes back as its bootloader', { act: 'restart', after: 1 }, isMissing, true],
])('what is told of an 8K keyboard %s', async (_, fault, told, isBootloaderAgain = false) => {
  // A bootloader with two usages could pass for a returned keyboard if waitForDeviceReboot went by
  // the number of interfaces alone; it must leave bootloaders out of the count.
  const keyboard = plug(12913, { bootloaderWithTwoUsages: isBootloaderAgain });
  await open(keyboard);
  image = makeImage({ productId: 12913, major: 1, minor: 10 }, 1000);
  offer(12913);
  keyboard.faults.add(fault);
  // Lets the wait run out after 200 ms in place of a minute; beforeEach sets it back.
  if (told === isMissing) rebootWait.short = 200;
  const success = vi.spyOn(appToast, 'success').mockImplementation(() => {});
  // Not awaited yet: the keyboard has to be plugged in again while the upgrade is still waiting
  // for its return.
  const upgrading = upgrade();
  if (isBootloaderAgain) {
    // Looks every millisecond for the moment when the keyboard has taken the image and left the
    // bus, since the wait for its return is short.
    await vi.waitFor(() => expect([keyboard.plugged, keyboard.state]).toEqual([false, 'keyboard']), { interval: 1 });
    keyboard.firmware.flash.change({ mode: 'bootloader' });
    keyboard.plug();
  }
  await upgrading;
  // Looks among all arguments, as the message for a missing keyboard comes with toast options and
  // the other one without.
  expect(success.mock.lastCall).toContain(told);
});

test('a mechanical keyboard takes it in reports that it does not answer', async () => {
  const keyboard = plug(12700);
  await open(keyboard);
  image = makeImage({ productId: 12700, major: 1, minor: 10 }, 125);
  offer(12700);
  expect((await upgrade()).at(-1)).toBe('completed');
  const reports = sent(keyboard, '0a');
  // Seven calls make ten reports, because the data command 10 is sent three times.
  expect(reports.map((hex) => hex.slice(2, 4)).join(' ')).toBe('55 20 00 01 02 10 10 10 03 04');
  // Two bytes go to report id and command, which leaves 62 for data: 125 bytes become 62, 62 and
  // 1.
  expect(reports.filter((hex) => hex.startsWith('0a10')).map((hex) => hex.length / 2 - 2)).toEqual([62, 62, 1]);
  const { log } = keyboard.wire;
  const info = log.call(keyboard.wire).find(({ from, hex }) => from === 'keyboard' && hex.startsWith('0a0001'))!.hex
    .slice(4, 20);
  // The confirm report repeats bytes 4 to 7 of the image and eight bytes of the keyboard's version
  // answer, then gives the length, 7d000000 for 125. The last four bytes are left open.
  expect(reports[3]).toMatch(
    new RegExp(`^0a01${Buffer.from(image.subarray(4, 8)).toString('hex')}${info}7d000000.{8}$`),
  );
  expect(Buffer.from(keyboard.firmware.flash.image).equals(image)).toBe(true);
});

test.each(
  [
    [12700, { reportId: 10, command: 0x03, act: 'silent' }, 'timeout'],
    [12913, { command: 0xb2, act: 'unplug' }, 'Device disconnected'],
    [12913, { command: 0xb5, act: 'refuse' }, 'Fail'],
  ] as const,
)('%i: where the write fails at %j, that is told as "%s"', async (productId, fault, reason) => {
  const keyboard = plug(productId);
  await open(keyboard);
  image = makeImage({ productId, major: 1, minor: 10 }, 125);
  offer(productId);
  keyboard.faults.add(fault);
  await expect(upgrade()).rejects.toThrow(reason);
  // The flag stays set after a failure from this point on, since the keyboard may be without its
  // firmware.
  expect(session.getState().firmwareUploading).toBe(true);
});

test('a keyboard that answers too late from its upgrade mode counts as left without its firmware', async () => {
  const keyboard = plug(12700);
  await open(keyboard);
  image = makeImage({ productId: 12700, major: 1, minor: 10 }, 125);
  offer(12700);
  // 80 ms is past the answer limit of 60, so the host gives up although the keyboard does enter
  // its upgrade mode. The flag is right only because the runner sets it before it sends the
  // command.
  keyboard.faults.add({ reportId: 10, command: 0x20, act: 'late', ms: 80 });
  await expect(upgrade()).rejects.toThrow('timeout');
  expect([keyboard.state, session.getState().firmwareUploading]).toEqual(['upgrade', true]);
});

/**
 * Gives a function, not a response: a body can be read only once, and the test below needs one for
 * each of two keyboards.
 */
const called = (type: string, text: string) => () => new Response(text, { headers: { 'content-type': type } });
/**
 * The label says binary data, so these replies can be told from an image only by their content.
 */
const inPlaceOfAnImage = 'application/octet-stream';

test.each<[string, () => Response]>([
  ['is empty', () => new Response('')],
  ['is cut off', () => new Response(image.slice(0, 900), { headers: { 'content-length': '1000' } })],
  ['is a page', called(inPlaceOfAnImage, '<!doctype html><title>Sign in</title>')],
  ['is a refusal', called(inPlaceOfAnImage, '{"code":500,"data":null,"msg":"文件不存在"}')],
  [
    'is a refusal of a file store',
    called(inPlaceOfAnImage, `<?xml version="1.0"?>\n${'<Error/>'.repeat(40)}`),
  ],
  ['is a page in UTF-16', () => new Response(Buffer.from('\uFEFF<!doctype html>', 'utf16le'))],
  ['is a word', called(inPlaceOfAnImage, 'Not Found')],
  ['is not there', () => new Response('gone', { status: 404 })],
  [
    'breaks off',
    () => new Response(new ReadableStream({ start: (stream) => stream.error(new Error('reset')) })),
  ],
])('no keyboard leaves its firmware for an image that %s', async (_, reply) => {
  image = makeImage({ productId: 12913, major: 1, minor: 10 }, 1000);
  answer = reply;
  // Both modes are tried, because the download has to fail before either runner sends its keyboard
  // out of normal operation.
  for (const productId of [12913, 12700]) {
    const keyboard = plug(productId);
    await open(keyboard);
    offer(productId);
    await expect(upgrade()).rejects.toThrow('Firmware could not be downloaded');
    expect([keyboard.state, session.getState().firmwareUploading]).toEqual(['keyboard', false]);
    keyboard.unplug();
  }
});

test('a keyboard that is pulled out while its image comes is not connected, and keeps its firmware', async () => {
  const keyboard = plug(12913);
  const id = await open(keyboard);
  offer(12913);
  const whole = answer();
  vi.stubGlobal('fetch', async () => {
    keyboard.unplug();
    // The answer is held back until the device manager has dropped the keyboard, so the loss is
    // surely known when the download ends.
    await vi.waitFor(() => expect(deviceManager.getDevice(id)).toBeUndefined());
    return whole;
  });
  await expect(upgrade()).rejects.toThrow('toast.deviceNotConnected');
  expect(keyboard.state).toBe('keyboard');
});

test.each(['http://files.test/firmware.bin', 'file:///etc/passwd', 'firmware.bin'])(
  'no keyboard leaves its firmware for an image at "%s"',
  async (firmwareUrl) => {
    // The fetch stub does not look at the address, so it takes no part in turning one down.
    const keyboard = plug(12913);
    await open(keyboard);
    offer(12913);
    session.setState({ firmwareUrl });
    await expect(upgrade()).rejects.toThrow('Firmware could not be downloaded');
    expect([keyboard.state, sent(keyboard, '06b1')]).toEqual(['keyboard', []]);
  },
);

test('an image for one model never reaches another one', async () => {
  const keyboard = plug(12913);
  await open(keyboard);
  image = makeImage({ productId: 12700, major: 1, minor: 10 }, 1000);
  offer(12700);
  await expect(upgrade()).rejects.toThrow('Device disconnected');
  const mechanical = plug(12700);
  await open(mechanical);
  // The bytes are still those made for 12700, which is this keyboard's model; the offer's product
  // id alone gets them refused.
  offer(12913);
  await expect(upgrade()).rejects.toThrow('Device disconnected');
  expect([sent(keyboard, '06b'), sent(mechanical, '0a')]).toEqual([[], []]);
});

test('a bootloader that goes between list and pick is not replaced by the other keyboard of its model', async () => {
  const [keyboard, other] = [plug(12913), plugIn({ productId: 12913, inBootloader: true })];
  await open(keyboard);
  image = makeImage({ productId: 12913, major: 1, minor: 10 }, 1000);
  offer(12913);
  await expect(upgrade({ picks: () => keyboard.unplug() })).rejects.toThrow('Device disconnected');
  // No report and no open handle: the other keyboard was not even opened in its place.
  expect([sent(other, '06b'), other.wire.handles]).toEqual([[], 0]);
});

test('a bootloader that cannot be opened says why', async () => {
  const { usb, faults } = plugIn({ productId: 12913, inBootloader: true });
  faults.add({ act: 'no-access', times: 0 });
  const [found] = await listBootloaderCandidates(usb.vendorId, usb.productId);
  await expect(found.open()).rejects.toThrow('permission denied');
});

test('an upgrade is followed by that of the other keyboard of its model that waits in its bootloader', async () => {
  const [keyboard] = [plug(12913), plugIn({ productId: 12913, inBootloader: true })];
  await open(keyboard);
  image = makeImage({ productId: 12913, major: 1, minor: 10 }, 1000);
  offer(12913);
  await upgrade({
    onStep: (step) => {
      // The image has been downloaded by now, so the next fetch is the question to the service
      // about the keyboard that waits.
      if (step === 'completed') answer = () => Response.json({ status: 0, data: { url: ADDRESS, version: '1.10' } });
    },
  });
  // The runner does not wait for resumeNext, so the new offer appears some time after the upgrade
  // has returned.
  await expect.poll(() => session.getState()).toMatchObject({
    showUploadOverlay: true,
    firmwareUrl: ADDRESS,
    upgradeTargetMeta: { productId: 12913 },
  });
});

test('a keyboard that is slow to restart after its upgrade is not offered another', async () => {
  const { usb } = plugIn({ productId: 12913, inBootloader: true });
  // Opened only to learn its id, then closed. It stays listed as a bootloader under that path,
  // which is how resumeNext knows the upgraded one and stops.
  const { id } = await (await listBootloaderCandidates(usb.vendorId, usb.productId))[0].open();
  await deviceManager.disconnectDevice(id);
  answer = () => Response.json({ status: 0, data: { url: ADDRESS, version: '1.10' } });
  await resumeNext(usb, id);
  expect(session.getState().showUploadOverlay).toBe(false);
});

test('an upgrade begins when the change under way has ended, and nobody else reaches the keyboard until it is over', async () => {
  const keyboard = plug(12700);
  const id = await open(keyboard);
  image = makeImage({ productId: 12700, major: 1, minor: 10 }, 5000);
  offer(12700);
  const remap = () =>
    edits.edit(['currentKeyRect'], (kb) => kb.write('currentKeyRect', kb.bytes('currentKeyRect').with(0, 0x20)));
  // Marks the end of the log so far, so that the reports from opening the keyboard are not counted
  // below.
  const { length } = keyboard.wire.log();
  const change = remap();
  const refresh = runFullRefreshWithDriverSync(id, () => false);
  await Promise.resolve();
  let refused: Promise<PromiseSettledResult<void>[]> | undefined;
  await upgrade({
    onStep: (step) => {
      // Both attempts start in the middle of the write and must be refused, not queued until the
      // upgrade ends.
      if (step === 'writingData')
        refused = Promise.allSettled([remap(), runFullRefreshWithDriverSync(id, () => false)]);
    },
  });
  await Promise.all([change, refresh]);
  expect((await refused!).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  const reports = keyboard.wire.log(length).filter(({ from }) => from === 'host').map(({ hex }) => hex.slice(0, 2));
  // Normal traffic uses report id 06 and the upgrade 0a, so the last 06 before the first 0a means
  // that they never mixed.
  expect(reports.lastIndexOf('06')).toBeLessThan(reports.indexOf('0a'));
  // Without this the order above would hold even if no 06 report had been sent, as lastIndexOf
  // would then give -1.
  expect(reports.filter((reportId) => reportId === '06').length).toBeGreaterThan(10);
});

/**
 * A seeded generator, so that a failing round can be repeated. Math.imul keeps the product to 32
 * bits and the mask drops the sign: a seed of 1 becomes 1103527590, which gives about 0.514.
 */
const random = (seed: number) => () => {
  seed = (Math.imul(seed, 1103515245) + 12345) & 0x7fffffff;
  return seed / 0x7fffffff;
};

test.each([12913, 12700])(
  'wherever the cable of %i is pulled, a new attempt ends with the whole new firmware',
  async (productId) => {
    const next = random(productId);
    // The data command stands three times, so that about a third of the rounds pull the cable
    // during the transfer.
    const steps = productId === 12913
      ? [0xb1, 0xb2, 0xb3, 0xb4, 0xb5, 0xb5, 0xb5, 0xb6, 0xb7]
      : [0x55, 0x20, 0x00, 0x01, 0x02, 0x10, 0x10, 0x10, 0x03, 0x04];
    for (let round = 0; round < 30; round++) {
      const keyboard = plug(productId);
      await open(keyboard);
      const before = Buffer.from(keyboard.firmware.flash.image);
      // Version and length change with the round, so an image left from an earlier round cannot
      // pass for the new one.
      image = makeImage({ productId, major: 2, minor: round }, 1000 + round);
      const command = steps[Math.floor(next() * steps.length)];
      // Lets 0 to 14 data reports through first. An image of 1000 bytes takes 18 of them on the 8K
      // keyboard and 17 on the mechanical one, so the cable is always pulled before the last.
      const after = command === 0xb5 || command === 0x10 ? Math.floor(next() * 15) : 0;
      keyboard.faults.add({ act: 'unplug', command, after, reportId: productId === 12913 ? 6 : 10 });
      offer(productId);
      // The failure is expected here; what counts is the state that it leaves behind.
      await upgrade().catch(() => {});
      session.getState().resetUpgradeUi();
      useActiveDeviceStore.getState().reset();
      // Cleared before the keyboard is plugged in, or the fault could strike the new attempt too.
      keyboard.faults.clear();
      keyboard.plug();
      await new Promise((resolve) => {
        setTimeout(resolve, 5);
      });
      // A keyboard that starts normally must hold the old image or the new one, whole. In another
      // state a partial image is allowed.
      if (keyboard.state === 'keyboard')
        expect([before, Buffer.from(image)].some((whole) => whole.equals(keyboard.firmware.flash.image))).toBe(true);
      // The limits are short: on a busy machine an attempt may give up, and the next one goes on.
      await expect.poll(async () => {
        // Offered again for each attempt, because a finished upgrade clears the offer from the
        // session.
        offer(productId);
        // One that is not running normally cannot be opened as a keyboard, so the session is given
        // its ids, as resumeInBootloader does.
        if (keyboard.state === 'keyboard') await open(keyboard);
        else session.setState({ upgradeTargetMeta: { vendorId: 0x28e9, productId } });
        await upgrade();
        await vi.waitFor(() => expect([keyboard.plugged, keyboard.state]).toEqual([true, 'keyboard']));
        return Buffer.from(image).equals(keyboard.firmware.flash.image);
      }).toBe(true);
      keyboard.unplug();
      session.getState().resetUpgradeUi();
      useActiveDeviceStore.getState().reset();
    }
  },
);
