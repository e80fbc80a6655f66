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

test.each([
  ['the keyboard that had them', one, one, true],
  ['another one in its place', one, other, false],
  ['one that nobody can tell from another', '', '', false],
])('hidden pages are shown again for %s: %s, then %s', async (_whom, serial, next, isBack) => {
  const keyboard = plugIn({ productId: 12924, serial });
  await open(keyboard);
  const { turn } = useDevicePages.getState();
  keyboard.unplug();
  await vi.waitFor(() => {
    forgetLostSession();
    expect(useDevicePages.getState().areShown).toBe(false);
  });
  keyboard.memory.area(SERIAL)!.set(Buffer.from(next.padEnd(12, '0'), 'hex'));
  keyboard.plug();
  const shown: number[] = [];
  const stop = useDevicePages.subscribe((pages) => pages.areShown && shown.push(pages.turn));
  await open(keyboard);
  stop();
  expect(shown).toEqual([isBack ? turn : turn + 1]);
});

test('in another port a keyboard finds its pages unasked, and no other one of its model does', async () => {
  const [own, beside] = [one, other].map((serial) => plugIn({ productId: 12924, serial }));
  const known = async () => {
    const devices = await readAuthorizedDevices();
    lookForOwner(devices);
    return devices.filter(hasPages).map(({ path }) => path);
  };
  await known();
  await open(own);
  const { turn } = useDevicePages.getState();
  for (let time = 0; time < 3; time++) {
    own.unplug();
    expect(await known()).toEqual([]);
    own.plug({ newPath: true });
    expect(await known()).toEqual([own.path('command')]);
    await open(own);
    expect(useDevicePages.getState()).toEqual({ turn, areShown: true });
  }
  own.unplug();
  beside.unplug();
  await known();
  beside.plug({ newPath: true });
  await known();
  await open(beside);
  expect(useDevicePages.getState().turn).toBe(turn + 1);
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
      await vi.waitUntil(() => useDevicePages.getState().areShown, { interval: 1 });
    }
    await save();
    const held = () => [0x17, 0x3a].map((area) => [...keyboard.memory.area(area)!]);
    const saved = held();
    await readKeyboard();
    expect(held()).toEqual(saved);
    const [{ data }] = profiles.useProfileStore.getState().profiles;
    expect([data.keymap.currentKeyRect, data.advancedKeyMatrix]).toEqual(saved);
    leave();
  },
);
