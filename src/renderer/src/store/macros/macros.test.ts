/*
 * Writes macros to a virtual keyboard and compares what its memory holds with the list in the
 * database. A test plugs a keyboard in and opens it before it calls `writeMacro`;
 * `handleGetHongRect` then makes the list anew from the memory, which shows whether the bytes can
 * be read back. The database table is emptied before each test, and after it the keyboards in the
 * rack must have noted no violations. Sizes are often chosen so that the last record ends exactly
 * with the memory.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { open, plugIn, rack } from '../../../../../tests/support/deviceLayer';
import { db } from '@/store/database';
import { switchOnboardProfile, useOnBoardStore } from '@/store/device';
import { codeValues, type HongMacroAction, type HongMacroItem, isPlayable } from '@shared/keyboard';
import { ensureHongKeysMigrated, handleGetHongRect, macrosIn, writeMacro } from '.';

/**
 * Names both the memory area of the macros and the command that the faults below refuse.
 */
const MACROS = 0x1b;
/** The 12924's own description, with another size of the macro memory. */
const info = (blocks: number) =>
  `0000 7c32 57 ${
    blocks.toString(16).padStart(2, '0')
  } 57 57 04 03 21 01 04 04 00 00 01 90 01 7c 01 0a 00 fa 00 01 00 64 00`
  + 'c8 00 64 00 01 00 00 00 1e 00 1e 00 14 00 00 0c 0a 00 46 00 00 00';

const stored = new Map<string, string>();
// `ensureHongKeysMigrated` finds the old list here. A name that is not stored gives null, as in a
// browser.
vi.stubGlobal('localStorage', {
  getItem: (name: string) => stored.get(name) ?? null,
  removeItem: (name: string) => stored.delete(name),
});

const action = (key: string, option: 'down' | 'up', time: number): HongMacroAction => ({ key, option, time });
const tap = (key: string, time = 50) => [action(key, 'down', time), action(key, 'up', time)];
/**
 * A copy, so that a state taken before a write can be compared with the one after it.
 */
const memory = (keyboard: VirtualKeyboard) => [...keyboard.memory.area(MACROS)!];
const list = async () => macrosIn(await db.hongKeysSettings.get(12924), useOnBoardStore.getState().snCode);
const recorded = async () => (await list()).map(({ option }) => option);

beforeEach(async () => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  await db.hongKeysSettings.clear();
});

afterEach(() => {
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const keyboard of rack.keyboards) if (keyboard.plugged) keyboard.unplug();
});

test('a macro stands in the memory as keyboards read it', async () => {
  const keyboard = plugIn();
  await open(keyboard);
  await writeMacro(0, [
    action('AltLeft', 'down', 30),
    action('KeyA', 'down', 40),
    action('KeyA', 'up', 20),
    action('AltLeft', 'up', 1),
  ]);
  const used = Buffer.from(memory(keyboard)).toString('hex').replace(/(00)+$/, '');
  // Words have their low byte first: size 0x0100, 20 macros, and 0x30 = 8 + 2 * 20 as the start of
  // the first block. The 39 zero bytes are the rest of that word and the 19 empty places. The
  // block begins with its count of 4, then each action takes four bytes: `1e00` is 30 ms, `04` the
  // key, and `82` its type 2 with the high bit set for down.
  expect(used).toBe(`aa5500011400000030${'00'.repeat(39)}040000001e0004822800048114000401010004` + '02');
  expect((await list())[0]).toMatchObject({ key: '12924-hong-slot-0', name: 'M1', index: 48, indexArray: [8, 9] });
  expect((await list())[1]).toMatchObject({ name: 'M2', index: 0, option: [] });
});

test('a thousand macros come back from the keyboard as they were written', async () => {
  // A fixed seed gives the same macros on each run, so a failure can be repeated.
  let state = 1;
  const random = (below: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
  const keys = Object.keys(codeValues).filter((key) => isPlayable(action(key, 'up', 0)));
  const randomAction = (): HongMacroAction => {
    const [option, time] = [random(2) ? 'down' as const : 'up' as const, random(0x10000)];
    // One action in eight has no key name but a raw code from 200 to 249, which must come back as
    // a code too.
    return random(8)
      ? action(keys[random(keys.length)], option, time)
      : { key: '', option, time, code: [200 + random(50), 1] };
  };
  // Three blocks are 768 bytes, just enough for the largest round: 48 for head and table, and 20
  // macros of 4 + 8 * 4 bytes.
  await open(plugIn({ info: info(3) }));
  for (let round = 0; round < 50; round++) {
    const macros = Array.from({ length: 20 }, () => Array.from({ length: random(9) }, randomAction));
    for (const [slot, actions] of macros.entries()) await writeMacro(slot, actions);
    await handleGetHongRect();
    expect(await recorded()).toEqual(macros);
  }
}, 60_000);

describe('nothing that does not fit reaches the memory', () => {
  // The limit is 48 + 4 + 4 bytes for each action: 51 actions take 256 bytes and 115 take 512,
  // while 52 would need 260.
  test.each([
    { blocks: 1, actions: 51, fits: true },
    { blocks: 1, actions: 52, fits: false },
    { blocks: 2, actions: 115, fits: true },
    { blocks: 0, actions: 1, fits: false },
  ])('$actions actions in $blocks x 256 bytes: $fits', async ({ blocks, actions, fits }) => {
    const keyboard = plugIn({ info: info(blocks) });
    await open(keyboard);
    const before = memory(keyboard);
    const writing = writeMacro(3, Array.from({ length: actions }, () => action('KeyA', 'down', 9)));
    await (fits ? writing : expect(writing).rejects.toThrow());
    // Each action is KeyA going down, so the byte 0x81 occurs once for each of them and nowhere
    // else.
    if (fits) expect(memory(keyboard).filter((byte) => byte === 0x81)).toHaveLength(actions);
    else expect(memory(keyboard)).toEqual(before);
  });
});

test('a macro that ends with the last byte of a full memory is not lost when another one is changed', async () => {
  // These 48 actions take 196 bytes and the tap in slot 0 takes 12, which with the 48 before them
  // makes 256. The second write therefore starts from a full memory whose last block ends at its
  // very end.
  const long = Array.from({ length: 24 }, () => tap('KeyA')).flat();
  await open(plugIn({ info: info(1) }));
  await writeMacro(1, long);
  for (const other of [tap('KeyB'), tap('KeyC')]) await writeMacro(0, other);
  await handleGetHongRect();
  expect((await recorded()).slice(0, 2)).toEqual([tap('KeyC'), long]);
});

describe('whose macros they are', () => {
  test('a keyboard of the same model neither shows nor takes those of another', async () => {
    const first = plugIn();
    await open(first);
    await writeMacro(0, tap('KeyA'));
    const second = plugIn({ serial: '0102030405060708' });
    // The refusal lasts until `clear`, so both the reading and the first `writeMacro` fail. What
    // the first keyboard left in the shared row must not be shown or written meanwhile.
    second.faults.add({ act: 'refuse', command: MACROS, chunk: 0, times: 0 });
    await open(second);
    await expect(handleGetHongRect()).rejects.toThrow();
    expect(await list()).toEqual([]);
    await expect(writeMacro(1, tap('KeyB'))).rejects.toThrow();
    second.faults.clear();
    await writeMacro(1, tap('KeyB'));
    expect((await recorded()).slice(0, 2)).toEqual([[], tap('KeyB')]);
    // KeyB has code 5 and KeyA code 4, so a 4 would mean that the macro of the first keyboard had
    // come along.
    expect(memory(second)).toContain(5);
    expect(memory(second)).not.toContain(4);
  });

  test.each([
    ['sn:a1', 'a1', 'at once'],
    ['sn:a1', 'b2', 'never'],
    ['pid:12924', '', 'after reading'],
    [undefined, 'a1', 'after reading'],
  ])('a list of %s is shown to the keyboard "%s" %s', (scopeKey, snCode, moment) => {
    const row = { productId: 12924, items: [{ key: 'a' } as HongMacroItem], updatedAt: 0, scopeKey };
    // A matching serial number proves the owner before any reading. Without one, or without a
    // scope, the list appears only once the keyboard is read; another serial number hides it even
    // then.
    const isShown = [false, true].map((isRead) => macrosIn(row, snCode, isRead).length > 0);
    expect(isShown).toEqual([moment === 'at once', moment !== 'never']);
  });

  // Chunk 4 fails after earlier ones have arrived, and a half-read memory must not replace the
  // list either.
  test.each([0, 4])('its list outlives a memory whose chunk %i can not be read', async (chunk) => {
    const keyboard = plugIn();
    await open(keyboard);
    await writeMacro(0, tap('KeyA'));
    keyboard.faults.add({ act: 'refuse', command: MACROS, chunk, times: 0 });
    await expect(handleGetHongRect()).rejects.toThrow();
    expect((await recorded())[0]).toEqual(tap('KeyA'));
  });
});

test('a macro that was opened in one profile does not take the place of another one in the next', async () => {
  const keyboard = plugIn({ productId: 12913 });
  await open(keyboard);
  await writeMacro(0, tap('KeyA'));
  await writeMacro(0, tap('KeyB'), tap('KeyA'));
  await switchOnboardProfile(1);
  await writeMacro(0, tap('KeyC'), []);
  const held = memory(keyboard);
  // The third argument is what the caller believes to stand in the slot. This profile holds KeyC
  // there and not KeyB, so both the change and the deletion are refused.
  for (const next of [tap('KeyD'), []])
    await expect(writeMacro(0, next, tap('KeyB'))).rejects.toThrow('toast.macroReplaced');
  expect(memory(keyboard)).toEqual(held);
  await switchOnboardProfile(0);
  await writeMacro(0, tap('KeyD'), tap('KeyB'));
  await switchOnboardProfile(1);
  expect(memory(keyboard)).toEqual(held);
});

test('a memory full of rubbish holds no macros', async () => {
  const keyboard = plugIn();
  await open(keyboard);
  // After the first, the starts are 250, where the count runs past the end, 9, which lies inside
  // the table, and 48, again with too large a count. The last memory has one macro by its own
  // count, so the 48 in the second place does not belong to it.
  for (const bytes of [
    [0xff],
    [0xaa, 0x55, 0, 1, 20, 0, 0, 0, 250, 0, 9, 0, 48, 0],
    [0xaa, 0x55, 0, 1, 1, 0, 0, 0, 0, 0, 48, 0],
  ]) {
    keyboard.memory.area(MACROS)!.fill(bytes.length === 1 ? 0xff : 0xfe).set(bytes);
    await handleGetHongRect();
    expect((await recorded()).flat()).toEqual([]);
  }
});

test('only actions that a keyboard can keep count as playable', () => {
  const good = [action('KeyA', 'down', 0), action('ShiftRight', 'up', 65535), { ...action('', 'up', 1), code: [3, 1] }];
  // A time must be whole and fit two bytes, a code must be two bytes, and an action has either a
  // key name or a code, not both.
  const bad = [
    null,
    'KeyA',
    {},
    action('F13', 'up', 1),
    action('WEB', 'up', 1),
    action('OFFICE_LCTRL', 'up', 1),
    action('KeyA', 'hold' as 'up', 1),
    action('KeyA', 'up', -1),
    action('KeyA', 'up', 65536),
    action('KeyA', 'up', 1.5),
    action('', 'up', 1),
    { ...action('KeyA', 'up', 1), code: [5, 1] },
    { ...action('', 'up', 1), code: [300, 1] },
    { ...action('', 'up', 1), code: 'ab' },
  ];
  expect(good.map(isPlayable)).toEqual(good.map(() => true));
  expect(bad.map(isPlayable)).toEqual(bad.map(() => false));
});

test('the list of an older version moves once, without its broken members', async () => {
  const good = { key: 'a', name: 'M1', option: tap('KeyA'), indexArray: [8, 9], index: 0, isDelete: false };
  const name = '12924_createdHongKeys';
  // Text that can't be parsed moves nothing and stays stored, so it is not lost.
  stored.set(name, '{');
  await ensureHongKeysMigrated(12924);
  expect([await list(), stored.has(name)]).toEqual([[], true]);
  // `JSON.stringify` leaves out an undefined `isDelete`, so the second member fails the check and
  // only the first one moves.
  stored.set(name, JSON.stringify([good, { ...good, isDelete: undefined }]));
  await ensureHongKeysMigrated(12924);
  expect([await list(), stored.has(name)]).toEqual([[good], false]);
});
