import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { connect, edits, open, plugIn, profiles, rack } from '../../../../../tests/support/deviceLayer';
import { deviceManager } from '@/apis/hid';
import { db } from '@/store/database';
import { changeSettings, resetKeyboard, useFunctionalAreaStore } from '@/store/device';
import { readKeyboard } from '@/store/session';
import { profileAreas, type WritableArea } from '@shared/keyboard';
import { PROFILE_MAX_COUNT } from './scope';
import type { DeviceProfileRecord } from './types';

const WINDOWS = 0x17;
const SETTINGS = 0x14;
const ADVANCED = 0x3a;

const store = () => profiles.useProfileStore.getState();
const names = () => store().profiles.map(({ name }) => name);
const held = (keyboard: VirtualKeyboard, area = WINDOWS) => [...keyboard.memory.area(area)!];
const settled = (result: Promise<unknown>) => result.then(() => 'done', (error: Error) => error.name);
const stored = (id: string) => db.deviceProfiles.get(id) as Promise<DeviceProfileRecord>;
const remap = (slot: number, code: number) => edits.edit(['currentKeyRect'], async (kb) => {
  await kb.write('currentKeyRect', kb.bytes('currentKeyRect').toSpliced(slot * 3, 3, 0x10, 0, code));
});

let serial = 1;
let keyboard: VirtualKeyboard;

beforeEach(async () => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  keyboard = plugIn({ serial: `0000000000${(serial++).toString(16).padStart(2, '0')}` });
  await open(keyboard);
});

afterEach(() => {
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
  expect(data).toEqual({ ...first.data, keymap: { ...first.data.keymap, currentKeyRect: held(keyboard) } });
});

test('profiles are added, copied, ordered, counted to sixteen and removed', async () => {
  const [first] = store().profiles;
  await store().createProfile('  Work ');
  const copy = await store().duplicateProfile(first.id);
  expect(names()).toEqual(['Profile 1', 'Profile 1 副本', 'Work']);
  await Promise.all(Array.from({ length: 15 }, () => store().createProfile()));
  expect(names()).toHaveLength(16);
  expect(await store().duplicateProfile(first.id)).toBeUndefined();
  expect(names().slice(2, 5)).toEqual(['Work', 'Profile 4', 'Profile 5']);
  await store().renameProfile(copy!.id, ' ');
  await store().removeProfile(first.id);
  await open(keyboard);
  expect([names()[0], names().length, store().activeProfileId]).toEqual(['Profile 1 副本', 15, copy!.id]);
});

test('a new profile is the factory state, with the layers that no page has read', async () => {
  await remap(4, 5);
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

test('switching writes the profile and keeps both as they were, whatever was clicked meanwhile', async () => {
  const [first] = store().profiles;
  const second = (await store().createProfile())!;
  const factory = held(keyboard);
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
  });
  const mac = held(keyboard, 0x26);
  await store().switchTo(other.id);
  expect(held(keyboard, SETTINGS).slice(0, 3)).toEqual([held(keyboard, 0x23)[0], 10, 9]);
  expect(held(keyboard, 0x26)).toEqual(mac);
  expect(useFunctionalAreaStore.getState().currentFunctionalAreaData).toEqual(held(keyboard, SETTINGS));
});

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
  const everything = () => commands.map(([, command]) => held(keyboard, command));
  const random = (below: number) => Math.floor(Math.random() * below);
  const [first] = store().profiles;
  const second = (await store().duplicateProfile(first.id))!;
  const expected = [everything(), everything()];
  const change = async (profile: number, which: number) => {
    const [area] = commands[which];
    const [at, value] = [random(expected[profile][which].length), random(256)];
    expected[profile][which][at] = value;
    await edits.edit([area], async (kb) => {
      await kb.write(area, kb.bytes(area).with(at, value));
    });
  };
  for (let turn = 1; turn <= 50; turn++) {
    const last = 1 - (turn % 2);
    const edited = commands.map((_, which) => which).filter(() => turn < 3 || random(3) === 0);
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
  await Promise.all([
    store().renameProfile(second.id, 'Games'),
    store().duplicateProfile(second.id, 'Copy'),
    store().removeProfile(third.id),
  ]);
  await change;
  expect([names(), store().activeProfileId, held(keyboard, SETTINGS)[2]]).toEqual([
    ['Profile 1', 'Games', 'Copy'],
    second.id,
    9,
  ]);
  await Promise.all([store().switchTo(first.id), store().switchTo(second.id)]);
  expect([store().activeProfileId, held(keyboard, SETTINGS)[2]]).toEqual([second.id, 9]);

  const before = held(keyboard, SETTINGS);
  const given = settled(store().switchTo(first.id));
  await isApplying();
  await store().removeProfile(first.id);
  expect(await given).toBe('Error');
  await edits.edit([], async () => {});
  expect([names(), store().activeProfileId, held(keyboard, SETTINGS)]).toEqual([['Games', 'Copy'], second.id, before]);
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
  await edits.edit([], async () => {});
  expect([held(keyboard), held(keyboard, ADVANCED)[0], held(keyboard, SETTINGS)[2]]).toEqual([before, 0, 9]);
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
  expect(await settled(store().switchTo(other.id))).toBe('UnreadError');
  expect([held(keyboard, SETTINGS), held(keyboard)[2]]).toEqual([before, 9]);
});

/** The keyboard says so, and the profile hears of it. */
async function reset() {
  await resetKeyboard();
  await expect.poll(() => store().refused).not.toEqual([]);
}

test.each<[string, () => Promise<unknown>]>([
  ['refused a part of the profile in use', async () => {
    const other = await another((data) => data.keymap.currentKeyRect.fill(9));
    keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 0 });
    await settled(store().switchTo(other.id));
  }],
  ['still holds what was set in a deleted profile', async () => {
    const other = await another((data) => data.keymap.currentKeyRect.fill(9));
    await store().createProfile();
    await store().switchTo(other.id);
    await store().removeProfile(other.id);
  }],
  ['was reset', reset],
  ['was reset while nobody heard it', async () => {
    keyboard.unplug();
    keyboard.memory.reset();
    keyboard.plug();
  }],
])('where the keyboard %s, a change begins another profile, and the stored ones can be applied', async (_, act) => {
  await remap(4, 5);
  await act();
  await open(keyboard);
  const before = store().profiles;
  await remap(6, 7);
  const { profiles: [...after], activeProfileId } = store();
  const begun = after.pop()!;
  expect(after).toEqual(before);
  expect(before.map(({ name }) => name)).not.toContain(begun.name);
  expect([begun.id, begun.data.keymap.currentKeyRect]).toEqual([activeProfileId, held(keyboard)]);
  await store().switchTo(after[0].id);
  expect(held(keyboard)).toEqual(before[0].data.keymap.currentKeyRect);
});

test.each([
  ['key', () => remap(6, 7)],
  ['setting', () => changeSettings({ brightness: 1 })],
])('a reset of which the keyboard tells nobody leaves the profile in use as it was when a %s is changed', async (
  _what,
  change,
) => {
  keyboard = plugIn({ serial: String(serial++).padStart(12, '1'), behindReceiver: true });
  await open(keyboard);
  await remap(4, 5);
  await changeSettings({ winLock: true });
  const before = store().profiles;
  keyboard.memory.reset();
  await change();
  await remap(7, 8);
  const [begun] = store().profiles.slice(1);
  expect(store().profiles).toEqual([...before, begun]);
  expect([begun.id, begun.data.keymap.currentKeyRect]).toEqual([store().activeProfileId, held(keyboard)]);
});

test('when there is no room for another profile after a reset, the stored ones stay whole all the same', async () => {
  await remap(4, 5);
  while (store().profiles.length < PROFILE_MAX_COUNT) await store().createProfile();
  const before = store().profiles;
  await reset();
  await remap(6, 7);
  await store().switchTo(before[1].id);
  await remap(8, 9);
  expect(store().profiles.toSpliced(1, 1)).toEqual(before.toSpliced(1, 1));
  expect(store().profiles[1].data.keymap.currentKeyRect).toEqual(held(keyboard));
});

test('a reset that the keyboard tells of before its profiles are opened counts, too', async () => {
  await changeSettings({ winLock: true });
  await open(plugIn());
  const id = await connect(keyboard);
  await expect.poll(() => deviceManager.getSyncConnection(id)).toBeDefined();
  expect(store().scopeKey).toBeNull();
  keyboard.memory.reset();
  keyboard.send('sync', Uint8Array.of(7, 2, 0x10));
  await expect.poll(() => store().scopeKey).not.toBeNull();
  expect(store().refused).toEqual(profileAreas);
});

test('a profile that the keyboard turns out to hold is in use', async () => {
  await store().outlastReset();
  await open(keyboard);
  expect(store().refused).toEqual([]);
});

test('the profile in use can be applied again after a reset', async () => {
  await remap(4, 5);
  const before = held(keyboard);
  await reset();
  await store().switchTo(store().activeProfileId!);
  expect(held(keyboard)).toEqual(before);
});

test('a profile of which the keyboard has refused a part can be applied again', async () => {
  const other = await another((data) => data.keymap.currentKeyRect.fill(9));
  keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 0 });
  expect(await settled(store().switchTo(other.id))).toBe('NotTakenError');
  await store().switchTo(other.id);
  expect(held(keyboard)).toEqual(other.data.keymap.currentKeyRect);
  expect(store().refused).toEqual([]);
});

test('a profile is begun whole although a hand turns the knob at that moment', async () => {
  await another(() => {});
  await store().removeProfile(store().activeProfileId!);
  edits.forgetCopies(keyboard.path('command'));
  keyboard.faults.add({ act: 'delay', command: ADVANCED, ms: 10, times: 0 });
  const change = remap(4, 5);
  await expect.poll(() => keyboard.wire.log().at(-1)!.hex, { interval: 1 }).toMatch(/^063a/);
  keyboard.change(SETTINGS, [3], { offset: 5, report: true });
  await change;
  expect(store().profiles[1].data.functionalArea).toHaveLength(held(keyboard, SETTINGS).length);
});

test('a first profile holds also what the keyboard tells only when it is asked again', async () => {
  keyboard = plugIn({ serial: '0000000001ab' });
  keyboard.faults.add({ act: 'refuse', command: 0x33, chunk: 4, times: 2 });
  await open(keyboard);
  expect(store().profiles[0].data.keymap.currentFnKeyRect).toEqual(held(keyboard, 0x33));
});

test('a change that the database refuses is made all the same, and saved with the next one', async () => {
  const [first] = store().profiles;
  vi.spyOn(db.deviceProfiles, 'put').mockRejectedValueOnce(new Error('full'));
  expect(await settled(remap(4, 5))).toBe('done');
  expect((await stored(first.id)).data).toEqual(first.data);
  await edits.edit(['keyTravelArea'], (kb) => kb.write('keyTravelArea', kb.bytes('keyTravelArea').with(0, 9)));
  const { data } = await stored(first.id);
  expect([data.keymap.currentKeyRect, data.keyTravelArea]).toEqual([held(keyboard), held(keyboard, 0x38)]);
});

test('what is changed before the serial number was told is saved as soon as it is, and taken for no reset', async () => {
  const [first] = store().profiles;
  const factory = held(keyboard);
  await remap(6, 5);
  await open(plugIn());
  keyboard.faults.add({ act: 'silent', command: 0x22, times: 2 });
  await open(keyboard);
  expect(store().scopeKey).toBeNull();
  await remap(6, factory[20]);
  await expect.poll(async () => (await stored(first.id)).data.keymap.currentKeyRect).toEqual(factory);
  expect(names()).toEqual(['Profile 1']);
});

test.each([
  ['the keyboard falls silent', () => void keyboard.faults.add({ act: 'silent', command: 0x15, chunk: 1 })],
  ['the database fails', () => {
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
  await remap(4, 5);
  expect([held(keyboard), held(keyboard, SETTINGS)]).toEqual([before[0].toSpliced(12, 3, 0x10, 0, 5), before[1]]);
  expect(store()).toMatchObject({ activeProfileId: first.id, isApplying: false });
  expect((await stored(first.id)).data.keymap.currentKeyRect).toEqual(held(keyboard));
  await store().switchTo(other.id);
  expect(held(keyboard, SETTINGS)[60]).toBe(9);
});

/** The keyboard falls silent in the middle of a switch, so that half of the other profile stays there for now. */
async function switchByHalf(before = async () => {}) {
  const other = await another((data) => data.keymap.currentKeyRect.fill(9));
  await before();
  for (const command of [0x15, WINDOWS]) keyboard.faults.add({ act: 'silent', command, times: 0 });
  expect(await settled(store().switchTo(other.id))).toBe('Error');
  await edits.edit([], async () => {});
  expect(held(keyboard)[0]).toBe(9);
}

test('a profile that begins after a switch that failed holds nothing of the other one', async () => {
  const before = held(keyboard);
  await switchByHalf(() => store().removeProfile(store().activeProfileId!));
  keyboard.faults.clear();
  await changeSettings({ winLock: true });
  expect([held(keyboard), store().profiles.at(-1)!.data.keymap.currentKeyRect]).toEqual([before, before]);
});

test.each<[string, () => Promise<unknown>]>([
  ['something is changed', () => changeSettings({ winLock: true })],
  ['the keyboard comes back and still refuses to be put right', () => {
    keyboard.faults.add({ act: 'refuse', command: 0x18, times: 0 });
    keyboard.unplug();
    keyboard.plug();
    return open(keyboard);
  }],
])('a switch to the factory keys that failed half way is not taken for a reset when %s', async (_what, then) => {
  await remap(4, 5);
  const [{ id }, other] = [store().profiles[0], (await store().createProfile())!];
  for (const command of [0x15, WINDOWS]) keyboard.faults.add({ act: 'silent', command, times: 0 });
  expect(await settled(store().switchTo(other.id))).toBe('Error');
  await edits.edit([], async () => {});
  keyboard.faults.clear();
  await then();
  expect(store()).toMatchObject({ activeProfileId: id, refused: [], profiles: { length: 2 } });
});

test('a reset that fails, too, leaves nothing of a switch that failed', async () => {
  const before = held(keyboard);
  await switchByHalf();
  keyboard.faults.add({ act: 'silent', command: 0x20 });
  expect(await settled(resetKeyboard())).toBe('Error');
  keyboard.faults.clear();
  await remap(4, 5);
  expect(held(keyboard)).toEqual(before.toSpliced(12, 3, 0x10, 0, 5));
});

test('a profile is in use although the keyboard would not tell its last part when it was made', async () => {
  await remap(4, 5);
  const short = await another((data) => {
    data.keymap.currentKeyRect = held(keyboard, 0x16).slice(0, -3);
  });
  await store().switchTo(short.id);
  await open(keyboard);
  expect(store()).toMatchObject({ activeProfileId: short.id, refused: [] });
});

test('a reset that the database would not keep is remembered all the same', async () => {
  await changeSettings({ winLock: true });
  const saving = vi.spyOn(db.deviceProfileMeta, 'put').mockRejectedValue(new Error('full'));
  await reset();
  saving.mockRestore();
  await readKeyboard();
  expect(store().refused).toEqual(profileAreas);
});

test('what the keyboard will not tell is no part of the first profile; a silent one gets none', async () => {
  const other = plugIn({ serial: '00000000aaaa' });
  other.faults.add({ act: 'refuse', command: SETTINGS, chunk: 0, times: 0 });
  await open(other);
  expect(store().profiles[0].data).toMatchObject({ functionalArea: [], keymap: { currentKeyRect: held(other) } });
  const silent = plugIn({ serial: '00000000bbbb' });
  silent.faults.add({ act: 'silent', command: 0x26, times: 0 });
  expect(await settled(open(silent))).toBe('Error');
  expect(await settled(store().init(12924, '00000000bbbb'))).toBe('Error');
  expect([store().scopeKey, await db.deviceProfileMeta.get('sn:00000000bbbb')]).toEqual([null, undefined]);
});

test('keyboards without serial numbers share their profiles; an active one that is gone counts as none', async () => {
  for (const one of [plugIn({ serial: '' }), plugIn({ serial: '' })]) {
    await open(one);
    expect([store().scopeKey, names()]).toEqual(['pid:12924', ['Profile 1']]);
  }
  await db.deviceProfileMeta.update('pid:12924', { activeProfileId: 'gone', order: ['gone'] });
  await open(keyboard);
  await open(rack.keyboards.at(-1)!);
  expect(store().activeProfileId).toBe(store().profiles[0].id);
});

test('keyboards with profiles of their own have none here', async () => {
  await open(plugIn({ productId: 12913 }));
  expect(store()).toMatchObject({ scopeKey: null, profiles: [], activeProfileId: null });
});
