/*
 * Checks to whom device pages belong after a keyboard was unplugged: the same turn means that the
 * old pages came back, a higher one that new ones were begun. Virtual keyboards are pulled and
 * plugged in again, in the same port or another, with the same serial number, another or none. The
 * last test saves at the very moment the pages return.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { connect, open, plugIn, profiles } from '../../../../../tests/support/deviceLayer';
import { saveAdvancedKey } from '@/store/keymap';
import {
  forgetLostSession,
  hasPages,
  lookForOwner,
  readAuthorizedDevices,
  readForPages,
  readKeyboard,
  useDevicePages,
} from '@/store/session';

const SERIAL = 0x22;
const one = '0102030405ab';
const other = '0102030405ac';

beforeEach(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

const areHidden = () =>
  vi.waitFor(() => {
    // Called anew on each try, until the loss of the keyboard has been noticed and the pages are
    // hidden.
    forgetLostSession();
    expect(useDevicePages.getState().areShown).toBe(false);
  });

test.each([
  ['the keyboard that had them', one, one, true],
  ['another one in its place', one, other, false],
  ['one that nobody can tell from another', '', '', false],
])('hidden pages are shown again for %s: %s, then %s', async (_whom, serial, next, isBack) => {
  const keyboard = plugIn({ productId: 12924, serial });
  await open(keyboard);
  const { turn } = useDevicePages.getState();
  keyboard.unplug();
  await areHidden();
  // Written while the keyboard is away, so that it comes back as the next one. An empty serial
  // number becomes twelve zeros.
  keyboard.memory.area(SERIAL)!.set(Buffer.from(next.padEnd(12, '0'), 'hex'));
  keyboard.plug();
  const shown: number[] = [];
  const stop = useDevicePages.subscribe((pages) => pages.areShown && shown.push(pages.turn));
  await open(keyboard);
  stop();
  // A single entry also shows that the pages did not appear with a wrong turn first.
  expect(shown).toEqual([isBack ? turn : turn + 1]);
});

test('in another port a keyboard finds its pages unasked, and only where no other one of its model may be it', async () => {
  const [own, beside] = [one, other].map((serial) => plugIn({ productId: 12924, serial }));
  const known = async () => {
    const devices = await readAuthorizedDevices();
    lookForOwner(devices);
    return devices.filter(hasPages).map(({ path }) => path);
  };
  const goes = async (...keyboards: (typeof own)[]) => {
    keyboards.forEach((keyboard) => keyboard.unplug());
    await areHidden();
    return known();
  };
  const comes = (keyboard: typeof own, newPath = true) => {
    keyboard.plug({ newPath });
    return known();
  };
  // Lists both keyboards before one is opened, so that the one beside it is known and not taken
  // for a newcomer that may be the owner.
  await known();
  await open(own);
  const { turn } = useDevicePages.getState();
  const opened = async (keyboard: typeof own) => {
    await open(keyboard);
    return useDevicePages.getState().turn - turn;
  };
  for (let time = 0; time < 3; time++) {
    expect(await goes(own)).toEqual([]);
    expect(await comes(own)).toEqual([own.path('command')]);
    expect(await opened(own)).toBe(0);
  }
  // Another one comes first, and the owner then into its old port.
  await goes(own, beside);
  await comes(beside);
  // The owner's return to its last place drops the other candidate, so no serial number is needed
  // to tell them apart.
  expect(await comes(own, false)).toEqual([own.path('command')]);
  // Both come back elsewhere: that is asked, and the serial number tells.
  await goes(own, beside);
  await comes(beside);
  expect(await comes(own)).toEqual([]);
  // The owner is opened first and keeps its turn, a difference of 0; the other one then gets pages
  // of its own, a difference of 1.
  expect([await opened(own), await opened(beside)]).toEqual([0, 1]);
  // Without a serial number its pages are lost.
  const nameless = plugIn({ productId: 12924, serial: '' });
  await open(nameless);
  await known();
  await goes(nameless);
  expect(await comes(nameless)).toEqual([]);
});

test.each([1, 2])(
  'what is saved as soon as the pages are back stays, though a cable was pulled in it %i times',
  async (times) => {
    const keyboard = plugIn({ productId: 12924, serial: `0102030405b${times}` });
    await open(keyboard);
    const leave = readForPages();
    const save = () => saveAdvancedKey({ mode: 'tgl', time: 200, key: 'KeyQ' }, 8);
    for (let time = 1; time <= times; time++) {
      keyboard.faults.add({ act: 'unplug', command: 0x18 });
      await expect(save()).rejects.toThrow();
      forgetLostSession();
      keyboard.plug();
      await connect(keyboard);
      // Asks every millisecond, so that the next save follows the return of the pages as closely
      // as possible.
      await vi.waitUntil(() => useDevicePages.getState().areShown, { interval: 1 });
    }
    await save();
    // Copies the bytes, so that a later write to the memory cannot change what was noted.
    const held = () => [0x17, 0x3a].map((area) => [...keyboard.memory.area(area)!]);
    const saved = held();
    // Reading again must neither write an older state back to the keyboard nor leave one in the
    // profile.
    await readKeyboard();
    expect(held()).toEqual(saved);
    const [{ data }] = profiles.useProfileStore.getState().profiles;
    expect([data.keymap.currentKeyRect, data.advancedKeyMatrix]).toEqual(saved);
    leave();
  },
);
