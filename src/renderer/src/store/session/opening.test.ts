/*
 * Checks what a keyboard is asked, and in which order, when it is connected, opened or read again.
 * Virtual keyboards log their wire, and asked turns that log into a row of areas that the tests
 * compare with the full reading. Faults make a keyboard silent, slow or unplugged at a chosen
 * question, and the stores then show whether the reading was completed and whose profiles are
 * open.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { connect, edits, open, plugIn, profiles, rack } from '../../../../../tests/support/deviceLayer';
import { everything } from '../../../../../tests/support/reading';
import {
  noticeable,
  runFullRefreshWithDriverSync,
  useAdvancedKeyStore,
  useFunctionalAreaStore,
  useKeyboardDriverSyncStore,
  useKeyboardStore,
  useKeyTravelStore,
  useLightStore,
} from '@/store/device';
import { readAuthorizedDevices } from './authorizedDevices';
import { openKeyboard, readForPages, readKeyboard } from './opening';

const SETTINGS = 0x14;
const SERIAL = '00000000000c';

/** Asks for one byte, so that no overdue answer is left. */
const PASSING = /^0612(?!00)..0001/;

/** The areas that the keyboard was asked for, in order; a question that is asked again counts twice. */
const asked = (keyboard: VirtualKeyboard) =>
  keyboard.wire.log()
    .filter(({ from, hex }) => from === 'host' && hex.startsWith('06') && !PASSING.test(hex)).map(({ hex }) => hex)
    .filter((hex, at, all) => hex.slice(2, 4) !== all[at - 1]?.slice(2, 4) || hex === all[at - 1])
    .map((hex) => hex.slice(2, 4)).join(' ');
const scope = () => profiles.useProfileStore.getState().scopeKey;
const isIncomplete = () => useKeyboardDriverSyncStore.getState().isIncomplete;

let info: ReturnType<typeof vi.spyOn>;
let errors: ReturnType<typeof vi.spyOn>;

beforeEach(() => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  info = vi.spyOn(console, 'info').mockImplementation(() => {});
  errors = vi.spyOn(console, 'error').mockImplementation(() => {});
});

afterEach(() => {
  // Looked at after every test, so a violation on the wire fails a test whose own expectations
  // hold.
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const one of rack.keyboards) one.unplug();
});

test('without device pages a keyboard is listened to, and read only where it says that it changed', async () => {
  const keyboard = plugIn({ serial: SERIAL });
  const id = await connect(keyboard);
  // The change below is made only after this notice, so that its report finds somebody listening.
  await expect.poll(() => info).toHaveBeenCalledWith(`同步伴侣设备已连接: ${id}`);
  keyboard.change(SETTINGS, [3], { offset: 2, report: true });
  await expect.poll(() => useFunctionalAreaStore.getState().currentFunctionalAreaData[2]).toBe(3);
  // Whole: its second part would come between the questions of the pages.
  await expect.poll(() => useFunctionalAreaStore.getState().defaultFunctionalAreaData).not.toEqual([]);
  expect(asked(keyboard)).toBe('12 14 23');
  const leave = readForPages();
  // The log is not cleared, so the three earlier areas stay in front of the full reading.
  await expect.poll(() => asked(keyboard)).toBe(`12 14 23 ${everything}`);
  await expect.poll(scope).toBe(`sn:${SERIAL}`);
  leave();
  expect(errors).not.toHaveBeenCalled();
});

test('nothing of the last keyboard is taken for the next one', async () => {
  const stores = [useKeyboardStore, useFunctionalAreaStore, useKeyTravelStore, useAdvancedKeyStore, useLightStore];
  const shown = stores.map((store) => () =>
    Object.values(store.getState()).some((value) => Array.isArray(value) && value.length > 0)
  );
  await open(plugIn());
  // Proves that each store was filled by the first keyboard, as finding them empty afterwards
  // would mean nothing otherwise.
  expect(shown.map((isAny) => isAny())).toEqual(stores.map(() => true));
  // Only connected, without device pages, so that no full reading fills the stores again.
  await connect(plugIn());
  expect(shown.map((isAny) => isAny())).toEqual(stores.map(() => false));
});

test.each([[10_000, [true]], [0, [true, false, true]]])(
  'a board that is read again gives way after %i ms: %j',
  async (limit, seen) => {
    const id = await open(plugIn({ serial: SERIAL }));
    vi.spyOn(noticeable, 'ms', 'get').mockReturnValue(limit);
    const shown: boolean[] = [];
    const stop = useKeyboardDriverSyncStore.subscribe(({ isShown }) => {
      // Notes changes only: updates with true, true, false and true give true, false, true.
      if (shown.at(-1) !== isShown) shown.push(isShown);
    });
    await runFullRefreshWithDriverSync(id, () => false);
    stop();
    expect(shown).toEqual(seen);
  },
);

test('a keyboard chosen while another one is read is read whole before its profiles are opened', async () => {
  const [first, second] = [plugIn({ serial: '00000000000a' }), plugIn({ productId: 12737, serial: '00000000000b' })];
  const leave = readForPages();
  // Holds up the first keyboard in the middle of an area, which leaves time to connect the second
  // one while the first is still being read.
  first.faults.add({ act: 'delay', command: 0x17, chunk: 1, ms: 20 });
  await connect(first);
  await expect.poll(() => asked(first), { interval: 1 }).toMatch(/ 17/);
  await connect(second);
  await expect.poll(scope).toBe('sn:00000000000b');
  // Each area stands there once and in order, so no question of the profiles came in between and
  // nothing was read twice.
  expect(asked(second)).toBe(everything);
  expect(useKeyboardStore.getState().currentKeyRect).toEqual([...second.memory.area(0x17)!]);
  leave();
});

test.each([0x12, 0x14, 0x17, 0x30, 0x22])(
  'a question %i that is left unanswered is asked once more',
  async (command) => {
    const keyboard = plugIn({ serial: SERIAL });
    keyboard.faults.add({ act: 'silent', command, chunk: 0 });
    await open(keyboard);
    const id = command.toString(16);
    // Further parts of an area fold into one entry, but a question equal to the one before it is
    // kept, so asking 17 again gives "17 17". Only that area may be repeated.
    expect(asked(keyboard)).toBe(everything.replace(id, `${id} ${id}`));
    expect([isIncomplete(), scope()]).toEqual([false, `sn:${SERIAL}`]);
  },
);

test.each([0x12, 0x14, 0x16])(
  'a keyboard that keeps silent about %i is told to be incomplete until it is read',
  async (command) => {
    const keyboard = plugIn({ serial: SERIAL });
    // With times 0 the silence lasts until the faults are cleared, so asking once more does not
    // help, unlike in the test above.
    keyboard.faults.add({ act: 'silent', command, chunk: 0, times: 0 });
    await expect(open(keyboard)).rejects.toThrow();
    // The first sync counts as done although it failed; only isIncomplete tells that data is
    // missing.
    expect(useKeyboardDriverSyncStore.getState()).toMatchObject({ initialSyncDone: true, isIncomplete: true });
    keyboard.faults.clear();
    await readKeyboard();
    expect(isIncomplete()).toBe(false);
    expect(useKeyboardStore.getState().currentKeyRect).toEqual([...keyboard.memory.area(0x17)!]);
  },
);

test('an equal keyboard is not opened in place of one that has just gone', async () => {
  const [gone, other] = [plugIn({ serial: SERIAL }), plugIn({ serial: SERIAL })];
  // Read before the unplugging, so that the list and the index still point to the keyboard that is
  // gone.
  const devices = await readAuthorizedDevices();
  gone.unplug();
  const index = devices.findIndex(({ path }) => path === gone.path('command'));
  await expect(openKeyboard(index, devices[index])).rejects.toThrow('设备未连接');
  // The other one has the same model and serial number, yet it was asked nothing and no handle to
  // it was opened.
  expect([asked(other), other.wire.handles]).toEqual(['', 0]);
});

test('profiles that could not be opened are asked for with the next change, also when the cable is pulled in it', async () => {
  const keyboard = plugIn({ serial: SERIAL });
  // Both the question and its repetition stay unanswered, so the keyboard opens but its profiles
  // do not, and the scope is null.
  keyboard.faults.add({ act: 'silent', command: 0x22, times: 2 });
  await open(keyboard);
  expect(scope()).toBe(null);
  // Pulls the cable within the edit, whose failure is swallowed below. What counts is that the
  // profiles are open after the keyboard has come back.
  keyboard.faults.add({ act: 'unplug', command: 0x17, chunk: 2 });
  await edits.edit(['currentKeyRect'], async (kb) => {
    await kb.write('currentKeyRect', kb.bytes('currentKeyRect').with(3, 7));
    await kb.read('currentKeyRect');
  }).catch(() => {});
  keyboard.plug();
  await open(keyboard);
  expect(scope()).toBe(`sn:${SERIAL}`);
});
