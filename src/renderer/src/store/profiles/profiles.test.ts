/*
 * Drives the profile store through virtual keyboards and compares three places: the keyboard's
 * memory, the state of the store, and the row in the database. A fresh keyboard with a serial
 * number of its own is opened before each test, which therefore begins with one new profile in
 * use. Changes come from the device, keymap and macro stores or straight from the queue of edits,
 * and faults make a keyboard refuse, fall silent or go away at a chosen command. Where calls are
 * left unawaited, the order in which they are made decides to which profile a change belongs.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { edits, open, page, plugIn, profiles, rack, SMALL } from '../../../../../tests/support/deviceLayer';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { db } from '@/store/database';
import { appToast } from '@/locales/appToast';
import {
  changeSettings,
  changeTravel,
  commitLightSelection,
  paintLights,
  resetKeyboard,
  useFunctionalAreaStore,
} from '@/store/device';
import {
  applyBoardKeyMapping,
  applyKeyboardLayoutFeatures,
  restoreWindowsDefaultLayer,
  saveAdvancedKey,
} from '@/store/keymap';
import { writeMacro } from '@/store/macros';
import { LightEffect, parseKeyRectToAdvancedDeviceState, type WritableArea } from '@shared/keyboard';
import { deferred } from '@shared/promises';
import { formatToHex } from '@shared/protocol';
import type { DeviceProfileRecord } from './types';

const WINDOWS = 0x17;
const SETTINGS = 0x14;
const ADVANCED = 0x3a;
/**
 * Offsets of single bytes within the settings area, not numbers of areas as the three above.
 */
const [CALIBRATION, DYNAMIC_LIGHTING, STROBE] = [53, 57, 65];

const { setConnectedDeviceId } = useActiveDeviceStore.getState();
const store = () => profiles.useProfileStore.getState();
const names = () => store().profiles.map(({ name }) => name);
/**
 * Spread into a new array, so that an expectation taken before a step does not change along with
 * the keyboard's memory, and compares equal to the plain arrays of a profile.
 */
const held = (keyboard: VirtualKeyboard, area = WINDOWS) => [...keyboard.memory.area(area)!];
/**
 * Turns an outcome into a word: 'done', or the name of the error, by which a refused part
 * (NotTakenError) and a damaged one (UnreadableError) differ from a plain failure (Error). The
 * handler is attached at once, so a rejection that comes while the test awaits something else does
 * not count as unhandled.
 */
const settled = (result: Promise<unknown>) => result.then(() => 'done', (error: Error) => error.name);
/**
 * Reads the row past the store, to show what would be there after a restart.
 */
const stored = (id: string) => db.deviceProfiles.get(id) as Promise<DeviceProfileRecord>;
const remap = (slot: number, code: number) => edits.edit(['currentKeyRect'], async (kb) => {
  // A slot has three bytes: slot 4 replaces bytes 12 to 14, slot 9 bytes 27 to 29. The bytes are
  // read within the turn, not before it, so two remaps that are queued together both last.
  await kb.write('currentKeyRect', kb.bytes('currentKeyRect').toSpliced(slot * 3, 3, 0x10, 0, code));
});

/**
 * Counts on through the tests. Profiles are stored by serial number, so a number used twice would
 * bring in the profiles of an earlier test.
 */
let serial = 1;
let keyboard: VirtualKeyboard;

beforeEach(async () => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  keyboard = plugIn({ serial: `0000000000${(serial++).toString(16).padStart(2, '0')}` });
  await open(keyboard);
});

afterEach(() => {
  // Looks at each keyboard on the rack, also those that a test plugged in itself, so a test whose
  // own expectations hold still fails if a keyboard noted a violation.
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const one of rack.keyboards) one.unplug();
});

test('the first profile is what the keyboard holds, and follows each change', async () => {
  const [first] = store().profiles;
  expect(names()).toEqual(['Profile 1']);
  expect(first.data).toMatchObject({
    keymap: { currentKeyRect: held(keyboard), macCurrentFnKeyRect: held(keyboard, 0x29) },
    functionalArea: held(keyboard, SETTINGS),
    keyTravelArea: held(keyboard, 0x38),
    customLightData: held(keyboard, 0x19),
  });
  await Promise.all([remap(4, 5), remap(5, 6)]);
  const { data } = await stored(first.id);
  // Saving puts a new record in the place of the old one and does not alter it, so `first` still
  // shows the profile as it was. Against it, both remaps are there and no other part has changed.
  expect(data).toEqual({ ...first.data, keymap: { ...first.data.keymap, currentKeyRect: held(keyboard) } });
});

test('profiles are added, copied, ordered, counted to sixteen and removed', async () => {
  const [first] = store().profiles;
  await store().createProfile('  Work ');
  const copy = await store().duplicateProfile(first.id);
  expect(names()).toEqual(['Profile 1', 'Profile 1 (2)', 'Work']);
  // Three profiles are there, so thirteen of these fifteen fit. The count is checked inside the
  // store's own line of steps, one call after the other; the last two find sixteen and add
  // nothing.
  await Promise.all(Array.from({ length: 15 }, () => store().createProfile()));
  expect(names()).toHaveLength(16);
  expect(await store().duplicateProfile(first.id)).toBeUndefined();
  expect(names().slice(2, 5)).toEqual(['Work', 'Profile 4', 'Profile 5']);
  await store().renameProfile(copy!.id, ' ');
  // The first profile was the active one. The copy, which was put right behind it, is now the
  // first of those left and takes its place, and opening the keyboard again reads the same from
  // the database.
  await store().removeProfile(first.id);
  await open(keyboard);
  expect([names()[0], names().length, store().activeProfileId]).toEqual(['Profile 1 (2)', 15, copy!.id]);
});

test('a keyboard that sleeps behind its receiver is to be woken before it gets another profile, but not for a copy', async () => {
  const sleeping = plugIn({ serial: '0000000009ff', behindReceiver: true });
  await open(sleeping);
  sleeping.faults.add({ act: 'asleep', times: 0 });
  const [{ id }] = store().profiles;
  // A new profile needs the factory settings, which have to be read from the keyboard, so its
  // sleep makes the call fail. Copying and removing wait for changes on their way too, but if that
  // turn can't be had, they go on without it.
  await expect(store().createProfile()).rejects.toThrow('toast.dongleKeyboardOffline');
  // Each copy goes right behind its source, so the later one comes first: Profile 1, Other, Copy.
  // Removing the one at index 1 therefore takes Other away.
  for (const name of ['Copy', 'Other']) await store().duplicateProfile(id, name);
  await store().removeProfile(store().profiles[1].id);
  expect([names(), store().activeProfileId]).toEqual([['Profile 1', 'Copy'], id]);
  await store().removeProfile(id);
  sleeping.faults.clear();
  await store().createProfile();
  expect(names()).toEqual(['Copy', 'Profile 2']);
});

test('a change on its way when its profile is copied or deleted belongs to the copy, and to no other one', async () => {
  const [first] = store().profiles;
  const next = (await store().createProfile())!;
  // Not awaited: the copy is asked for while the change is still on its way. Copying takes an
  // empty turn behind it, so that the change has reached the source before that is cloned.
  void remap(4, 5);
  const copy = await store().duplicateProfile(first.id);
  expect(copy!.data.keymap.currentKeyRect).toEqual(held(keyboard));
  const change = remap(5, 6);
  // Without waiting for the change, the removal would make the copy the active profile first, and
  // the remap of slot 5 would then be saved there. So it goes into the profile that is about to
  // vanish, and neither of the others has it.
  await store().removeProfile(first.id);
  await change;
  expect((await stored(copy!.id)).data).toEqual(copy!.data);
  expect((await stored(next.id)).data).toEqual(next.data);
});

test('what is asked of a profile that is gone changes none, and the last one stays', async () => {
  const other = (await store().createProfile())!;
  const second = (await store().duplicateProfile(store().profiles[0].id))!;
  await store().switchTo(second.id);
  // Removing a profile that is not in use leaves the active one as it is, though its index shifts
  // from 1 to 0.
  await store().removeProfile(store().profiles[0].id);
  expect(store().activeProfileId).toBe(second.id);
  await store().removeProfile(other.id);
  const before = store();
  expect(before.activeProfileId).toBe(second.id);
  for (const act of ['duplicateProfile', 'removeProfile', 'switchTo'] as const) await store()[act]('gone');
  await store().renameProfile('gone', 'Name');
  await store().removeProfile(second.id);
  // Compared by content and not by identity, since removing an unknown id still sets a new list
  // with the same profiles. The last profile stays because its removal would leave none.
  expect(store()).toEqual(before);
});

test('the profiles of a keyboard that was left while they were read are not those of the next one', async () => {
  const reading = store().init(12924, '0000000005ab');
  // The keyboard is let go before the reading is awaited. After it has read, init asks whether its
  // keyboard is still in use, and sets nothing if not; otherwise these profiles would appear with
  // no keyboard to belong to.
  setConnectedDeviceId(null);
  await reading;
  expect(store().scopeKey).toBeNull();
});

test('a new profile is the factory state, with the layers that no page has read', async () => {
  // Makes the keys in use differ from the factory ones. Without it, a profile that copied the
  // present keys would pass as well.
  await remap(4, 5);
  keyboard.faults.add({ act: 'silent', command: 0x24, times: 0 });
  const { crypto } = globalThis;
  vi.stubGlobal('crypto', undefined);
  const dark = await store().createProfile();
  vi.stubGlobal('crypto', crypto);
  // Two hardships at once. Without `crypto` the id still has to be made, here as two words with
  // one hyphen between them. And a keyboard that is silent about its lights leaves that part
  // empty, where the creation as a whole still succeeds.
  expect(dark).toMatchObject({ id: expect.stringMatching(/^\w+-\w+$/), data: { customLightData: [] } });
  keyboard.faults.clear();
  const { data } = (await store().createProfile())!;
  expect(data).toMatchObject({
    keymap: {
      currentKeyRect: held(keyboard, 0x16),
      currentFnKeyRect: held(keyboard, 0x32),
      macCurrentKeyRect: held(keyboard, 0x25),
      macCurrentFnKeyRect: held(keyboard, 0x28),
    },
    keyTravelArea: held(keyboard, 0x38),
    customLightData: held(keyboard, 0x24),
  });
});

test('a new profile keeps the light on, but no swapped keys, where a keyboard tells only zeros as its factory settings', async () => {
  await whileUnplugged(() => keyboard.memory.area(0x23)!.fill(0));
  await changeSettings({ brightness: 3 });
  // Taken after the brightness but before the swap of keys. So the settings that the new profile
  // brings have to be those of the lit keyboard, with nothing of the swap in them, while the keys
  // come from the factory layer.
  const lit = held(keyboard, SETTINGS);
  await applyKeyboardLayoutFeatures({ wasd: true });
  const { id } = (await store().createProfile())!;
  await store().switchTo(id);
  expect([held(keyboard, SETTINGS), held(keyboard)]).toEqual([lit, held(keyboard, 0x16)]);
});

test('a new profile has the factory settings, whatever the keyboard is set to', async () => {
  await changeSettings({ brightness: 1 });
  const { id } = (await store().createProfile())!;
  await store().switchTo(id);
  expect(held(keyboard, SETTINGS)).toEqual(held(keyboard, 0x23));
});

test('a damaged profile takes none of the others away', async () => {
  const { id } = (await store().createProfile())!;
  // Takes a whole part out of the stored row. The store is emptied afterwards, so that what it
  // shows next has been read from the database and not kept from before.
  await db.deviceProfiles.update(id, { 'data.keymap': undefined });
  store().reset();
  await open(keyboard);
  expect(names()).toEqual(['Profile 1', 'Profile 2']);
  await remap(4, 5);
  expect(store().profiles[0].data.keymap.currentKeyRect).toEqual(held(keyboard));
});

test('switching writes the profile and keeps both as they were, whatever was clicked meanwhile', async () => {
  const [first] = store().profiles;
  const second = (await store().createProfile())!;
  const factory = held(keyboard);
  // Three calls are queued without waiting. The first remap stands before the switch and belongs
  // to the old profile; the last stands behind it and belongs to the new one. On the keyboard slot
  // 4 is at its factory value again, since the second profile was written over it, and just slot 9
  // differs.
  const before = remap(4, 5);
  const change = store().switchTo(second.id);
  const after = remap(9, 9);
  await Promise.all([before, change, after]);
  expect(held(keyboard)).toEqual(factory.toSpliced(27, 3, 0x10, 0, 9));
  expect((await stored(first.id)).data.keymap.currentKeyRect).toEqual(factory.toSpliced(12, 3, 0x10, 0, 5));
  expect((await stored(second.id)).data.keymap.currentKeyRect).toEqual(held(keyboard));
  expect(store()).toMatchObject({ activeProfileId: second.id, isApplying: false });
});

/** A second profile, in use, that differs from the keyboard in every part named here. */
async function another(change: (data: DeviceProfileRecord['data']) => void) {
  const record = (await store().duplicateProfile(store().profiles[0].id))!;
  change(record.data);
  // Written past the store, so that the row may hold what the store itself would not put there.
  // The keyboard is opened again to have the store read it.
  await db.deviceProfiles.put(record);
  await open(keyboard);
  return record;
}

test('a stored profile may hold texts, and more bytes than the keyboard has', async () => {
  const other = await another((data) => {
    data.functionalArea = data.functionalArea.map((byte, at) => (at === 1 ? '0x0a' : byte)) as number[];
    data.functionalArea[2] = 9;
    data.functionalArea.push(1, 2, 3);
    data.keymap.macCurrentKeyRect = [];
    delete (data as Partial<typeof data>).customLightData;
  });
  const mac = held(keyboard, 0x26);
  await store().switchTo(other.id);
  // The text '0x0a' at offset 1 counts as 10, and the 9 beside it is taken as it is. The three
  // bytes too many are cut off, since a part is shortened to the length that the keyboard holds.
  expect(held(keyboard, SETTINGS).slice(0, 3)).toEqual([held(keyboard, 0x23)[0], 10, 9]);
  // An empty part has nothing to write, so the Mac layer stays as the keyboard has it. The missing
  // lights do not make the switch fail either.
  expect(held(keyboard, 0x26)).toEqual(mac);
  expect(useFunctionalAreaStore.getState().currentFunctionalAreaData).toEqual(held(keyboard, SETTINGS));
});

/**
 * The order matters: `everything` and the expected bytes of the random test are lists in this
 * order, where index 4 is the settings.
 */
const commands: [WritableArea, number][] = [
  ['currentKeyRect', WINDOWS],
  ['macCurrentKeyRect', 0x26],
  ['currentFnKeyRect', 0x33],
  ['macCurrentFnKeyRect', 0x29],
  ['currentFunctionalAreaData', SETTINGS],
  ['keyTravelArea', 0x38],
  ['advancedKeyMatrix', ADVANCED],
  ['customLightData', 0x19],
];

test('two profiles that differ everywhere hold exactly what was set in each, through fifty switches', async () => {
  const random = (below: number) => Math.floor(Math.random() * below);
  const [first] = store().profiles;
  const second = (await store().duplicateProfile(first.id))!;
  // Index 0 is the first profile, index 1 the second. Both start from the same bytes, since the
  // second is a copy, and drift apart with each change.
  const expected = [everything(), everything()];
  const change = async (profile: number, which: number) => {
    const [area] = commands[which];
    const [at, value] = [random(expected[profile][which].length), random(256)];
    // No profile brings back what has to be confirmed, restarts the keyboard, or is that one's own.
    if (area === 'currentFunctionalAreaData' && [CALIBRATION, DYNAMIC_LIGHTING, STROBE, STROBE + 1].includes(at))
      return;
    // Set before the first await, thus in the order in which the changes are called. If one offset
    // is hit twice, the later value counts here as it does on the keyboard.
    expected[profile][which][at] = value;
    await edits.edit([area], async (kb) => {
      await kb.write(area, kb.bytes(area).with(at, value));
    });
  };
  for (let turn = 1; turn <= 50; turn++) {
    // The profile in use when the turn begins. In turn 1 that is the first, 0, and the switch goes
    // to the second, 1; in turn 2 it is the other way round. The first two turns change each area
    // once, so that the profiles differ everywhere before chance decides.
    const last = 1 - (turn % 2);
    const edited = commands.map((_, which) => which).filter(() => turn < 3 || random(3) === 0);
    // The place in this list is the order in the queue: changes before the switch must end up in
    // the profile that is left, the one behind it in the profile that is entered.
    await Promise.all([
      ...edited.map((which) => change(last, which)),
      store().switchTo([first, second][turn % 2].id),
      ...(random(2) ? [change(turn % 2, random(commands.length))] : []),
    ]);
    expect(everything()).toEqual(expected[turn % 2]);
  }
  expect((await stored(second.id)).data.functionalArea).toEqual(expected[1][4]);
});

const isApplying = () => new Promise<void>((resolve) => {
  // Subscribing tells later changes, not the present state. So this has to be called before the
  // switch gets as far as writing, with nothing awaited in between.
  const stop = profiles.useProfileStore.subscribe((now) => {
    if (!now.isApplying) return;
    stop();
    resolve();
  });
});

test('profiles are renamed, copied and deleted while one is being applied; a switch back waits for it', async () => {
  const [first] = store().profiles;
  const second = await another((data) => {
    data.functionalArea[2] = 9;
  });
  const third = (await store().createProfile())!;
  const change = store().switchTo(second.id);
  await isApplying();
  // The switch is not over yet. When it makes its profile the active one, it reads the list of
  // profiles anew within its own step, so the new name is not lost to an older list.
  await Promise.all([
    store().renameProfile(second.id, 'Games'),
    store().duplicateProfile(second.id, ' Copy '),
    store().removeProfile(third.id),
  ]);
  await change;
  expect([names(), store().activeProfileId, held(keyboard, SETTINGS)[2]]).toEqual([
    ['Profile 1', 'Games', 'Copy'],
    second.id,
    9,
  ]);
  // The second switch waits for the first one and begins from what that left, so the one asked for
  // last is in use at the end.
  await Promise.all([store().switchTo(first.id), store().switchTo(second.id)]);
  expect([store().activeProfileId, held(keyboard, SETTINGS)[2]]).toEqual([second.id, 9]);

  void store().switchTo(first.id);
  await isApplying();
  // The removal waits until the switch is done. By then the first profile is the active one, so
  // the next in the list, Games, takes over by name alone: the keyboard keeps the settings of the
  // profile that is gone.
  await store().removeProfile(first.id);
  expect([names(), store().activeProfileId]).toEqual([['Games', 'Copy'], second.id]);
  expect(held(keyboard, SETTINGS)).toEqual(first.data.functionalArea);
});

test('a part that the keyboard refuses is told, and keeps neither the others back nor the old profile', async () => {
  const other = await another((data) => {
    data.keymap.currentKeyRect[0] = 0x80;
    data.advancedKeyMatrix[0] = 7;
    data.functionalArea[2] = 9;
  });
  const [first] = store().profiles;
  const before = held(keyboard);
  keyboard.faults.add({ act: 'refuse', command: 0x3b, chunk: 0 });
  expect(await settled(store().switchTo(other.id))).toBe('NotTakenError');
  // An empty turn goes behind whatever is queued, so the memory is read after the keys have been
  // taken back.
  await edits.edit([], async () => {});
  // The refused advanced keys take the Windows keys back with them, since key codes without their
  // records would not fit together. The settings are no part of that and stay written, hence the
  // 9.
  expect([held(keyboard), held(keyboard, ADVANCED)[0], held(keyboard, SETTINGS)[2]]).toEqual([before, 0, 9]);
  // A refusal is thrown after the switch has been completed, so the new profile is in use in spite
  // of the error, and its stored bytes stay as they were.
  expect(store().activeProfileId).toBe(other.id);
  expect((await stored(first.id)).data).toEqual(first.data);
  expect((await stored(other.id)).data).toEqual(other.data);
});

test.each([NaN, 'zz', 999, -1, 1.5])('a stored part that holds %s is told and never sent', async (value) => {
  const other = await another((data) => {
    data.functionalArea[2] = value as number;
    data.keymap.currentKeyRect[2] = 9;
  });
  const before = held(keyboard, SETTINGS);
  expect(await settled(store().switchTo(other.id))).toBe('UnreadableError');
  // None of these values is a whole number from 0 to 255. The check comes before the write, so the
  // settings on the keyboard are untouched, while the keys, another part of the same profile,
  // arrive.
  expect([held(keyboard, SETTINGS), held(keyboard)[2]]).toEqual([before, 9]);
});

/** Through a receiver, or on another computer. */
async function whileUnplugged(act: () => void) {
  // With the keyboard unplugged, the program hears nothing of what `act` does to its memory, and
  // learns of it at the earliest when it is opened again.
  keyboard.unplug();
  act();
  keyboard.plug();
  await open(keyboard);
}

/** By its own keys, or by new firmware. */
const resetUnheard = () => whileUnplugged(() => keyboard.memory.reset());

const resetByItself = async () => {
  const { onboard } = edits.activeConnection();
  const { generation } = onboard;
  keyboard.memory.reset();
  keyboard.send('sync', Uint8Array.of(7, 2, 0x10));
  // Here the keyboard stays plugged in and tells of its reset. A risen generation shows that the
  // program has taken note; going on sooner would test a reset that it has not heard of yet.
  await expect.poll(() => onboard.generation).toBeGreaterThan(generation);
};

describe('where the keyboard does not hold the profile in use, since', () => {
  test.each<[string, () => Promise<unknown>]>([
    ['it refused a part of it', async () => {
      const other = await another((data) => data.keymap.currentKeyRect.fill(9));
      keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 0 });
      expect(await settled(store().switchTo(other.id))).toBe('NotTakenError');
    }],
    ['it was reset here', resetKeyboard],
    ['it was reset by its own keys', resetByItself],
    ['it was reset unheard', resetUnheard],
    ['another computer has set it', () => whileUnplugged(() => keyboard.change(WINDOWS, [0x10, 0, 9], { offset: 30 }))],
  ])('%s, the profile takes up what is changed, keeps all else, and can be applied again', async (_why, act) => {
    await changeSettings({ winLock: true });
    await remap(4, 5);
    await act();
    const before = store().profiles;
    // Looked up and not taken as 0: after the refused switch the second profile is the one in use,
    // in the other cases it is the first.
    const at = before.findIndex(({ id }) => id === store().activeProfileId);
    expect(await profiles.isHeld(before[at])).toBe(false);
    await remap(6, 7);
    // Slot 6 lies at bytes 18 to 20. The expectation is built from the profile and not from the
    // keyboard, which now holds other keys. Saving the whole area as the keyboard has it would
    // lose the remap of slot 4.
    const keys = before[at].data.keymap.currentKeyRect.toSpliced(18, 3, 0x10, 0, 7);
    const { data } = store().profiles[at];
    expect(data).toEqual({ ...before[at].data, keymap: { ...before[at].data.keymap, currentKeyRect: keys } });
    expect(store().profiles.toSpliced(at, 1)).toEqual(before.toSpliced(at, 1));
    // Switching to the profile that is already in use writes it again, and this brings the two
    // together.
    await store().switchTo(before[at].id);
    expect([held(keyboard), held(keyboard, SETTINGS)]).toEqual([keys, data.functionalArea]);
    expect(await profiles.isHeld(store().profiles[at])).toBe(true);
  });
});

describe('a profile that the keyboard does not hold takes up', () => {
  // Slots 2 to 17. The last case takes slots 8 to 17 of them, ten advanced keys; they fill the
  // small keyboard, so an eleventh finds no room in the profile, though the keyboard, reset by
  // then, still takes it.
  const slots = Array.from({ length: 16 }, (_, at) => 2 + at);
  const toggle = (slot: number) => saveAdvancedKey({ mode: 'tgl', time: 100 + slot, key: 'KeyQ' }, slot);
  const pair = (one: number, other: number) =>
    saveAdvancedKey({ mode: 'rs', pair: [{ slot: one, key: 'KeyA' }, { slot: other, key: 'KeyD' }] }, one);
  /** What its advanced keys are, and its settings of the keys named here. */
  const functions = () => {
    const { keymap, advancedKeyMatrix } = store().profiles[0].data;
    const { maps } = parseKeyRectToAdvancedDeviceState(keymap.currentKeyRect, advancedKeyMatrix);
    // Slot numbers come in rising order within a mode, whichever was set first. So 'tgl 3' stands
    // before 'tgl 5' although slot 5 was saved earlier.
    return Object.entries(maps).flatMap(([mode, records]) => Object.keys(records).map((slot) => `${mode} ${slot}`));
  };

  test.each<[string, () => Promise<unknown>, () => Promise<unknown>, string[]]>([
    ['an advanced key beside its own', () => toggle(5), () => toggle(3), ['tgl 3', 'tgl 5']],
    [
      'an advanced key beside one that an older program stored as texts',
      async () => {
        await toggle(5);
        const [{ id, data: { keymap, advancedKeyMatrix } }] = store().profiles;
        // Writes each second byte as a hex text, so that numbers and texts are mixed in one part
        // and both have to be understood.
        const texts = (bytes: number[]) => bytes.map((byte, at) => (at % 2 ? formatToHex(byte) : byte)) as number[];
        await db.deviceProfiles.update(id, {
          'data.keymap.currentKeyRect': texts(keymap.currentKeyRect),
          'data.advancedKeyMatrix': texts(advancedKeyMatrix),
        });
      },
      () => toggle(3),
      ['tgl 3', 'tgl 5'],
    ],
    [
      'an advanced key beside one whose record is gone since a switch was cut short',
      async () => {
        await toggle(5);
        const { id } = (await store().createProfile())!;
        // The keyboard goes away while the other profile is being written, which leaves it with
        // something between the two. A profile becomes the active one after its parts are written,
        // so the first is still in use and still knows its advanced key.
        keyboard.faults.add({ act: 'unplug', command: 0x18 });
        expect(await settled(store().switchTo(id))).not.toBe('done');
      },
      () => toggle(3),
      ['tgl 3', 'tgl 5'],
    ],
    ['a key in place of an advanced one', () => toggle(5), () => remap(5, 9), []],
    ['a key in place of half a pair, which goes whole', () => pair(5, 7), () => remap(5, 9), []],
    ['a pair in place of what was on its keys', () => Promise.all([toggle(5), toggle(6)]), () => pair(5, 7), [
      'tgl 6',
      'rs 5',
      'rs 7',
    ]],
    ['no advanced key for which it has no room', () => Promise.all(slots.slice(6).map(toggle)), () => toggle(3), [
      ...slots.slice(6).map((slot) => `tgl ${slot}`),
    ]],
  ])('%s', async (_what, first, then, expected) => {
    // Put in the shared variable, since the helpers and the functions behind them work on the
    // keyboard in use.
    await open(keyboard = plugIn({ serial: `0000000003${(serial++).toString(16).padStart(2, '0')}`, info: SMALL }));
    await first();
    // Now the profile has what `first` made and the keyboard has not. `then` is taken by the
    // keyboard as a change to its factory keys, and has to be fitted into the fuller profile.
    await resetUnheard();
    await then();
    expect(functions()).toEqual(expected);
    // Nothing is left of those that are gone.
    expect(store().profiles[0].data.advancedKeyMatrix.some(Boolean)).toBe(expected.length > 0);
    await store().switchTo(store().activeProfileId!);
    expect(held(keyboard)).toEqual(store().profiles[0].data.keymap.currentKeyRect);
  });
});

test('a profile gives back a light, and a key’s travel, as they were seen when a part of them was set', async () => {
  const TRAVEL = 0x38;
  const SYNC = 64;
  await changeSettings({ effect: 5, fourLampSync: false, sideEffect: 2, winLock: true });
  await changeTravel([3, 4], { press: 300, release: 280, isRapidTrigger: false });
  const [settings, travel] = [SETTINGS, TRAVEL].map((area) => held(keyboard, area));
  await resetUnheard();
  await changeSettings({ brightness: 1 });
  await changeTravel([3], { press: 50 });
  // A key's travel has twelve bytes, so key 3 lies at 36 to 47. The light is bytes 1 to 10 of the
  // settings. Both are taken whole from the keyboard, although just the brightness and one press
  // were set after the reset.
  const [light, key] = [held(keyboard, SETTINGS).slice(1, 11), held(keyboard, TRAVEL).slice(36, 48)];
  await store().switchTo(store().activeProfileId!);
  expect(held(keyboard, SETTINGS)).toEqual(settings.toSpliced(1, 10, ...light).with(SYNC, 0));
  // Key 4 was not touched after the reset, so its travel comes back from the profile, while key 3
  // keeps the twelve bytes that were seen when its press was set.
  expect(held(keyboard, TRAVEL)).toEqual(travel.toSpliced(36, 12, ...key));
});

const everything = () => commands.map(([, command]) => held(keyboard, command));

/** There and back. */
async function switchAway() {
  // Both are taken before the first switch, which makes another profile the active one.
  const { activeProfileId, profiles: all } = store();
  await store().switchTo(all.find(({ id }) => id !== activeProfileId)!.id);
  await store().switchTo(activeProfileId!);
}

describe('what a player presses comes back with his profile, also where the keyboard showed it already', () => {
  const toggle = () => {
    const { advancedKeysAddedBySlot: { 5: record } } = parseKeyRectToAdvancedDeviceState(
      held(keyboard),
      held(keyboard, ADVANCED),
    );
    // On the second press slot 5 already has a record, which is handed over with the change; on
    // the first there is none and undefined is passed.
    return saveAdvancedKey({ mode: 'tgl', time: 9, key: 'KeyA' }, 5, record && { slot: 5, record });
  };
  test.each<[string, () => Promise<unknown>]>([
    ['an effect', () => changeSettings({ effect: 5 })],
    ['the layers of a Mac', () => changeSettings({ systemMode: 1 })],
    ['a key', () => applyBoardKeyMapping(12, 'KeyZ')],
    ['an advanced key', toggle],
    ['the travel of a key', () => changeTravel([3], { press: 50 })],
    ['painted lights', async () => {
      await changeSettings({ effect: LightEffect.CUSTOM });
      await paintLights({ 12: true, 15: true }, '#0000ff');
    }],
  ])('%s', async (_what, press) => {
    await store().duplicateProfile(store().profiles[0].id);
    await press();
    const shown = everything();
    await store().switchTo(store().profiles[1].id);
    expect(everything()).not.toEqual(shown);
    // The copy is in use, but the keyboard is made to show what was pressed in the first profile.
    // The next press therefore alters no byte on the keyboard, and comparing bytes would find
    // nothing to save. Switching there and back proves that it got into the copy all the same.
    await whileUnplugged(() => commands.forEach(([, area], at) => keyboard.change(area, shown[at])));
    await press();
    await switchAway();
    expect(everything()).toEqual(shown);
  });
});

test('who deletes the profile in use keeps what he has set; the next change goes into the first of the others', async () => {
  const { data, id } = store().profiles[0];
  const copy = (await store().duplicateProfile(id))!;
  await store().switchTo(copy.id);
  await changeSettings({ effect: 5 });
  await remap(4, 5);
  const shown = everything();
  await store().removeProfile(copy.id);
  expect([names(), store().activeProfileId, everything()]).toEqual([['Profile 1'], id, shown]);
  await remap(5, 6);
  // Slot 5 lies at bytes 15 to 17. The effect and slot 4 were set in the deleted profile; the
  // keyboard still shows them, but the first profile must not pick them up along with this change.
  const currentKeyRect = data.keymap.currentKeyRect.toSpliced(15, 3, 0x10, 0, 6);
  expect((await stored(id)).data).toEqual({ ...data, keymap: { ...data.keymap, currentKeyRect } });
});

test.each<[string, number, () => Promise<unknown>, number[]]>([
  ['gets a colour', 12924, () => paintLights({ 12: true }, '#010203'), [12, 1, 2, 3]],
  ['begins to breathe', 12819, async () => {
    await changeSettings({ breathing: true });
    await commitLightSelection({ 3: true });
  }, [12, 1]],
])('a light that %s changes alone in the picture of the profile in use', async (_what, productId, press, changed) => {
  const paint = (colour: string) => paintLights({ 3: true, 6: true, 12: true, 15: true }, colour);
  await open(keyboard = plugIn({ productId, serial: `0000000008${(serial++).toString(16).padStart(2, '0')}` }));
  await changeSettings({ effect: LightEffect.CUSTOM });
  await paint('#ff0000');
  const [{ id }] = store().profiles;
  const film = (await store().createProfile())!;
  await store().switchTo(film.id);
  await paint('#0000ff');
  // Now the first profile, with its red lights, is in use while the keyboard shows the blue ones.
  // If the next press saved the whole picture of the keyboard, the red would be gone.
  await store().removeProfile(film.id);
  const { data } = await stored(id);
  await press();
  // The first number is the offset in the picture, the others are the bytes expected from there
  // on: [12, 1, 2, 3] means 1, 2 and 3 at offsets 12 to 14, and [12, 1] a single byte.
  const [at, ...bytes] = changed;
  expect((await stored(id)).data.customLightData).toEqual(data.customLightData.toSpliced(at, bytes.length, ...bytes));
});

test('a macro is there whatever profile is in use, also where an older program kept others with that', async () => {
  const macros = () => held(keyboard, 0x1b);
  // The stored macros are those from before the recording. If the switch wrote them, the new macro
  // would be overwritten.
  const other = await another((data) => Object.assign(data, { macroArea: macros() }));
  const before = await db.deviceProfiles.toArray();
  await writeMacro(0, [{ key: 'KeyB', option: 'down', time: 9 }]);
  // The rows are equal down to their time of change, so a macro does not even cause the active
  // profile to be saved again.
  expect(await db.deviceProfiles.toArray()).toEqual(before);
  const recorded = macros();
  await store().switchTo(other.id);
  expect(macros()).toEqual(recorded);
});

test('no profile switches on what has to be confirmed, or what restarts the keyboard', async () => {
  await open(keyboard = plugIn({ productId: 12819, serial: '0000000004ab', timing: { restart: 20 } }));
  await store().createProfile();
  await changeSettings({ strobe: true, strobeAutoRestore: true });
  // The keyboard itself turns both bytes off and reports it, while the profile was told to have
  // them on. After switching away and back they have to be 0 still.
  keyboard.change(SETTINGS, [0, 0], { offset: STROBE, report: true });
  await changeSettings({ effect: 3 });
  await switchAway();
  expect(held(keyboard, SETTINGS).slice(STROBE, STROBE + 2)).toEqual([0, 0]);
  // This change restarts the keyboard, so its outcome is not looked at. The two polls wait until
  // it is plugged in again and its profiles are loaded.
  await settled(changeSettings({ windowsDynamicLighting: true }));
  await expect.poll(() => keyboard.plugged).toBe(true);
  await expect.poll(() => open(keyboard).then(() => store().scopeKey)).toBeTruthy();
  await switchAway();
  expect([keyboard.plugged, held(keyboard, SETTINGS)[DYNAMIC_LIGHTING]]).toEqual([true, 1]);
  // The comparison treats the stored bytes as applying them does, so a byte that a profile does
  // not bring back is no difference here.
  expect(await profiles.isHeld(store().profiles[0])).toBe(true);
});

test('colours that were calibrated stay so in each profile', async () => {
  const other = (await store().createProfile())!;
  await changeSettings({ colourCalibration: true });
  await store().switchTo(other.id);
  // The other profile was made before the calibration and so knows nothing of it, yet switching to
  // it does not undo it.
  expect(held(keyboard, SETTINGS)[CALIBRATION]).toBe(1);
});

test('no two profiles get one name from the program', async () => {
  const [{ id }] = store().profiles;
  for (const _ of [1, 2]) await store().createProfile();
  await store().removeProfile(store().profiles[1].id);
  // Profile 1 and Profile 3 are left. The search begins at the number of profiles plus one, 3,
  // finds that taken and goes on to 4; the 2 that became free is not used again.
  await store().createProfile();
  const copy = (await store().duplicateProfile(id))!;
  // The copy's own ' (2)' is cut off before a new number is sought, so this is 'Profile 1 (3)' and
  // not 'Profile 1 (2) (2)'. A number of more than two digits is not cut off, as with the year
  // below.
  await store().duplicateProfile(copy.id);
  expect(names()).toEqual(['Profile 1', 'Profile 1 (2)', 'Profile 1 (3)', 'Profile 3', 'Profile 4']);
  // A year belongs to the name.
  await store().renameProfile(copy.id, 'League (2025)');
  expect((await store().duplicateProfile(copy.id))!.name).toBe('League (2025) (2)');
});

test('a copy that its keyboard is gone for is told as failed', async () => {
  const { id } = store().profiles[0];
  keyboard.faults.add({ act: 'delay', command: 0x15, ms: 20 });
  const change = settled(changeSettings({ winLock: true }));
  const copy = settled(store().duplicateProfile(id));
  // The copy noted whose profiles it was asked for, and is now waiting behind the delayed change.
  // When its turn comes the store belongs to no keyboard, so it throws instead of copying into
  // other profiles; the change itself is not affected.
  store().reset();
  expect([await change, await copy]).toEqual(['done', 'Error']);
  await open(keyboard);
});

test('a key whose pair is broken up does in the profile what Swap WASD says', async () => {
  const factory = held(keyboard, 0x16);
  // The third byte of a slot is its key code. An index of 3n + 2 divided by three and cut to a
  // whole number gives n, the slot.
  const slotOf = (code: number) => factory.findIndex((byte, at) => at % 3 === 2 && byte === code) / 3 | 0;
  const [w, s] = [slotOf(0x1a), slotOf(0x16)];
  await applyKeyboardLayoutFeatures({ mac: false, wasd: true });
  const swapped = held(keyboard);
  await saveAdvancedKey({ mode: 'rs', pair: [{ slot: w, key: 'KeyA' }, { slot: s, key: 'KeyD' }] }, w);
  await resetUnheard();
  // Overwriting one half of the pair ends the other half too. That key has to return to what it
  // does while WASD is swapped, not to its factory code, so the swapped layer with slot `w`
  // replaced is expected.
  await remap(w, 9);
  expect(store().profiles[0].data.keymap.currentKeyRect).toEqual(swapped.toSpliced(w * 3, 3, 0x10, 0, 9));
});

test('a first profile holds also what the keyboard tells only when it is asked again', async () => {
  keyboard = plugIn({ serial: '0000000001ab' });
  keyboard.faults.add({ act: 'refuse', command: 0x33, chunk: 4, times: 2 });
  await open(keyboard);
  expect(store().profiles[0].data.keymap.currentFnKeyRect).toEqual(held(keyboard, 0x33));
});

describe('while the database is full', () => {
  const full = (table: { put: unknown }) =>
    vi.spyOn(table as typeof db.deviceProfiles, 'put').mockRejectedValue(new Error('full'));
  const told = () => vi.spyOn(appToast, 'error').mockImplementation(() => {});

  test('a change is made, told as not saved, and saved with the next one; no other keyboard gets it', async () => {
    const [first] = store().profiles;
    const [saving, telling] = [full(db.deviceProfiles), told()];
    // The keyboard has taken the change, and that is the result of the edit. The failure to save
    // is told apart from it and does not reject the call.
    expect(await settled(remap(4, 5))).toBe('done');
    expect((await stored(first.id)).data).toEqual(first.data);
    expect(telling).toHaveBeenCalledWith(
      'toast.saveFailed',
      undefined,
      expect.objectContaining({ description: 'Profile 1' }),
    );
    saving.mockRestore();
    const other = plugIn({ serial: '0000000006ab' });
    await open(other);
    expect(store().profiles[0].data.keymap.currentKeyRect).toEqual(held(other));
    // Opening the keyboard is enough to save what was left over; no new change is needed. Such
    // leftovers are kept by the keyboard's product and serial number, which is why the other
    // keyboard above did not get them.
    await open(keyboard);
    const { data } = await stored(first.id);
    expect(data).toEqual({ ...first.data, keymap: { ...first.data.keymap, currentKeyRect: held(keyboard) } });
    telling.mockRestore();
  });

  test('what could not be saved comes with the next change, also with a macro', async () => {
    const mocks = [full(db.deviceProfiles), told()];
    await remap(4, 5);
    for (const mock of mocks) mock.mockRestore();
    // A macro is not kept in a profile, but each change that a keyboard takes is also an occasion
    // to save what is still owed.
    await writeMacro(0, [{ key: 'KeyB', option: 'down', time: 9 }]);
    expect((await stored(store().activeProfileId!)).data.keymap.currentKeyRect).toEqual(held(keyboard));
  });

  test('what the keyboard took is saved later, also where it would not tell the end of that area meanwhile', async () => {
    const [first] = store().profiles;
    const mocks = [full(db.deviceProfiles), told()];
    // Slot 80 lies at bytes 240 to 242. With 56 bytes to a chunk that is chunk 4, bytes 224 to
    // 279, the one that is refused below. So this change has to be saved from what was noted when
    // the keyboard took it.
    await remap(80, 5);
    edits.forgetCopies(keyboard.path('command'), ['currentKeyRect']);
    keyboard.faults.add({ act: 'refuse', command: WINDOWS, chunk: 4, times: 2 });
    await remap(4, 6);
    for (const mock of mocks) mock.mockRestore();
    await remap(5, 7);
    expect((await stored(first.id)).data.keymap.currentKeyRect).toEqual(held(keyboard));
  });

  test('what is kept for a keyboard does not go into the profiles of the next one while its own are slow to come', async () => {
    const [first] = store().profiles;
    const mocks = [full(db.deviceProfiles), told()];
    await remap(4, 5);
    for (const mock of mocks) mock.mockRestore();
    const transaction = db.transaction.bind(db) as (...asked: unknown[]) => unknown;
    const mayGoOn = deferred<void>();
    vi.spyOn(db, 'transaction').mockImplementationOnce(
      (async (...asked: unknown[]) => {
        await mayGoOn.promise;
        return transaction(...asked);
      }) as never,
    );
    // The serial number is the scope key without its first three characters. This reading is held
    // up in the database until `mayGoOn`, so the other keyboard comes into use while it is still
    // under way.
    const reading = store().init(12924, store().scopeKey!.slice(3));
    // Spied on after the first call, so that the poll below waits for the init of the other
    // keyboard and is not satisfied by this one.
    const beginning = vi.spyOn(store(), 'init');
    const other = plugIn({ serial: '0000000007ab' });
    const opening = open(other);
    await expect.poll(() => beginning).toHaveBeenCalled();
    mayGoOn.resolve();
    await Promise.all([reading, opening]);
    expect(store().profiles[0].data.keymap.currentKeyRect).toEqual(held(other));
    await open(keyboard);
    expect((await stored(first.id)).data.keymap.currentKeyRect).toEqual(held(keyboard));
  });

  test('the stored profiles are there, and nothing is told', async () => {
    const mocks = [full(db.deviceProfiles), full(db.deviceProfileMeta), told()];
    // The profile and the choice of the active one are both stored already, so loading has nothing
    // to write and does not run into the full database.
    await open(keyboard);
    expect(names()).toEqual(['Profile 1']);
    expect(mocks[2]).not.toHaveBeenCalled();
    for (const mock of mocks) mock.mockRestore();
  });
});

test('a change that is made while an older one is saved late gets into the profile, too', async () => {
  const [{ id }] = store().profiles;
  const put = db.deviceProfiles.put.bind(db.deviceProfiles);
  // The first save fails and leaves slot 4 owed. The next one, begun by opening the keyboard, is
  // held up halfway, so that a new change falls into the time of the saving.
  const saving = vi.spyOn(db.deviceProfiles, 'put').mockRejectedValueOnce(new Error('full'));
  await remap(4, 5);
  const [isBegun, mayGoOn] = [deferred<void>(), deferred<void>()];
  saving.mockImplementationOnce(
    (async (record: DeviceProfileRecord) => {
      isBegun.resolve();
      await mayGoOn.promise;
      return put(record);
    }) as never,
  );
  const opening = open(keyboard);
  await isBegun.promise;
  const change = remap(5, 6);
  // Byte 17 is the key code of slot 5, so the keyboard has taken the change before the older save
  // ends. That save may strike off just what it has read; if it cleared the whole debt, slot 5
  // would be missing from the profile.
  await expect.poll(() => held(keyboard)[17]).toBe(6);
  mayGoOn.resolve();
  await Promise.all([opening, change]);
  expect((await stored(id)).data.keymap.currentKeyRect).toEqual(held(keyboard));
});

test('what is changed before the serial number was told is saved as soon as it is', async () => {
  const [first] = store().profiles;
  const telling = vi.spyOn(appToast, 'error');
  await remap(6, 5);
  await open(plugIn());
  keyboard.faults.add({ act: 'silent', command: 0x22, times: 2 });
  await open(keyboard);
  // Without a serial number there is no scope, so no profile is in use. The remap below is noted
  // by the keyboard's place instead, silently, and is found under that name once the serial number
  // is known.
  expect(store().scopeKey).toBeNull();
  await remap(6, 7);
  expect(telling).not.toHaveBeenCalled();
  await expect.poll(async () => (await stored(first.id)).data.keymap.currentKeyRect).toEqual(held(keyboard));
});

test.each([
  ['the keyboard falls silent', () => void keyboard.faults.add({ act: 'silent', command: 0x15, chunk: 1 })],
  ['the database fails', () => {
    // Here the parts have reached the keyboard already, and storing which profile is active fails.
    // The writes have to be taken back as well, or the old profile would be in use with the
    // settings of the new one.
    vi.spyOn(db.deviceProfileMeta, 'put').mockRejectedValueOnce(new Error('full'));
  }],
])('when %s, everything is as it was before the switch', async (_what, spoil) => {
  const other = await another((data) => {
    data.keymap.currentKeyRect[0] = 0x80;
    data.functionalArea[60] = 9;
  });
  const [first] = store().profiles;
  const before = [held(keyboard), held(keyboard, SETTINGS)];
  spoil();
  expect(await settled(store().switchTo(other.id))).toBe('Error');
  // A change behind the failed switch has to build on the restored keys. It must neither carry
  // over the 0x80 of the other profile nor be saved anywhere but in the first one.
  await remap(4, 5);
  expect([held(keyboard), held(keyboard, SETTINGS)]).toEqual([before[0].toSpliced(12, 3, 0x10, 0, 5), before[1]]);
  expect(store()).toMatchObject({ activeProfileId: first.id, isApplying: false });
  expect((await stored(first.id)).data.keymap.currentKeyRect).toEqual(held(keyboard));
  await store().switchTo(other.id);
  expect(held(keyboard, SETTINGS)[60]).toBe(9);
});

test('a reset that fails leaves nothing of a switch that failed', async () => {
  const before = held(keyboard);
  const other = await another((data) => data.keymap.currentKeyRect.fill(9));
  for (const command of [0x15, WINDOWS]) keyboard.faults.add({ act: 'silent', command, times: 0 });
  expect(await settled(store().switchTo(other.id))).toBe('Error');
  await edits.edit([], async () => {});
  // The keyboard is still silent, so taking the switch back has not got through either, and the
  // keys of the other profile are in its memory.
  expect(held(keyboard)[0]).toBe(9);
  keyboard.faults.add({ act: 'silent', command: 0x20 });
  expect(await settled(resetKeyboard())).toBe('Error');
  keyboard.faults.clear();
  await remap(4, 5);
  // The next change that gets through also carries out what was to be taken back: of the nines
  // none is left, and slot 4 is the one difference from before the switch.
  expect(held(keyboard)).toEqual(before.toSpliced(12, 3, 0x10, 0, 5));
});

test('what the keyboard will not tell is no part of its profile; a silent one gets none', async () => {
  const other = plugIn({ serial: '00000000aaaa' });
  other.faults.add({ act: 'refuse', command: SETTINGS, chunk: 0, times: 0 });
  other.faults.add({ act: 'refuse', command: WINDOWS, chunk: 4, times: 0 });
  await open(other);
  // Refused from the first chunk, the settings are stored empty. Of the keys the part before the
  // refused chunk is kept, chunks 0 to 3, which are 224 bytes.
  const parts = { functionalArea: [], keymap: { currentKeyRect: held(other).slice(0, 4 * 56) } };
  expect(store().profiles[0].data).toMatchObject(parts);
  await edits.edit(['keyTravelArea'], (kb) => kb.write('keyTravelArea', kb.bytes('keyTravelArea').with(0, 9)));
  expect(store().profiles[0].data).toMatchObject(parts);
  // An empty part and a short one are no refusals: what the profile lacks stays as the keyboard
  // has it.
  expect(await settled(store().switchTo(store().profiles[0].id))).toBe('done');
  const silent = plugIn({ serial: '00000000bbbb' });
  silent.faults.add({ act: 'silent', command: 0x26, times: 0 });
  expect(await settled(open(silent))).toBe('Error');
  expect(await settled(store().init(12924, '00000000bbbb'))).toBe('Error');
  // Silence is different from a refusal: nothing is made of what was read until then, neither in
  // the store nor in the database, so that a later opening can start afresh.
  expect([store().scopeKey, await db.deviceProfileMeta.get('sn:00000000bbbb')]).toEqual([null, undefined]);
});

test.each<[string, () => Promise<unknown>, { isToldLater?: true }?]>([
  ['a plain key', () => remap(20, 9)],
  ['an advanced key', () => saveAdvancedKey({ mode: 'tgl', time: 9, key: 'KeyA' }, 1)],
  ['a setting', () => changeSettings({ winLock: true })],
  ['a plain key, before they were told', () => remap(20, 9), { isToldLater: true }],
  ['an advanced key that becomes plain, before the others were told', () => remap(9, 9), { isToldLater: true }],
  ['all advanced keys end, before they were told', restoreWindowsDefaultLayer, { isToldLater: true }],
])('advanced keys that the keyboard told only after its profile was made stay when this changes: %s', async (
  _what,
  change,
  { isToldLater } = {},
) => {
  const other = plugIn({ serial: `00000000cc${(serial++).toString(16).padStart(2, '0')}` });
  const openAgain = async () => {
    other.unplug();
    other.plug();
    await open(other);
  };
  await open(other);
  for (let slot = 2; slot < 16; slot++) await saveAdvancedKey({ mode: 'tgl', time: slot, key: 'KeyQ' }, slot);
  // With the profiles gone, the next opening makes a first one anew, at a time when the keyboard
  // tells just the first chunk of its advanced keys. The profile then has keys that refer to
  // records which it does not hold.
  await db.deviceProfiles.clear();
  for (let chunk = 1; chunk < 20; chunk++) other.faults.add({ act: 'refuse', command: ADVANCED, chunk, times: 0 });
  await openAgain();
  // By another computer.
  other.memory.area(WINDOWS)!.set([0x10, 0, 7], 60);
  // Decides when the missing records become known: before the change, by opening the keyboard
  // again, or not until the change has been made.
  if (!isToldLater) other.faults.clear();
  await openAgain();
  await change();
  other.faults.clear();
  const does = () => parseKeyRectToAdvancedDeviceState(held(other), held(other, ADVANCED)).maps;
  const before = does();
  await store().switchTo(store().profiles[0].id);
  // Applying the profile must not put its gaps in the place of the records on the keyboard, so the
  // advanced keys do afterwards what they did before.
  expect(does()).toEqual(before);
});

test('keyboards without serial numbers share their profiles; an active one that is gone counts as none', async () => {
  for (const one of [plugIn({ serial: '' }), plugIn({ serial: '' })]) {
    await open(one);
    // The second keyboard finds the profile of the first under the number of their product, so
    // there is still one profile and not a 'Profile 2'.
    expect([store().scopeKey, names()]).toEqual(['pid:12924', ['Profile 1']]);
  }
  for (const meta of [{ activeProfileId: 'gone', order: ['gone'] }, undefined]) {
    // First a stored choice that names a profile which does not exist, then no stored choice at
    // all. In both cases the first profile becomes the active one.
    await (meta ? db.deviceProfileMeta.update('pid:12924', meta) : db.deviceProfileMeta.clear());
    await open(keyboard);
    await open(rack.keyboards.at(-1)!);
    expect(store().activeProfileId).toBe(store().profiles[0].id);
  }
});

test('keyboards with profiles of their own have none here', async () => {
  await open(plugIn({ productId: 12913 }));
  expect(store()).toMatchObject({ scopeKey: null, profiles: [], activeProfileId: null });
  await remap(4, 5);
  // Nothing is saved for such a keyboard, so the notes about its changes have to be dropped at
  // once; otherwise they would pile up with no profile to take them.
  await expect.poll(() => page.notes.book.turns.count()).toBe(0);
});
