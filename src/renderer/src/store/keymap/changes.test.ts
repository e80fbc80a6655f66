/*
 * Exercises the keymap store against a virtual keyboard and checks the keyboard's memory, the
 * frames on its wire, the stores and the toasts against each other. A test sets up tables and
 * records, often adds a fault to the wire, calls the store as the screen would, and compares whole
 * memory areas, so that a stray byte shows up as well. The keyboard, the list of toasts and the
 * rack are shared between tests, which is why they are renewed before a test and checked after it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { TextKey } from '@/locales';
import { findTripleStartIndex, WAKEUP_TRIPLE } from '@shared/keyboard';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { open, plugIn, rack } from '../../../../../tests/support/deviceLayer';

/**
 * Hoisted because `vi.mock` is moved above the imports, and its factory may run before an ordinary
 * constant of this module exists.
 */
const toasts = vi.hoisted(() => [] as string[]);
// Success, error and warning end up in one list as translated text, so a test tells them apart by
// their wording and also sees their order.
vi.mock('@/locales/appToast', async () => {
  const { translate } = await import('@/locales');
  const show = (text: TextKey, values = {}) => void toasts.push(translate(text, values));
  return { appToast: { success: show, error: show, warning: show }, readFailures: () => () => {} };
});

/**
 * Awaited here rather than imported above, so that the stores are evaluated after the static
 * imports, the device layer among them.
 */
const keymap = await import('.');
const { useActiveDeviceStore } = await import('@/store/activeDevice');
const { db } = await import('@/store/database');
const { useKeyboardStore } = await import('@/store/device');
const { edit, forgetCopies } = await import('@/store/edits');
const { useProfileStore } = await import('@/store/profiles');
const { forgetLostSession } = await import('@/store/session');

const [WINDOWS, MAC, MAC_FN, RECORDS, SETTINGS] = [0x17, 0x26, 0x29, 0x3a, 0x14];
/**
 * Byte offsets into a table, not slots: a key takes three bytes, so these are slots 10 and 11.
 * They lie side by side, which lets one six-byte splice cover both.
 */
const A = 30;
const B = 33;
/**
 * The second byte counts what follows it, so this record is 2 + 4 = 6 bytes long and the next one
 * 2 + 6 = 8. Bytes 2 and 5 of the pair's record name its slots, 20 and 35, whose triplets start at
 * 60 and 105.
 */
const TGL = [0x82, 4, 1, 4, 0, 0];
const RS = [0x84, 6, 20, 1, 4, 35, 1, 7];

let keyboard: VirtualKeyboard;

/**
 * A copy, so that a snapshot taken before a change doesn't follow the memory afterwards.
 */
const memory = (area: number) => [...keyboard.memory.area(area)!];
const key = (start: number, area = WINDOWS) => memory(area).slice(start, start + 3);
const show = (layer: 'default' | 'fn' | 'mac' | 'macFn') => useKeyboardStore.getState().setCurrentLayer(layer);
/**
 * Commands of the host's frames that write a layer or the records, in the order sent: a frame that
 * begins with "0618" gives "18". Other writes, such as those of the settings, are not counted.
 */
const writes = () =>
  keyboard.wire.log(0)
    .filter(({ from, hex }) => from === 'host' && /^06(18|34|27|2a|3b)/.test(hex))
    .map(({ hex }) => hex.slice(2, 4));

/** Records at the beginning of their area, and keys that point at them. */
async function bind(records: readonly number[], keys: Record<number, readonly number[]>) {
  // Goes through the same queue of edits as the code under test. The keys are given by slot and
  // the pointers by the caller, so the offsets must fit the order of the records.
  await edit(keymap.ADVANCED_KEY_AREAS, async (kb) => {
    const table = kb.bytes('currentKeyRect');
    for (const [slot, triplet] of Object.entries(keys)) table.splice(3 * Number(slot), 3, ...triplet);
    // `toSpliced` replaces only the beginning of the record area and keeps its length; what lay
    // behind the new records stays.
    await kb.writeTogether(
      ['advancedKeyMatrix', kb.bytes('advancedKeyMatrix').toSpliced(0, records.length, ...records)],
      ['currentKeyRect', table],
    );
    await kb.read('currentKeyRect');
  });
}

beforeEach(async () => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  // All have one serial number: with the profiles of the last one, this would be that one after a reset.
  await db.deviceProfiles.clear();
  // Each test gets a keyboard of its own, so faults and changed memory don't reach the next one.
  keyboard = plugIn();
  await open(keyboard);
  show('default');
  // Comes last, so that nothing told during the opening counts. The array is emptied and not
  // replaced, because the mock holds on to this very one.
  toasts.length = 0;
});

afterEach(() => {
  // Looks at every keyboard in the rack, since some tests plug in more than one.
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const each of rack.keyboards) if (each.plugged) each.unplug();
});

test('an advanced key that the keyboard would not tell is not lost with the change of another one', async () => {
  const size = memory(RECORDS).length;
  const atEnd = size - TGL.length;
  // One record lies at the very start and one in the last six bytes, so losing the last part of
  // the area hides just the second. A pointer is type, low byte, high byte, hence the remainder
  // and the shift of `atEnd`.
  await bind([...TGL, ...memory(RECORDS).slice(TGL.length, atEnd), ...TGL], {
    10: [0x82, 0, 0],
    11: [0x82, atEnd % 256, atEnd >> 8],
  });
  const before = [WINDOWS, RECORDS].map(memory);
  // Without its copy the area must be read again, and only then can the refused chunk matter.
  forgetCopies(keyboard.path('command'), ['advancedKeyMatrix']);
  // The chunk that holds the last byte, at 56 bytes a chunk. The fault is used up during the first
  // change, so the same change succeeds when it is repeated.
  keyboard.faults.add({ act: 'refuse', command: RECORDS, chunk: Math.floor((size - 1) / 56), times: 2 });
  const change = () => keymap.deleteAdvancedKey({ slot: 10, record: TGL });
  await expect(change()).rejects.toThrow('does not tell');
  expect([WINDOWS, RECORDS].map(memory)).toEqual(before);
  await change();
  // With slot 10 gone, the record of slot 11 is the only one left and moves to the start, so its
  // pointer changes from `atEnd` to 0.
  expect(key(33)).toEqual([0x82, 0, 0]);
});

describe('giving a key another function', () => {
  test('two quick assignments both stay, on the keyboard, on the screen and in the profile', async () => {
    const before = memory(WINDOWS);
    // The second starts before the first has ended. If both began from the same old table, the
    // later write would undo the earlier one.
    const results = [keymap.applyBoardKeyMapping(A, 'KeyX'), keymap.applyBoardKeyMapping(B, 'Mute')];
    expect(await Promise.all(results)).toEqual([true, true]);
    const after = before.toSpliced(A, 6, 0x10, 0, 0x1b, 0x20, 0xe2, 0);
    expect(memory(WINDOWS)).toEqual(after);
    expect(useKeyboardStore.getState().currentKeyRect).toEqual(after);
    expect(useProfileStore.getState().profiles[0].data.keymap.currentKeyRect).toEqual(after);
    expect(toasts).toEqual(['Key updated', 'Key updated']);
  });

  test('"Copy" is Ctrl and C, and Command and C on the Mac layers and on those that imitate them', async () => {
    const copyOn = async (layer: 'default' | 'fn' | 'mac' | 'macFn') => {
      show(layer);
      await keymap.applyBoardKeyMapping(A, 'OFFICE_COPY');
      return key(A, { default: WINDOWS, fn: 0x33, mac: MAC, macFn: MAC_FN }[layer]);
    };
    // Only the middle byte differs, 1 for Ctrl and 8 for Command. The Windows layers give the
    // first until the Mac switch is on, and the second from then on.
    const [onWindows, onMac] = [[0x70, 1, 6], [0x70, 8, 6]];
    expect([await copyOn('default'), await copyOn('fn')]).toEqual([onWindows, onWindows]);
    await keymap.applyKeyboardLayoutFeatures({ mac: true, wasd: false });
    expect([await copyOn('default'), await copyOn('fn')]).toEqual([onMac, onMac]);
    expect([await copyOn('mac'), await copyOn('macFn')]).toEqual([onMac, onMac]);
  });

  test('it belongs to the layer that was shown at the click', async () => {
    show('mac');
    const assigned = keymap.applyBoardKeyMapping(A, 'KeyX');
    // The shown layer changes while the assignment is still under way, so the layer must have been
    // settled at the call and not when the write begins.
    show('default');
    await assigned;
    expect([key(A, MAC), writes()]).toEqual([[0x10, 0, 0x1b], expect.not.arrayContaining(['18'])]);
  });

  test.each(['refuse', 'silent'] as const)('a write that meets "%s" fails and leaves nothing behind', async (act) => {
    const before = memory(WINDOWS);
    keyboard.faults.add({ act, command: 0x18, chunk: 0, times: 1 });
    expect(await keymap.applyBoardKeyMapping(A, 'KeyX')).toBe(false);
    expect(toasts).toEqual(['Failed to write to device']);
    expect(await keymap.applyBoardKeyMapping(B, 'KeyY')).toBe(true);
    // Key A still has its old bytes after the second write. A failed change that lingered in a
    // copy of the table would have been sent along with key B.
    expect(memory(WINDOWS)).toEqual(before.toSpliced(B, 3, 0x10, 0, 0x1c));
  });

  test('a keyboard that does not know all of the commands can be changed all the same', async () => {
    for (const command of [0x25, 0x35]) keyboard.faults.add({ act: 'silent', command, times: 0 });
    show('fn');
    expect(await keymap.assignTriplet(A, [0x20, 5, 0x20], { text: 'toast.keyUpdated' })).toBe(true);
    expect(key(A, 0x33)).toEqual([0x20, 5, 0x20]);
    // An array turns into decimal text, so 0x20, 5, 0x20 reads "32,5,32".
    await keymap.releaseKeys((triplet) => String(triplet) === '32,5,32');
    expect(memory(0x33)).toEqual(memory(0x32));
  });

  test('a locked key stays locked while the keyboard changes its profile', async () => {
    const { getDefaultFnKeyRect, getFnLockList } = useKeyboardStore.getState();
    await getDefaultFnKeyRect();
    await getFnLockList();
    show('fn');
    // The lock list was loaded above; dropping the copies now means that the refusal must not
    // depend on one still being at hand.
    forgetCopies(keyboard.path('command'));
    // The list holds slots, so the first entry times three is where that key's triplet starts.
    const [slot] = memory(0x35);
    expect(await keymap.assignTriplet(3 * slot, [0x10, 0, 5], { text: 'toast.keyUpdated' })).toBe(false);
    expect(writes()).toEqual([]);
  });

  test("what can't be changed is told before what can't be assigned, and nothing is written", async () => {
    const fnKey = findTripleStartIndex(memory(0x16), WAKEUP_TRIPLE)!;
    for (const layer of keymap.LAYERS) {
      show(layer);
      expect(await keymap.applyBoardKeyMapping(fnKey, 'NoSuchKey')).toBe(false);
    }
    await keymap.applyBoardKeyMapping(A, 'OFFICE_LCTRL');
    // The reserved key is also given a code that doesn't exist, yet all four layers answer with
    // the reservation. The unknown code is reported only for key A, which may be changed.
    expect(toasts).toEqual([...Array(4).fill('This key is reserved by the system'), 'Key code not found']);
    expect(writes()).toEqual([]);
  });
});

describe('restoring', () => {
  test('the Windows layer keeps its advanced keys and their records', async () => {
    const factory = memory(0x16);
    await bind([...TGL, ...TGL], { 10: [0x82, 0, 0], 11: [0x82, 6, 0] });
    await keymap.applyBoardKeyMapping(60, 'KeyX');
    const recordWrites = () => writes().filter((command) => command === '3b').length;
    const sent = recordWrites();
    await keymap.restoreLayers('default');
    // Slots 10 and 11 fill the six bytes from 30 on and keep their pointers 0 and 6, while the key
    // at 60 is back to the factory. The pointers still fit, so the records need no write.
    expect(memory(WINDOWS)).toEqual(factory.toSpliced(A, 6, 0x82, 0, 0, 0x82, 6, 0));
    expect(recordWrites()).toBe(sent);
    expect(toasts.at(-1)).toBe('Windows Default Layer restored to default mapping');
  });

  test('all layers goes on behind one that does not answer, and names it', async () => {
    show('mac');
    await keymap.applyBoardKeyMapping(A, 'KeyX');
    // Meets only the write of the Windows Fn layer. The Mac layer must be restored regardless, and
    // the message has to name the one that failed.
    keyboard.faults.add({ act: 'silent', command: 0x34, times: 0 });
    await keymap.restoreLayers('all');
    expect(memory(MAC)).toEqual(memory(0x25));
    expect(toasts.at(-1)).toBe('Partial restore failed: Windows Fn Layer');
  });

  test('one key of a pair frees both and moves the records behind them', async () => {
    // A pair's record may lie there twice, once for each of its keys, and both keys then point at
    // the later copy: the copies take bytes 0 to 15, the third record starts at 16.
    await bind([...RS, ...RS, ...TGL], { 20: [0x84, 8, 0], 35: [0x84, 8, 0], 10: [0x82, 16, 0] });
    // 105 is slot 35, the second key of the pair. Freeing it takes both copies away, so the
    // remaining record moves from 16 to 0 and its pointer has to follow.
    expect(await keymap.restoreKeySlotToDefault(105)).toBe(true);
    expect(memory(WINDOWS)).toEqual(memory(0x16).toSpliced(A, 3, 0x82, 0, 0));
    expect(memory(RECORDS).slice(0, 12)).toEqual([...TGL, 0, 0, 0, 0, 0, 0]);
    expect(toasts).toEqual(['Restored to default mapping']);
  });

  test('of a key that a switch has moved tells of the switch', async () => {
    await keymap.applyKeyboardLayoutFeatures({ mac: false, wasd: true });
    const start = findTripleStartIndex(memory(0x16), [0x10, 0, 0x1a])!;
    expect(await keymap.restoreKeySlotToDefault(start)).toBe(true);
    expect(toasts).toEqual(['"Mac Mode" or "Swap WASD" in Performance has moved this key']);
  });

  test('a pair whose second write fails stays whole', async () => {
    await bind([...RS, ...RS], { 20: [0x84, 8, 0], 35: [0x84, 8, 0] });
    const before = [memory(WINDOWS), memory(RECORDS)];
    // The records go out before the Windows table, so they have already changed when this write
    // gets no answer. Keys left with their old pointers would then point at the wrong bytes.
    keyboard.faults.add({ act: 'silent', command: 0x18, times: 1 });
    expect(await keymap.restoreKeySlotToDefault(60)).toBe(false);
    // Another job takes its turn before the memory is compared; by then both areas must be as they
    // were.
    await keymap.selectLayer('default');
    expect([memory(WINDOWS), memory(RECORDS)]).toEqual(before);
    expect(toasts).toEqual(['Failed to write to device']);
  });
});

test('advanced keys are saved beside each other, and a pair goes as a whole', async () => {
  const factory = memory(WINDOWS);
  const pair = [{ slot: 30, key: 'KeyA' }, { slot: 32, key: 'KeyD' }] as const;
  await keymap.saveAdvancedKey({ mode: 'socd', priority: 2, pair }, 30);
  // The low four bits of 0x26 are the length, 6, which makes the record 8 bytes long. Taking the
  // whole byte as the length would run far into its neighbours.
  const socd = [0x83, 0x26, 30, 1, 4, 32, 1, 7];
  expect([memory(RECORDS).slice(0, 9), key(90), key(96)]).toEqual([[...socd, 0], [0x83, 0, 0], [0x83, 0, 0]]);
  await keymap.saveAdvancedKey({ mode: 'tgl', time: 300, key: 'KeyA' }, 19);
  // 300 is 0x2c + 1 * 256, low byte first. This mode is laid out ahead of the pair, although it
  // was saved later. The pair was read back under both of its slots and now lies there twice, at 6
  // and 14, and its keys point at the later copy.
  expect(memory(RECORDS).slice(0, 23)).toEqual([0x82, 4, 0x2c, 1, 1, 4, ...socd, ...socd, 0]);
  expect([key(57), key(90), key(96)]).toEqual([[0x82, 0, 0], [0x83, 14, 0], [0x83, 14, 0]]);
  // Names the pair by its second key; the equal record under slot 32 and slot 30 is what makes
  // both go.
  await keymap.deleteAdvancedKey({ slot: 32, record: socd });
  expect(memory(WINDOWS)).toEqual(factory.toSpliced(57, 3, 0x82, 0, 0));
  expect(memory(RECORDS).slice(6).some(Boolean)).toBe(false);
});

test('keys in a full memory can still be changed', async () => {
  const record = [0x81, 6, 100, 0, 1, 4, 1, 5];
  // One record fewer than would fit, which leaves exactly eight bytes: room for the pair once, but
  // not twice.
  const slots = Array.from({ length: memory(RECORDS).length / 8 - 1 }, (_, at) => 40 + at);
  await bind(slots.flatMap(() => record), Object.fromEntries(slots.map((slot, at) => [slot, [0x81, 8 * at, 0]])));
  const pair = [{ slot: 30, key: 'KeyA' }, { slot: 32, key: 'KeyD' }] as const;
  await keymap.saveAdvancedKey({ mode: 'socd', priority: 2, pair }, 30);
  const held = memory(RECORDS);
  await keymap.saveAdvancedKey({ mode: 'mt', time: 200, hold: 'KeyA', tap: 'KeyB' }, 40, { slot: 40, record });
  // Reading the pair back yields its record for each key, eight bytes more than the memory has.
  // The save has to manage with one copy, so nothing moves and only the time at byte 2 goes from
  // 100 to 200.
  expect(memory(RECORDS)).toEqual(held.with(2, 200));
});

test('what was seen on another profile changes nothing that this one holds', async () => {
  const slot = A / 3;
  const seen = { slot, record: TGL };
  const tgl = (time: number) => ({ mode: 'tgl', time, key: 'KeyB' }) as const;
  await keymap.saveAdvancedKey(tgl(1), slot);
  const before = [memory(WINDOWS), memory(RECORDS)];
  // The record that was seen differs from the one held, so the slot doesn't count as the caller's
  // own and is as taken as it would be without any `opened` key.
  await expect(keymap.saveAdvancedKey(tgl(2), slot, seen)).rejects.toThrow('slotBlocked');
  await expect(keymap.saveAdvancedKey(tgl(2), slot)).rejects.toThrow('slotBlocked');
  await expect(keymap.deleteAdvancedKey(seen)).rejects.toThrow();
  expect([memory(WINDOWS), memory(RECORDS)]).toEqual(before);
  // With the record as it is now, the key counts as its own, and the new record takes the place of
  // the old one.
  await keymap.saveAdvancedKey(tgl(2), slot, { slot, record: memory(RECORDS).slice(0, 6) });
  expect(memory(RECORDS).slice(0, 7)).toEqual([0x82, 4, 2, 0, 1, 5, 0]);
});

test("all advanced keys end at once, or none while the factory table can't be read", async () => {
  const factory = memory(WINDOWS);
  await keymap.assignTriplet(B, [0x10, 0, 9], { text: 'toast.keyUpdated' });
  await keymap.saveAdvancedKey({ mode: 'tgl', time: 1, key: 'KeyB' }, A / 3);
  const before = [memory(WINDOWS), memory(RECORDS)];
  // Freed keys get their factory function back, so nothing may be written while that table can't
  // be had.
  keyboard.faults.add({ command: 0x16, chunk: 0, act: 'refuse', times: 4 });
  await expect(keymap.restoreWindowsDefaultLayer()).rejects.toThrow();
  // This time the factory table can be read, and the write of the records is what fails.
  keyboard.faults.add({ command: 0x3b, act: 'refuse' });
  await expect(keymap.restoreWindowsDefaultLayer()).rejects.toThrow();
  // An edit that does nothing, but has to wait its turn: whatever the failed one must put back is
  // back once it has ended.
  await edit([], async () => {});
  expect([memory(WINDOWS), memory(RECORDS)]).toEqual(before);
  await keymap.restoreWindowsDefaultLayer();
  // Only the advanced key returns to the factory; the ordinary assignment on key B stays.
  expect(memory(WINDOWS)).toEqual(factory.toSpliced(B, 3, 0x10, 0, 9));
  expect(memory(RECORDS).some(Boolean)).toBe(false);
});

test('a function that ceases to exist does so on every layer that has it, and no other is written', async () => {
  const combo = [0x70, 5, 0x4c] as const;
  const release = () => keymap.releaseKeys((triplet) => String(triplet) === String(combo));
  for (const layer of ['default', 'mac'] as const) {
    show(layer);
    await keymap.assignTriplet(A, combo, { text: 'toast.keyUpdated' });
  }
  const bound = [memory(WINDOWS), memory(MAC)];
  // The Mac layer's write fails, while the Windows layer has the same function to lose. Neither
  // may end up changed alone.
  keyboard.faults.add({ act: 'refuse', command: 0x27 });
  await expect(release()).rejects.toThrow();
  await edit([], async () => {});
  expect([memory(WINDOWS), memory(MAC)]).toEqual(bound);
  const sent = writes().length;
  await release();
  expect([memory(WINDOWS), memory(MAC)]).toEqual([memory(0x16), memory(0x25)]);
  // A set, because one table can take several frames. Commands of the Fn layers would show up here
  // if those were written without need.
  expect(new Set(writes().slice(sent))).toEqual(new Set(['18', '27']));
});

test('a function that ceases to exist leaves the stored profiles, too', async () => {
  const { createProfile, switchTo } = useProfileStore.getState();
  const [first] = useProfileStore.getState().profiles;
  const custom = [0x20, 5, 0x20] as const;
  const isCustom = (triplet: readonly number[]) => String(triplet) === String(custom);
  for (const layer of ['default', 'fn'] as const) {
    show(layer);
    await keymap.assignTriplet(A, custom, { text: 'toast.keyUpdated' });
    await keymap.assignTriplet(B, [0x10, 0, 9], { text: 'toast.keyUpdated' });
  }
  const second = await createProfile();
  await switchTo(second!.id);
  const sent = writes().length;
  await keymap.releaseKeys(isCustom);
  // The profile in use doesn't have the function, so nothing goes to the keyboard. The stored one
  // is cleaned all the same, which shows when it is switched back to.
  expect(writes()).toHaveLength(sent);
  await switchTo(first.id);
  for (const [held, factory] of [[WINDOWS, 0x16], [0x33, 0x32]]) {
    expect(memory(held)).toEqual(memory(factory).toSpliced(B, 3, 0x10, 0, 9));
  }
});

test('a layer that is chosen before the last choice has arrived stays the shown one', async () => {
  const end = keymap.followSystemMode();
  const shown: string[] = [];
  const stop = useKeyboardStore.subscribe(({ currentLayer }) => void shown.push(currentLayer));
  // Holds up an answer about the settings, so that there is time to choose again before the first
  // choice is complete.
  keyboard.faults.add({ act: 'delay', command: SETTINGS, chunk: 0, ms: 20 });
  const first = keymap.selectLayer('macFn');
  // Byte 26 of the settings is 1 while the Mac layers are in use. Once it has changed, the first
  // choice has reached the keyboard but isn't finished, and that is the moment for the second.
  await expect.poll(() => memory(SETTINGS)[26], { interval: 1 }).toBe(1);
  await Promise.all([first, keymap.selectLayer('default')]);
  expect([new Set(shown), memory(SETTINGS)[26]]).toEqual([new Set(['macFn', 'default']), 0]);
  // Each layer may be shown in its turn, but the late end of the first choice must not bring its
  // layer back.
  expect(shown.lastIndexOf('macFn')).toBeLessThan(shown.indexOf('default'));
  stop();
  end();
});

test('a layer that the keyboard refuses is not shown, and the one that was is still there behind a loose cable', async () => {
  const end = keymap.followSystemMode();
  await keymap.selectLayer('fn');
  keyboard.faults.add({ act: 'refuse', command: 0x15 });
  await keymap.selectLayer('mac');
  // After the refusal the plain Windows layer is shown, neither the refused one nor the Fn layer
  // from before.
  expect([useKeyboardStore.getState().currentLayer, toasts]).toEqual(['default', []]);
  await keymap.selectLayer('fn');
  end();
  keyboard.unplug();
  // The loss of the session is noticed by asking, so the poll asks again until no keyboard counts
  // as connected.
  await expect.poll(() => {
    forgetLostSession();
    return useActiveDeviceStore.getState().connectedDeviceId;
  }).toBeNull();
  keyboard.plug();
  await open(keyboard);
  expect(useKeyboardStore.getState().currentLayer).toBe('fn');
  // The next one has no Mac layers, and the others none with Fn.
  await open(plugIn({ productId: 12737 }));
  expect(useKeyboardStore.getState().currentLayer).toBe('fn');
  // With both Fn tables empty, a shown Fn layer gives way to the base layer of the same system,
  // not always to the Windows one.
  for (const [layer, left] of [['fn', 'default'], ['macFn', 'mac']] as const) {
    show(layer);
    const other = plugIn({ productId: 12924 });
    for (const table of [0x33, MAC_FN]) other.memory.area(table)!.fill(0);
    await open(other);
    expect(useKeyboardStore.getState().currentLayer).toBe(left);
  }
});

test('whoever chooses a layer of a keyboard that sleeps is told to wake it', async () => {
  keyboard = plugIn({ behindReceiver: true });
  await open(keyboard);
  // Added after the opening, which needs a keyboard that is awake.
  keyboard.faults.add({ act: 'asleep', times: 0 });
  await keymap.selectLayer('mac');
  expect(toasts).toEqual([expect.stringContaining('Wake the keyboard')]);
});

test("choosing a layer changes one byte of the settings, and the keyboard's own switch is followed", async () => {
  const before = memory(SETTINGS);
  const end = keymap.followSystemMode();
  await keymap.selectLayer('macFn');
  await keymap.selectLayer('mac');
  await keymap.selectLayer('macFn');
  // Its keys do something else now: that is said once.
  expect(toasts.splice(0)).toEqual(['The keyboard now works with its Mac layers']);
  expect(memory(SETTINGS)).toEqual(before.with(26, 1));
  expect(useKeyboardStore.getState().currentLayer).toBe('macFn');
  // Changes the memory behind the app's back, as the keyboard's own switch does. Reading the
  // settings again is what tells the app; it then goes from the Mac Fn layer to the Windows Fn
  // layer, so Fn is kept.
  keyboard.memory.area(SETTINGS)![26] = 0;
  const { useFunctionalAreaStore } = await import('@/store/device');
  await useFunctionalAreaStore.getState().getCurrentFunctionalAreaData();
  expect(useKeyboardStore.getState().currentLayer).toBe('fn');
  end();
});

test('Mac layers that are empty from the factory, and were filled, are never emptied under the fingers', async () => {
  keyboard = plugIn({ productId: 12737 });
  keyboard.memory.area(MAC_FN)!.set([0x10, 0, 5]);
  await open(keyboard);
  const shown = () => keymap.shownLayers(useKeyboardStore.getState());
  // A filled Mac Fn table alone doesn't bring the Mac layers up; they appear once the Mac table
  // itself has content.
  expect(shown()).toEqual(['default', 'fn']);
  keyboard.memory.area(MAC)!.set(memory(WINDOWS));
  await open(keyboard);
  expect(shown()).toEqual(keymap.LAYERS);
  await keymap.selectLayer('mac');
  await keymap.applyBoardKeyMapping(A, 'KeyX');
  await keymap.restoreKeySlotToDefault(A);
  // The factory table for this layer is empty and would leave a dead key, so the key gets what the
  // Windows factory table holds for it.
  expect([key(A, MAC), toasts.at(-1)]).toEqual([key(A, 0x16), 'Restored to default mapping']);
  await keymap.restoreLayers('mac');
  // Restoring the whole layer follows the same rule, and the keyboard goes on using its Mac
  // layers: byte 26 stays 1.
  expect([key(A, MAC), memory(SETTINGS)[26]]).toEqual([key(A, 0x16), 1]);
});
