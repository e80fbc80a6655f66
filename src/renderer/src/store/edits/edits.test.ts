/*
 * Runs edits against simulated keyboards and compares the bytes left in their memory, and at times
 * the profile, the store or the packets sent, with what the user asked for. A fresh keyboard is
 * plugged in and opened before each test, and `before` keeps its key bytes as the base of most
 * expectations. Faults added to a keyboard make it refuse, delay or lose chosen exchanges, so that
 * the taking back of half made changes can be seen. An empty `edit([], ...)` often stands between
 * steps: such a turn is enough to have pending changes taken back. After each test no keyboard may
 * have recorded a violation.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { edits, lightEngine, open, page, plugIn, profiles, rack } from '../../../../../tests/support/deviceLayer';
import { everything } from '../../../../../tests/support/reading';
import { outside } from '@/lib/outside';
import { usePreviewDeviceStore } from '@/store/activeDevice';
import { db } from '@/store/database';
import { useKeyboardStore } from '@/store/device';
import { deferred } from '@shared/promises';
import { closeLimit } from './queue';

const { edit, LaterEdit } = edits;
// On a busy machine all may take longer than for a player.
page.areas.exchangeLimit.ms = 500;
// The object is shared by the whole module, so a test that lowers this limit has to put the same
// value back.
closeLimit.ms = 60_000;
/**
 * Serves both as the key of the area in the simulated memory and as the command that a fault on
 * reading `currentKeyRect` names. Faults on writing that area name 0x18.
 */
const WINDOWS = 0x17;
const TRAVEL = 0x38;

/**
 * `since` is a position in the wire log: take the length of the log before an action to get only
 * the packets that follow it.
 */
const commands = (keyboard: VirtualKeyboard, since = 0) =>
  keyboard.wire.log(since)
    .filter(({ from, hex }) => from === 'host' && hex.startsWith('06'))
    .map(({ hex }) => hex);
/**
 * A copy, so a snapshot taken earlier does not move when the keyboard is written to or a test
 * pokes its memory.
 */
const memory = (keyboard: VirtualKeyboard, area = WINDOWS) => [...keyboard.memory.area(area)!];
/**
 * Handles the rejection at once, so a change that fails before the test awaits it does not count
 * as an unhandled error. The result is a plain string that can stand in a list of expectations.
 */
const settled = (result: Promise<unknown>) => result.then(() => 'done', (error: Error) => error.name);

/** What a click on a key means: this place holds that triplet. */
const remap = (slot: number, code: number) => edit(['currentKeyRect'], async (kb) => {
  // Three bytes per slot: slot 4 replaces bytes 12 to 14. The bytes are fetched inside the turn,
  // not when the edit is asked for, so edits waiting behind each other keep each other's changes.
  await kb.write('currentKeyRect', kb.bytes('currentKeyRect').toSpliced(slot * 3, 3, 0x10, 0, code));
});

let keyboard: VirtualKeyboard;
let before: number[];

beforeEach(async () => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  // All have one serial number: with the profiles of the last one, this would be that one after a reset.
  await db.deviceProfiles.clear();
  keyboard = plugIn();
  await open(keyboard);
  // Taken only after opening, so that anything opening might do to the keys belongs to the base.
  before = memory(keyboard);
});

afterEach(() => {
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const one of rack.keyboards) one.unplug();
});

test('opening a keyboard reads every area once, in order, then its serial number, and macros for a first profile', () => {
  const sent = commands(keyboard);
  // An area that is read in several pieces repeats its command, so neighbouring repeats are folded
  // into one. An area that was read again later would still show up twice.
  const order = sent.map((hex) => hex.slice(2, 4)).filter((command, at, all) => command !== all[at - 1]);
  expect(order.join(' ')).toBe(everything);
  // No request may be sent twice, not even for a single piece of an area.
  expect(new Set(sent).size).toBe(sent.length);
  expect(sent.slice(0, 2)).toEqual(['06120000384a0000', '0612380008520000']);
  expect(sent).toContain('0616e000251b0100');
  expect(sent).toContain('0638f003244f0100');
});

test('a remapped key changes its own bytes, on the keyboard and in the active profile', async () => {
  await remap(4, 5);
  const after = before.toSpliced(12, 3, 0x10, 0, 5);
  expect(memory(keyboard)).toEqual(after);
  const { profiles: [first], scopeKey } = profiles.useProfileStore.getState();
  expect(first.data.keymap.currentKeyRect).toEqual(after);
  expect(scopeKey).toMatch(/^(sn:1a00ff034009|pid:12924)$/);
  // Each pause of the light needs its own resume. A missing one would leave the counts unequal.
  expect(lightEngine.resumeSync.mock.calls.length).toBe(lightEngine.pauseSync.mock.calls.length);
});

test('edits build on each other, and a slider leaves only its last value behind', async () => {
  // All five slides carry the key 'travel:0', which lets a newer value replace one that still
  // waits.
  const slide = (value: number) =>
    edit(['keyTravelArea'], async (kb) => {
      await kb.write('keyTravelArea', kb.bytes('keyTravelArea').with(0, value));
    }, 'travel:0');
  const since = keyboard.wire.log().length;
  await Promise.all([remap(1, 4), remap(2, 5), ...[1, 2, 3, 4, 5].map(slide)]);
  expect(memory(keyboard).slice(3, 9)).toEqual([0x10, 0, 4, 0x10, 0, 5]);
  expect(memory(keyboard, TRAVEL)[0]).toBe(5);
  // The memory would end at 5 even if all five values were written one after the other. Only the
  // number of packets tells that the older ones were dropped.
  expect(commands(keyboard, since).filter((hex) => hex.startsWith('0639')).length).toBe(19);
});

describe('a keyboard that does not answer well', () => {
  // Chunks count from 0 and hold 56 bytes here, so slot 38, at bytes 114 to 116, lies in chunk 2
  // (112 to 167). Refusing chunk 0 does no harm, because its bytes were not to change and the area
  // read back holds all that was asked for. A failure at chunk 4 comes after chunk 2 was sent, so
  // there is something to take back.
  test.each(
    [
      { act: 'refuse', command: 0x18, chunk: 2, times: 1, outcome: 'NotTakenError' },
      { act: 'refuse', command: 0x18, chunk: 0, times: 1, outcome: 'done' },
      { act: 'refuse', command: 0x18, chunk: 2, times: 1, result: 1, outcome: 'NotTakenError' },
      { act: 'silent', command: 0x18, chunk: 2, times: 1, outcome: 'Error' },
      { act: 'late', command: 0x18, chunk: 2, times: 1, outcome: 'Error' },
      { act: 'fail-write', command: 0x18, chunk: 4, times: 1, outcome: 'Error' },
    ] as const,
  )('$act of chunk $chunk: $outcome, and nothing else changes', async ({ outcome, ...fault }) => {
    keyboard.faults.add(fault);
    expect(await settled(remap(38, 6))).toBe(outcome);
    // The next change must not build on what the failed one left. Slot 38 may show its new bytes
    // afterwards only if the first edit ended with 'done'.
    await remap(1, 4);
    const expected = before.toSpliced(3, 3, 0x10, 0, 4);
    if (outcome === 'done') expected.splice(114, 3, 0x10, 0, 6);
    expect(memory(keyboard)).toEqual(expected);
  });

  test('a refused change is not taken for made because its place can not be read', async () => {
    keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 4 });
    keyboard.faults.add({ act: 'refuse', command: WINDOWS, chunk: 4, times: 2 });
    // Bytes from 258 on lie in chunk 4 (224 to 279), the one that is refused both in writing and
    // in reading. `holds` compares with what was read, and a byte that is missing there counts as
    // not held, so the write fails instead of passing unseen.
    expect(
      await settled(
        edit(['currentKeyRect'], (kb) => kb.write('currentKeyRect', kb.bytes('currentKeyRect').fill(0, 258))),
      ),
    )
      .toBe('NotTakenError');
  });

  test('the rest of a failed change is taken back once its place can be read', async () => {
    keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 2 });
    // `times: 0` repeats the fault until `faults.clear()`. Without `times` it strikes once.
    keyboard.faults.add({ act: 'refuse', command: WINDOWS, chunk: 4, times: 0 });
    const change = edit(['currentKeyRect'], (kb) => kb.write('currentKeyRect', before.map(() => 9)));
    expect(await settled(change)).toBe('NotTakenError');
    // The taking back fails here, since the end of the area may hide a 9 that nobody can see. The
    // change has to stay on the list, or the next turn, with readable bytes, would have nothing to
    // undo.
    await edit([], async () => {});
    keyboard.faults.clear();
    await edit([], async () => {});
    expect(memory(keyboard)).toEqual(before);
  });

  test('one that never gives back what it took of a failed change still takes others', async () => {
    keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 1 });
    // `after: 1` lets the first write of chunk 0 through and refuses the later ones. So the failed
    // change leaves its 9s in that chunk, and every attempt to restore them is refused.
    keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 0, after: 1, times: 0 });
    expect(await settled(edit(['currentKeyRect'], (kb) => kb.write('currentKeyRect', before.map(() => 9))))).toBe(
      'NotTakenError',
    );
    const travel = memory(keyboard, TRAVEL).with(0, 99);
    // Changes that wait to be taken back in one area must not block another area.
    await edit(['keyTravelArea'], (kb) => kb.write('keyTravelArea', travel));
    expect(memory(keyboard, TRAVEL)).toEqual(travel);
    keyboard.faults.clear();
    await edit([], async () => {});
    expect(memory(keyboard)).toEqual(before);
  });

  test('a change that is asked for again is made whole, though a part of the failed one was still there', async () => {
    keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 1 });
    keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 0, after: 1, times: 0 });
    const change = () =>
      settled(
        edit(['currentKeyRect'], (kb) => kb.write('currentKeyRect', kb.bytes('currentKeyRect').with(0, 7).with(60, 7))),
      );
    expect(await change()).toBe('NotTakenError');
    await edit([], async () => {});
    expect(memory(keyboard)).toEqual(before.with(0, 7));
    keyboard.faults.clear();
    // Byte 0 still holds the 7 of the first attempt. If that rest were taken back after the new
    // change instead of before it, or if the 7 were seen as the keyboard's own, byte 0 would not
    // be safely part of the new change. Both 0 and 60 have to end at 7.
    expect(await change()).toBe('done');
    expect(memory(keyboard)).toEqual(before.with(0, 7).with(60, 7));
  });

  test('where it never tells the end of an area, the part before it can be changed', async () => {
    keyboard.faults.add({ act: 'refuse', command: WINDOWS, chunk: 4, times: 0 });
    // The copy from opening is complete. It has to be forgotten, or the fault on reading would not
    // be met.
    edits.activeConnection().forget(['currentKeyRect']);
    await remap(1, 4);
    // Slot 86 starts at byte 258, beyond the bytes that were told. `toSpliced` then appends its
    // three bytes at the end, and `write` rejects data that is longer than the area it knows.
    expect(await settled(remap(86, 4))).toBe('RangeError');
    expect(memory(keyboard)).toEqual(before.toSpliced(3, 3, 0x10, 0, 4));
  });

  test('once it tells the end of its keys, the profile that was made without it can still be applied', async () => {
    // Another serial number than the usual one keeps this keyboard and its profile apart from the
    // first keyboard.
    const other = plugIn({ serial: '00000000aaac' });
    other.faults.add({ act: 'refuse', command: WINDOWS, chunk: 4, times: 0 });
    await open(other);
    other.faults.clear();
    const made = memory(other);
    // Changed behind the program's back, so that applying the profile has something to restore.
    // The bytes that the profile lacks must stay as they are.
    other.memory.area(WINDOWS)![0] = 7;
    const { profiles: [{ id }], switchTo } = profiles.useProfileStore.getState();
    expect(await settled(switchTo(id))).toBe('done');
    expect(memory(other)).toEqual(made);
  });

  test('keys that it will not tell are neither overwritten nor marked as changed', async () => {
    keyboard.faults.add({ act: 'refuse', command: WINDOWS, chunk: 2, times: 0 });
    edits.activeConnection().forget();
    // Slot 1 lies in chunk 0, which can be read, and yet the edit is refused: a gap in the middle
    // is not treated like a missing end.
    expect(await settled(remap(1, 4))).toBe('UnreadableError');
    // The places on both sides of each edge of chunk 2: 2 * 56 = 112 is its first byte, and 167
    // its last.
    const isUnread = [111, 112, 167, 168].map((at) => edits.isUnreadable('currentKeyRect', at));
    expect(isUnread).toEqual([false, true, true, false]);
    keyboard.faults.clear();
    await remap(1, 4);
    expect(memory(keyboard)).toEqual(before.toSpliced(3, 3, 0x10, 0, 4));
  });
});

test.each(
  [
    { act: 'silent', chunk: 1, times: 1 },
    { act: 'refuse', chunk: 1, times: 2 },
    { act: 'unplug', chunk: 0, times: 1 },
  ] as const,
)('what the keyboard has taken counts and shows, though it can not be read back: $act', async (fault) => {
  const change = (at: number) => edit(['currentKeyRect'], async (kb) => {
    await kb.write('currentKeyRect', kb.bytes('currentKeyRect').with(at, 7));
    await kb.read('currentKeyRect');
    // Called for its effect alone: it must not throw after a reading that failed.
    kb.bytes('currentKeyRect');
  });
  keyboard.faults.add({ ...fault, command: WINDOWS });
  expect(await settled(change(60))).toBe('done');
  expect([memory(keyboard), useKeyboardStore.getState().currentKeyRect]).toEqual([
    before.with(60, 7),
    before.with(60, 7),
  ]);
  if (fault.act === 'unplug') return;
  // Byte 63 shares chunk 1 (56 to 111) with 60 and 66. Unless the area is read again before 66 is
  // written, the old value of 63 goes out with it and the 9 is lost.
  keyboard.memory.area(WINDOWS)![63] = 9;
  await change(66);
  expect(memory(keyboard)).toEqual(before.with(60, 7).with(63, 9).with(66, 7));
});

test('what the keyboard changed by itself survives an edit that was already on its way', async () => {
  await edit(['keyTravelArea'], async (kb) => {
    const bytes = kb.bytes('keyTravelArea');
    keyboard.memory.area(TRAVEL)![20] = 77;
    // Makes the write read the area again. Its data differs from what the turn saw only at byte 0,
    // so 99 is laid over the new bytes, and the 77 at place 20 is not overwritten by the older
    // value in `bytes`.
    edits.activeConnection().forget(['keyTravelArea']);
    await kb.write('keyTravelArea', bytes.with(0, 99));
  });
  expect([memory(keyboard, TRAVEL)[0], memory(keyboard, TRAVEL)[20]]).toEqual([99, 77]);
});

test('two areas that belong together change together or not at all', async () => {
  // Hits the second area of the pair, so the first must be restored although nothing was wrong
  // with it.
  keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 0 });
  const bind = edit(['advancedKeyMatrix', 'currentKeyRect'], (kb) =>
    kb.writeTogether(
      ['advancedKeyMatrix', kb.bytes('advancedKeyMatrix').with(0, 1)],
      ['currentKeyRect', kb.bytes('currentKeyRect').with(0, 0x80)],
    ));
  expect(await settled(bind)).toBe('NotTakenError');
  await remap(9, 9);
  expect(memory(keyboard, 0x3a)[0]).toBe(0);
  expect(memory(keyboard)).toEqual(before.toSpliced(27, 3, 0x10, 0, 9));
});

test.each([
  ['fails', true],
  ['is followed by a failure', false],
])(
  'when the second of two steps in one area %s, neither stays on the keyboard or in its profile',
  async (_, isRefused) => {
    // The first step passes chunk 1, and the second is stopped there at byte 60. Its byte 0, in
    // chunk 0, is not refused.
    if (isRefused) keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 1, after: 1 });
    const change = edit(['currentKeyRect'], async (kb) => {
      try {
        await kb.write('currentKeyRect', kb.bytes('currentKeyRect').with(0, 7).with(3, 7));
        // A hand sets another key.
        keyboard.memory.area(WINDOWS)![90] = 9;
        // Without this, `latest` could answer from the copy that does not know about byte 90 yet.
        edits.forgetCopies(kb.id, ['currentKeyRect']);
        await kb.write('currentKeyRect', (await kb.latest('currentKeyRect')).with(0, 8).with(60, 8));
        throw new Error();
      } catch (error) {
        // Covers both steps. Byte 0 went from its old value to 7 and then to 8, and has to return
        // to the old value, not to the 7 in between.
        kb.undo();
        throw error;
      }
    });
    expect(await settled(change)).toBe(isRefused ? 'NotTakenError' : 'Error');
    await edit([], async () => {});
    const { profiles: [first] } = profiles.useProfileStore.getState();
    // The 9 at place 90 came from the keyboard and stays there. The profile gets neither that 9
    // nor anything of the two steps.
    expect([memory(keyboard), first.data.keymap.currentKeyRect]).toEqual([before.with(90, 9), before]);
  },
);

test('through the receiver, everything travels in short reports', async () => {
  const behind = plugIn({ behindReceiver: true });
  await open(behind);
  // The fifth byte of a packet, two hex digits from position 8, is the number of data bytes that
  // it asks for or carries.
  const lengthOf = (hex: string) => parseInt(hex.slice(8, 10), 16);
  expect(Math.max(...commands(behind).map(lengthOf))).toBe(24);
  const held = memory(behind);
  await remap(38, 6);
  expect(memory(behind)).toEqual(held.toSpliced(114, 3, 0x10, 0, 6));
});

describe('when everything on the keyboard becomes another', () => {
  const byte = (keyboard: VirtualKeyboard, at: number) => memory(keyboard)[at];
  const set = (at: number, value: number) =>
    edit(['currentKeyRect'], (kb) => kb.write('currentKeyRect', kb.bytes('currentKeyRect').with(at, value)));

  test('edits behind a switch of its own profiles build on the new one, and leave the old one alone', async () => {
    const other = plugIn({ productId: 12913 });
    await open(other);
    await set(0, 7);
    // Both are asked for at once, so the second is queued while the old profile is still in use.
    // It must start from the bytes of the new one: byte 0 is then 0x10 there, and not the 7 just
    // set in the other.
    await Promise.all([edit([], (kb) => kb.setOnboardIndexOnly([1])), set(3, 9)]);
    expect([byte(other, 0), byte(other, 3)]).toEqual([0x10, 9]);
    await Promise.all([edit([], (kb) => kb.setOnboardIndexOnly([0])), set(6, 5)]);
    // Back in the first profile the 7 is still there, and the 9 that was set at place 3 in the
    // second has not leaked into it.
    expect([byte(other, 0), byte(other, 3), byte(other, 6)]).toEqual([7, 0x10, 5]);
  });

  test('a reset is not touched by what was to be taken back before it; a refused one is told', async () => {
    keyboard.faults.add({ act: 'refuse', command: 0x20 });
    expect(await settled(edit([], (kb) => kb.resetFactorySettings([1])))).toBe('NotTakenError');
    await set(0, 7);
    // The write of byte 0 back to its first value fails, and the lost reading keeps it from being
    // settled at once. Taking it back would put the 7 there again, so if that still happened after
    // the reset, the 7 would show in the final comparison.
    keyboard.faults.add({ act: 'silent', command: 0x18, chunk: 1 });
    keyboard.faults.add({ act: 'silent', command: WINDOWS, chunk: 0 });
    const results = [set(0, before[0]), edit([], (kb) => kb.resetFactorySettings([1])), set(3, 9)];
    expect(await Promise.all(results.map(settled))).toEqual(['Error', 'done', 'done']);
    expect(memory(keyboard)).toEqual(before.with(3, 9));
  });
});

test('a keyboard that stays open for the preview ends its changes: its profile has them, and no page of the next one', async () => {
  const { registerPreviewDevice, unregisterPreviewDevice } = usePreviewDeviceStore.getState();
  const id = keyboard.path('command');
  registerPreviewDevice(id);
  // Keeps the first change on its way while the next keyboard is opened.
  keyboard.faults.add({ act: 'delay', command: 0x18, chunk: 1, ms: 30 });
  const results = [remap(38, 6), remap(1, 4)].map(settled);
  // Fetched before the other keyboard is opened, as `activeConnection` gives that one's connection
  // afterwards.
  const last = edits.activeConnection();
  const next = plugIn({ productId: 12737 });
  await open(next);
  expect(await Promise.all(results)).toEqual(['done', 'done']);
  // A late reading of the former keyboard must not replace the bytes that the pages show for the
  // one now in use.
  await last.area('currentKeyRect').read();
  expect(useKeyboardStore.getState().currentKeyRect).toEqual(memory(next));
  await open(keyboard);
  unregisterPreviewDevice(id);
  const { profiles: [first] } = profiles.useProfileStore.getState();
  expect(first.data.keymap.currentKeyRect).toEqual(memory(keyboard));
  await remap(2, 5);
  const changed = before.toSpliced(3, 6, 0x10, 0, 4, 0x10, 0, 5).toSpliced(114, 3, 0x10, 0, 6);
  expect(memory(keyboard)).toEqual(changed);
});

test('a keyboard that stays open for the preview is asked again for its Fn layer when it is chosen again', async () => {
  const id = keyboard.path('command');
  // The keyboard is never closed here, so this same copy lives on and would still hold its old
  // bytes if choosing the keyboard again did not forget them.
  const table = edits.activeConnection().area('defaultFnKeyRect');
  await table.read();
  usePreviewDeviceStore.getState().registerPreviewDevice(id);
  await open(plugIn({ productId: 12737 }));
  await open(keyboard);
  expect(table.isKnown()).toBe(false);
  usePreviewDeviceStore.getState().unregisterPreviewDevice(id);
});

test('the half key of a keyboard that stays open is taken back there, and not from its twin, which has the same one', async () => {
  const [half, twin] = [plugIn({ serial: '' }), plugIn({ serial: '' })];
  await open(half);
  const id = half.path('command');
  usePreviewDeviceStore.getState().registerPreviewDevice(id);
  half.faults.add({ act: 'refuse', command: 0x18, chunk: 1 });
  half.faults.add({ act: 'refuse', command: 0x18, chunk: 0, after: 1, times: 0 });
  const change = edit(
    ['currentKeyRect'],
    (kb) => kb.write('currentKeyRect', kb.bytes('currentKeyRect').with(0, 7).with(60, 7)),
  );
  expect(await settled(change)).toBe('NotTakenError');
  const held = memory(half);
  // Gives the twin exactly the same half change, so that the bytes cannot tell the two apart. What
  // counts is that the connection of the first is still open: its changes are not handed to
  // another one.
  twin.memory.area(WINDOWS)!.set(held);
  await open(twin);
  // Makes sure that a half change is really left, as the comparison of the twins would otherwise
  // prove nothing.
  expect(held).not.toEqual(before);
  expect(memory(twin)).toEqual(held);
  // A change on the twin lets go of similar leftovers from ended connections. Those of the open
  // one must survive it, for the first keyboard is restored at the end.
  await remap(1, 4);
  half.faults.clear();
  await open(half);
  usePreviewDeviceStore.getState().unregisterPreviewDevice(id);
  expect(memory(half)).toEqual(before);
});

test('choosing another keyboard first makes all that was asked for, and what still waits for another step', async () => {
  const other = plugIn({ productId: 12737, serial: '' });
  const untouched = memory(other);
  keyboard.faults.add({ act: 'delay', command: 0x18, chunk: 1, ms: 50 });
  const running = settled(remap(38, 6));
  const waiting = settled(remap(1, 4));
  // The delay of a minute is far longer than the test should take, so it is the choice of another
  // keyboard that sets this edit going, not its timer.
  const later = settled(new LaterEdit(60_000).run(() => remap(2, 5)));
  await open(other);
  expect([await running, await waiting, await later]).toEqual(['done', 'done', 'done']);
  // Both splices put in as many bytes as they take out, so the order in which they are applied
  // does not shift any place.
  expect(memory(keyboard)).toEqual(before.toSpliced(114, 3, 0x10, 0, 6).toSpliced(3, 6, 0x10, 0, 4, 0x10, 0, 5));
  expect(memory(other)).toEqual(untouched);
});

test('a keyboard that takes too long over its changes is left without those behind them', async () => {
  const work = deferred<void>();
  closeLimit.ms = 100;
  const running = settled(edit([], () => outside(work.promise)));
  const behind = settled(remap(1, 4));
  // Not awaited yet: the waiting change has to be rejected while the first turn is still held up
  // by `work`.
  const opened = open(plugIn({ productId: 12737 }));
  expect(await behind).toBe('Error');
  work.resolve();
  await opened;
  closeLimit.ms = 60_000;
  expect(await running).toBe('done');
  expect(memory(keyboard)).toEqual(before);
});

test('a change that comes while its keyboard is being closed is refused, not cut in half', async () => {
  let late: Promise<string> | undefined;
  await edits.finishEdits(keyboard.path('command'), async () => {
    late = settled(remap(1, 4));
    // The closing waits for this callback, and the callback for the edit. If the edit were queued
    // until after the closing instead of being refused, neither would end.
    await late;
  });
  expect(await late).toBe('Error');
  expect(memory(keyboard)).toEqual(before);
});

test('what waits for another step goes ahead of a later change, and never to the keyboard after the next', async () => {
  const travel = (value: number) =>
    edit(['keyTravelArea'], (kb) => kb.write('keyTravelArea', kb.bytes('keyTravelArea').with(0, value)));
  const [one, other] = [new LaterEdit(60_000), new LaterEdit(60_000)];
  // `one` is asked twice, with 6 for `other` in between. The result 7 shows that the renewed
  // request goes behind the 6 and does not keep the place of the 5.
  for (const [control, value] of [[one, 5], [other, 6], [one, 7]] as const) void control.run(() => travel(value));
  await edit([], async () => {});
  expect(memory(keyboard, TRAVEL)[0]).toBe(7);
  const first = one.run(() => travel(7));
  // The waiting 7 is sent ahead of this 8. If it came at its own time instead, it would overwrite
  // the newer value.
  await travel(8);
  await first;
  expect(memory(keyboard, TRAVEL)[0]).toBe(8);

  const lost = settled(new LaterEdit(60_000).run(() => travel(9)));
  keyboard.unplug();
  const next = plugIn();
  await open(next);
  await edit([], async () => {});
  expect(await lost).toBe('Error');
  expect(memory(next, TRAVEL)[0]).not.toBe(9);
});

test('a step that is chosen while its keyboard is being left does not reach the next one', async () => {
  const next = plugIn({ productId: 12737 });
  const held = memory(next, TRAVEL);
  const { deviceManager } = page.hid;
  const disconnect = deviceManager.disconnectDevice.bind(deviceManager);
  vi.spyOn(deviceManager, 'disconnectDevice').mockImplementationOnce((id) => {
    void settled(
      new LaterEdit(60_000).run(() =>
        edit(['keyTravelArea'], (kb) => kb.write('keyTravelArea', kb.bytes('keyTravelArea').with(0, 99)))
      ),
    );
    return disconnect(id);
  });
  await open(next);
  await edit([], async () => {});
  expect(memory(next, TRAVEL)).toEqual(held);
});

test('unplugging in the middle rejects the change and everything behind it', async () => {
  const results = [remap(1, 4), remap(2, 5)].map(settled);
  keyboard.unplug();
  expect(await Promise.all(results)).toEqual(['Error', 'Error']);
});

describe('a change that waits', () => {
  // Only these timers are faked. `setImmediate` stays real, because `settle` relies on it.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] }));
  afterEach(() => void vi.useRealTimers());

  // Lets work that needs no timer run on for 300 rounds of the event loop while the faked clock
  // stands still.
  const settle = async () => {
    for (let task = 0; task < 300; task++)
      await new Promise((resolve) => {
        setImmediate(resolve);
      });
  };

  test('for another one of its own ends with a name and changes no more; those behind it are made', async () => {
    let late: Promise<string> | undefined;
    const outer = settled(edit(['currentKeyRect'], async (kb) => {
      const next = kb.bytes('currentKeyRect').with(200, 9);
      // This edit is queued behind the very turn that awaits it, so neither could ever go on. The
      // outer turn has to be ended from outside.
      await remap(1, 4);
      // Runs on after its turn was ended. It must be refused: `next` was made before the other
      // edits and carries a 9 at place 200.
      late = settled(kb.write('currentKeyRect', next));
    }));
    const behind = settled(remap(2, 5));
    await settle();
    // The turn still holds after 9 seconds and is given up by 11, so the limit may lie anywhere
    // between them.
    await vi.advanceTimersByTimeAsync(9000);
    expect(memory(keyboard)).toEqual(before);
    await vi.advanceTimersByTimeAsync(2000);
    expect(await outer).toBe('StalledError');
    // The changes behind may set timers of their own, which would stand still on the faked clock.
    vi.useRealTimers();
    expect(await behind).toBe('done');
    await edit([], async () => {});
    expect(await late).toBe('Error');
    expect(memory(keyboard)).toEqual(before.toSpliced(3, 6, 0x10, 0, 4, 0x10, 0, 5));
  });

  test('for its keyboard or for its turn has all the time that it needs', async () => {
    // Waiting through `outside` is exempt from the limit that ends a stalled turn, so this one may
    // take 60 seconds and still be 'done'. The edit behind it waits just as long without being
    // given up.
    const slow = settled(edit([], () =>
      outside(new Promise((resolve) => {
        setTimeout(resolve, 60_000);
      }))));
    const behind = settled(remap(2, 5));
    await settle();
    await vi.advanceTimersByTimeAsync(59_000);
    expect(memory(keyboard)).toEqual(before);
    await vi.advanceTimersByTimeAsync(1000);
    vi.useRealTimers();
    expect([await slow, await behind]).toEqual(['done', 'done']);
  });
});
