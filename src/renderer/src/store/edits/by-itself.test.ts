/*
 * Runs changes of keys, travel and settings against virtual keyboards, disturbs them while they
 * are under way, and compares the bytes in the keyboard's own memory with what should be left
 * there. A test usually plugs a keyboard in, adds faults that delay, refuse or cut off a request,
 * starts a change without awaiting it, and watches the wire log until the chosen moment has come.
 * Then a hand, another profile, another program or a pulled cable steps in. What goes through
 * keyboard.change with a report is told to the program, while what is set directly in
 * keyboard.memory goes unheard. Faults have to be added before the request they concern, and a
 * pulled keyboard is opened again only after forgetLostSession.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { PlugInOptions, VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { turnKnob } from '../../../../../tests/support/byHand';
import { edits, open, page, plugIn, profiles, rack } from '../../../../../tests/support/deviceLayer';
import { changeSettings, changeToPreset, changeTravel, resetKeyboard, restoreTravel } from '@/store/device';
import { forgetLostSession, readKeyboard } from '@/store/session';
import { pause } from '@shared/promises';

// Only silence lasts so long, on a busy machine too.
page.areas.exchangeLimit.ms = 500;
/**
 * Each number selects a region of the keyboard's memory and is also the command that reads it, so
 * memory() and the faults share them. Writing has commands of its own, which the tests give as
 * plain numbers: 0x18 for the table of keys, 0x39 for the travel, 0x15 for the settings.
 */
const [WINDOWS, TRAVEL, PROFILE, RECORDS, SETTINGS] = [0x17, 0x38, 0x30, 0x3a, 0x14];
const MUTE = [0x20, 0xe2, 0];

/**
 * Turns a failure into the name of its error and a success into 'done'. Because the handler is
 * attached at once, a change can be left to fail while the test is busy elsewhere, without an
 * unhandled rejection.
 */
const settled = (result: Promise<unknown>) => result.then(() => 'done', (error: Error) => error.name);
/**
 * The bytes are copied, so a result kept as "before" or "there" does not follow later changes of
 * the memory.
 */
const memory = (keyboard: VirtualKeyboard, area = WINDOWS) => [...keyboard.memory.area(area)!];
/**
 * Counts from the beginning of the log and only for the table of keys. A test that has already
 * changed a key has those parts in the count, too.
 */
const writes = (keyboard: VirtualKeyboard) =>
  keyboard.wire.log().filter(({ from, hex }) => from === 'host' && hex.startsWith('0618')).length;
/**
 * Lets timers and messages get their turn. A loop that awaited only promises that are already
 * resolved would never leave the microtask queue, and what it waits for could not happen.
 */
const nextTask = () =>
  new Promise((resolve) => {
    setImmediate(resolve);
  });

/** The commands that went to it since. */
const askedSince = (since: number, { wire }: VirtualKeyboard) =>
  new Set(wire.log(since).filter(({ from }) => from === 'host').map(({ hex }) => hex.slice(2, 4)));
const ASK_RECEIVER = '55';

/** The second part of a table has just been sent. */
async function half(keyboard: VirtualKeyboard) {
  // Parts are numbered from 0 in the faults, so the second one is chunk 1. A fault that delays or
  // silences that chunk keeps the change at this point long enough for the test to step in.
  while (writes(keyboard) < 2) await nextTask();
}

/**
 * A key takes three bytes, so slot 18 is bytes 54 to 56. The whole table is handed over with only
 * these replaced, and it is built from the bytes that the job sees when its turn comes, not from
 * those at the time of the call.
 */
const remap = (slot: number, triplet: readonly number[]) => edits.edit(['currentKeyRect'], async (kb) => {
  await kb.write('currentKeyRect', kb.bytes('currentKeyRect').toSpliced(slot * 3, 3, ...triplet));
});

/**
 * Faults that must already be there while the keyboard is opened cannot be added through this:
 * such tests call plugIn and open themselves.
 */
async function start(options: Partial<PlugInOptions> = {}) {
  const keyboard = plugIn(options);
  await open(keyboard);
  return keyboard;
}

beforeEach(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

// Part of every test: whatever its own outcome, no keyboard on the rack may have noted a
// violation.
afterEach(() => {
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const one of rack.keyboards) one.unplug();
});

// Each round drags the slider of one key and turns a knob for another value of the same area at a
// different moment. Rounds that went wrong are collected, so a failure shows which ones they were.
test.each([
  { how: 'by cable', behindReceiver: false },
  { how: 'through the receiver', behindReceiver: true },
])('a knob that is turned while a slider is dragged, $how, stays where it is', async ({ behindReceiver }) => {
  const keyboard = await start({ behindReceiver });
  const lost: number[] = [];
  for (let round = 0; round < 30; round++) {
    const slide = changeTravel([round], { press: 100 + round });
    // Moves the turn through the course of the change: 0 tasks after its start in round 0, 11 in
    // round 1, up to 121 in round 11, and from 0 again in round 12.
    for (let task = 0; task < 11 * (round % 12); task++) await nextTask();
    // Byte 5 of a key's twelve, while the slider writes bytes 0 and 1. As 31 and 87 have no common
    // divisor, no key comes twice: round 1 gives key 31 and byte 377, round 3 gives key 6 and byte
    // 77. In round 29 it is key 29, the very one that is being dragged.
    const at = 12 * ((round * 31) % 87) + 5;
    const knob = turnKnob(keyboard, TRAVEL, 0x39, at, round + 1);
    await slide;
    if (!knob.wasMet && memory(keyboard, TRAVEL)[at] !== round + 1) lost.push(round);
    expect(memory(keyboard, TRAVEL)[12 * round]).toBe(100 + round);
  }
  expect(lost).toEqual([]);
});

/** While a change is being noted, a hand changes something on the keyboard, and the program hears of it. */
function turnWhileNoted(
  keyboard: VirtualKeyboard,
  name: 'keyTravelArea' | 'currentFunctionalAreaData',
  offset: number,
  bytes: number[],
) {
  // The original save is bound to its book because the replacement calls it as a plain function.
  // Only the next save is replaced, so the notes that follow are made as usual.
  const { book } = page.notes;
  const save = book.save.bind(book);
  const area = edits.activeConnection().area(name);
  vi.spyOn(book, 'save').mockImplementationOnce(async (record) => {
    keyboard.change(name === 'keyTravelArea' ? TRAVEL : SETTINGS, bytes, { offset, report: true });
    // The note is finished only when the program has dropped its copy. Without this wait the
    // change might go on before the report has arrived, and the test would not meet the moment it
    // is about. The area must be known beforehand, or the loop ends at once.
    while (area.isKnown()) await nextTask();
    return save(record);
  });
}

// Byte 5 belongs to key 0, and byte 36 is the first of key 3, as a key has twelve bytes of travel.
// The two changes share an area but no byte, so both have to survive.
test('a knob that is turned while a change is being noted stays where it is', async () => {
  const keyboard = await start();
  turnWhileNoted(keyboard, 'keyTravelArea', 5, [77]);
  await changeTravel([3], { press: 99 });
  expect([5, 36].map((at) => memory(keyboard, TRAVEL)[at])).toEqual([77, 99]);
});

test('a travel preset is not lost to a hand that turns the brightness knob while it is made, nor the brightness', async () => {
  const keyboard = await start();
  const before = memory(keyboard, SETTINGS);
  // The travel comes first: its job has not looked at the settings yet.
  turnWhileNoted(keyboard, 'currentFunctionalAreaData', 2, [1]);
  // The report makes the copy of the settings worthless before the second job uses it. The job has
  // to start from the new bytes: byte 2 from the hand and byte 58 from the preset must both be
  // there afterwards.
  expect(await settled(changeToPreset(2, []))).toBe('done');
  expect(memory(keyboard, SETTINGS)).toEqual(before.with(2, 1).with(58, 2));
});

// Values of several bytes, chosen so that a merge byte by byte would show. The travel begins at
// 150, which is [150, 0]; the hand sets 300, which is [0x2c, 1]; the program wants 200, which is
// [200, 0]. Writing only the byte that differs from 150 would leave [200, 1], which is 456 and
// wanted by nobody. With the colour, white turned blue by hand and yellow by the program would end
// as black.
test.each(
  [
    ['a travel', () => changeTravel([3], { press: 200 }), 'keyTravelArea', 36, [0x2c, 1], [200, 0]],
    // The settings come first.
    ['a factory travel', restoreTravel, 'keyTravelArea', 36, [0x2c, 1], [200, 0]],
    [
      'a colour',
      () => changeSettings({ colour: '#ffff00' }),
      'currentFunctionalAreaData',
      6,
      [0, 0, 255],
      [255, 255, 0],
    ],
  ] as const,
)('nobody gets half of %s and half of what a hand sets meanwhile', async (_, change, area, at, byHand, ours) => {
  const keyboard = await start();
  // The common starting point of the cases. The value the program wants must share a byte with it,
  // or there would be no byte that seems to need no writing.
  await changeTravel([3], { press: 150 });
  await changeSettings({ colour: '#ffffff' });
  turnWhileNoted(keyboard, area, at, [...byHand]);
  await change();
  expect(memory(keyboard, area === 'keyTravelArea' ? TRAVEL : SETTINGS).slice(at, at + ours.length)).toEqual(ours);
});

test('a key that one change sets twice has its last value, also where the keyboard reports something in between', async () => {
  const keyboard = await start();
  const before = memory(keyboard);
  // The second value is what the table held at the start. Whoever compared it with that state
  // alone would find nothing to write and leave the key mute. Forgetting the copy after each write
  // stands for the report in between, and must not hide what this change has already written.
  await edits.edit(['currentKeyRect'], async (kb) => {
    const original = kb.bytes('currentKeyRect').slice(54, 57);
    for (const triplet of [MUTE, original]) {
      await kb.write('currentKeyRect', kb.bytes('currentKeyRect').toSpliced(54, 3, ...triplet));
      edits.forgetCopies(kb.id, ['currentKeyRect']);
    }
  });
  expect(memory(keyboard)).toEqual(before);
});

test.each([['read', TRAVEL], ['written', 0x39]])(
  'a hand that does not leave a knob alone while the travel is %s keeps no change of it back',
  async (_what, command) => {
    const keyboard = await start();
    edits.forgetCopies(keyboard.path('command'), ['keyTravelArea']);
    keyboard.faults.add({ act: 'delay', command, ms: 1, times: 0 });
    const change = settled(changeTravel([3], { press: 99 }));
    // The hand goes on for 900 ms, less than the 20 rests of 100 ms that untilQuiet grants at
    // most. The value alternates between 0 and 1, so each turn really changes the byte, and 80 is
    // the last one, which has to stay.
    const end = performance.now() + 900;
    for (let turn = 0; performance.now() < end; turn = 1 - turn) {
      keyboard.change(TRAVEL, [turn], { offset: 5, report: true });
      await pause(1);
    }
    keyboard.change(TRAVEL, [80], { offset: 5, report: true });
    expect(await change).toBe('done');
    expect([5, 36].map((at) => memory(keyboard, TRAVEL)[at])).toEqual([80, 99]);
  },
);

// Here the reports do not end before the results are in. The change of the travel gives up with an
// error of its own, and the key behind it, which lies in another area, is still changed.
test('a broken knob that never rests keeps no key from being changed', async () => {
  const keyboard = await start();
  keyboard.faults.add({ act: 'delay', command: TRAVEL, ms: 1, times: 0 });
  const turning = setInterval(() => keyboard.change(TRAVEL, [7], { offset: 5, report: true }), 1);
  edits.forgetCopies(keyboard.path('command'), ['keyTravelArea']);
  const results = [changeTravel([3], { press: 99 }), remap(1, MUTE)].map(settled);
  expect(await Promise.all(results)).toEqual(['UnreadableError', 'done']);
  clearInterval(turning);
});

test.each([0, 3, 20])(
  'a keyboard that also reports what it is sent, %i ms later, is changed as any other, and its knobs stay',
  async (ms) => {
    const keyboard = await start();
    keyboard.faults.add({ act: 'report-writes', ms, times: 0 });
    const values = () => [5, 120].map((at) => memory(keyboard, TRAVEL)[at]);
    // The knob and the program set the same number in each round, at byte 5 and at byte 120, the
    // first of key 10. An echo of the program's own write must neither be taken for a hand nor
    // hide the real one.
    for (let value = 90; value < 94; value++) {
      keyboard.change(TRAVEL, [value], { offset: 5, report: true });
      expect(await settled(changeTravel([10], { press: value }))).toBe('done');
      expect(values()).toEqual([value, value]);
    }
    // What belongs to a part that it refuses is taken back.
    keyboard.faults.add({ act: 'refuse', command: 0x15, times: 4 });
    // The travel is accepted and the settings are refused. As both were written together, byte 120
    // has to go back from 99 to 93, while byte 5, which a hand has set, keeps its 93.
    const change = edits.edit(['keyTravelArea', 'currentFunctionalAreaData'], (kb) =>
      kb.writeTogether(
        ['keyTravelArea', kb.bytes('keyTravelArea').with(120, 99)],
        ['currentFunctionalAreaData', kb.bytes('currentFunctionalAreaData').with(9, 99)],
      ));
    expect(await settled(change)).toBe('NotTakenError');
    // The change can fail before everything is taken back, so the memory is looked at only when
    // nothing is being written any more.
    await expect.poll(edits.isWriting).toBe(false);
    expect(values()).toEqual([93, 93]);
    keyboard.faults.add({ act: 'unplug', command: 0x39, chunk: 4 });
    expect(await settled(changeTravel([10], { press: 99 }))).toBe('Error');
    // The cable was pulled after the part with byte 120 had arrived, so the 99 is still there. It
    // is taken back only when the keyboard is opened again.
    expect(values()).toEqual([93, 99]);
    await nextTask();
    forgetLostSession();
    keyboard.faults.add({ act: 'report-writes', ms, times: 0 });
    keyboard.plug();
    await open(keyboard);
    expect(values()).toEqual([93, 93]);
  },
);

describe('another profile chosen on the keyboard', () => {
  test.each(['another', 'the same'])('in the middle of a change: it fails, and %s table there stays', async (which) => {
    const keyboard = await start({ productId: 12913 });
    // Prepares the second profile unheard. In the case of another table, slot 18 there already
    // holds what the failing change wants: finding the wanted value is no proof that this change
    // has put it there, and it must not be taken back.
    keyboard.memory.switchProfile(1);
    if (which === 'another') keyboard.memory.area(WINDOWS)!.fill(7).set(MUTE, 54);
    const there = memory(keyboard);
    keyboard.memory.switchProfile(0);
    keyboard.faults.add({ act: 'delay', command: 0x18, chunk: 1, ms: 20 });
    const results = [remap(18, MUTE), remap(1, MUTE)].map(settled);
    await half(keyboard);
    keyboard.change(PROFILE, [1], { report: true });
    expect(await Promise.all(results)).toEqual(['OutdatedError', 'OutdatedError']);
    // No third part went out after the report. The next change then starts from the table of the
    // new profile and replaces only slot 2, bytes 6 to 8.
    expect([writes(keyboard), memory(keyboard)]).toEqual([2, there]);
    expect(await settled(remap(2, MUTE))).toBe('done');
    expect(memory(keyboard)).toEqual(there.toSpliced(6, 3, ...MUTE));
  });

  test('between two areas that belong together: no profile keeps a part of them', async () => {
    const keyboard = await start({ productId: 12913 });
    const both = () => [memory(keyboard), memory(keyboard, RECORDS)];
    // Reading after the choice lets the program learn what the profile holds. That is why profile
    // 1 is chosen a second time once its table has been filled: the sevens went in unheard.
    const choose = async (profile: number) => {
      keyboard.change(PROFILE, [profile], { report: true });
      await readKeyboard();
    };
    await choose(1);
    keyboard.memory.area(WINDOWS)!.fill(7);
    await choose(1);
    const there = both();
    await choose(0);
    const here = both();
    const change = settled(edits.edit(['currentKeyRect', 'advancedKeyMatrix'], (kb) =>
      kb.writeTogether(
        ['advancedKeyMatrix', kb.bytes('advancedKeyMatrix').fill(9)],
        ['currentKeyRect', kb.bytes('currentKeyRect').fill(9)],
      )));
    await half(keyboard);
    keyboard.change(PROFILE, [1], { report: true });
    expect(await change).toBe('OutdatedError');
    // An empty edit waits in the queue like any other. When it is through, so is what was queued
    // before it, also the taking back after a failure.
    await edits.edit([], async () => {});
    expect(both()).toEqual(there);
    // A look into profile 0 without telling the program: the half-made change is still there,
    // because it can only be taken back while that profile is in use. The switch back to 1
    // restores what the program believes before 0 is really chosen.
    keyboard.memory.switchProfile(0);
    expect(both()).not.toEqual(here);
    keyboard.memory.switchProfile(1);
    await choose(0);
    expect(both()).toEqual(here);
  });

  test('in the middle of a change that fails for another reason: no profile keeps a part of it', async () => {
    const keyboard = await start({ productId: 12913 });
    const choose = async (profile: number) => {
      keyboard.change(PROFILE, [profile], { report: true });
      await readKeyboard();
    };
    await choose(1);
    keyboard.memory.area(WINDOWS)!.fill(7);
    await choose(1);
    const there = memory(keyboard);
    await choose(0);
    const here = memory(keyboard);
    keyboard.faults.add({ act: 'delay', command: 0x18, chunk: 1, ms: 20 });
    keyboard.faults.add({ act: 'silent', command: 0x18, chunk: 3 });
    const change = settled(edits.edit(['currentKeyRect'], (kb) => kb.write('currentKeyRect', here.map(() => 9))));
    await half(keyboard);
    // The keyboard changes its profile but does not say so yet. The third and fourth parts
    // therefore land in profile 1, and both profiles have something to be put right: 1 from what
    // it held when it was last read, 0 from what it held before the change.
    keyboard.memory.switchProfile(1);
    while (writes(keyboard) < 4) await nextTask();
    keyboard.change(PROFILE, [1], { report: true });
    expect(await change).toBe('Error');
    await edits.edit([], async () => {});
    expect(memory(keyboard)).toEqual(there);
    await choose(0);
    await edits.edit([], async () => {});
    expect(memory(keyboard)).toEqual(here);
  });

  // One pass over the table takes five parts. Both counts lie beyond that, so the loop below ends
  // in the middle of taking back and not in the change itself.
  test.each([
    // The first reading only tells that the change is not whole.
    { what: 'is read', request: '0617', count: 6 },
    { what: 'is written', request: '0618', count: 7 },
  ])('while the area of a failed change $what to take it back: no profile keeps a part', async ({ request, count }) => {
    const keyboard = await start({ productId: 12913 });
    const choose = async (profile: number) => {
      keyboard.change(PROFILE, [profile], { report: true });
      await readKeyboard();
    };
    await choose(1);
    keyboard.memory.area(WINDOWS)!.fill(7);
    await choose(1);
    const there = memory(keyboard);
    await choose(0);
    const here = memory(keyboard);
    const since = keyboard.wire.log().length;
    const sent = () =>
      keyboard.wire.log(since).filter(({ from, hex }) => from === 'host' && hex.startsWith(request)).length;
    keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 4 });
    // The command is the second byte of a request, so '0617' gives 0x17. Slowing each of its
    // answers leaves time to switch between two parts.
    keyboard.faults.add({ act: 'delay', command: parseInt(request.slice(2, 4), 16), ms: 10, times: 0 });
    const change = settled(edits.edit(['currentKeyRect'], (kb) => kb.write('currentKeyRect', here.map(() => 9))));
    while (sent() < count) await nextTask();
    // From here until the report, at least one more request is sent that was meant for profile 0
    // but meets profile 1.
    keyboard.memory.switchProfile(1);
    // It tells a little later.
    while (sent() === count) await nextTask();
    keyboard.change(PROFILE, [1], { report: true });
    expect(await change).toBe('NotTakenError');
    await readKeyboard();
    expect(memory(keyboard)).toEqual(there);
    await choose(0);
    await edits.edit([], async () => {});
    expect(memory(keyboard)).toEqual(here);
  });

  test('that was not told whole when it was last in use, in the middle of a change: its keys go on to work', async () => {
    const keyboard = await start({ productId: 12913 });
    const choose = async (profile: number) => {
      keyboard.change(PROFILE, [profile], { report: true });
      await readKeyboard();
    };
    // Part of the table is missing from what the program knows of profile 1. If the change then
    // spills over into that profile, the gap must not be filled with invented bytes.
    keyboard.faults.add({ act: 'refuse', command: WINDOWS, chunk: 2, times: 0 });
    await choose(1);
    keyboard.faults.clear();
    const there = memory(keyboard);
    await choose(0);
    keyboard.faults.add({ act: 'delay', command: 0x18, chunk: 1, ms: 20 });
    const change = settled(remap(18, MUTE));
    await half(keyboard);
    keyboard.change(PROFILE, [1], { report: true });
    expect(await change).toBe('OutdatedError');
    await edits.edit([], async () => {});
    expect(memory(keyboard)).toEqual(there);
  });

  test('again and again, in the middle of each change: every value stays whole', async () => {
    const keyboard = await start({ productId: 12913 });
    const choose = (profile: number) => keyboard.change(PROFILE, [profile], { report: true });
    const values = () => [8, 14].map((slot) => memory(keyboard, TRAVEL).slice(12 * slot, 12 * slot + 2));
    // What is wanted in one profile has a byte in common with what the other one holds.
    const held = [0x0647, 0x0512];
    for (const profile of [1, 0]) {
      choose(profile);
      await readKeyboard();
      await changeTravel([8, 14], { press: held[profile] });
    }
    keyboard.faults.add({ act: 'delay', command: 0x39, ms: 2, times: 0 });
    for (let round = 0; round < 30; round++) {
      const { profile } = keyboard.memory;
      const since = keyboard.wire.log().length;
      const sent = () => keyboard.wire.log(since).filter(({ from, hex }) => from === 'host' && hex.startsWith('0639'));
      // The high byte is that of the other profile and the low byte is three times the round, at
      // most 87, so it never carries over. In round 1 profile 0 is to get 0x0503 while profile 1
      // holds 0x0512: the 5 there is no trace of this change. In round 6 the wanted value is
      // 0x0512 itself.
      const change = settled(changeTravel([8, 14], { press: (held[1 - profile] & 0xff00) + 3 * round }));
      // Switches after 2 to 10 parts. As 5 and 9 have no common divisor, nine rounds in a row go
      // through each of these numbers once.
      while (sent().length < 2 + (5 * round) % 9) await nextTask();
      choose(1 - profile);
      expect(await change).toBe('OutdatedError');
    }
    for (const profile of [1, 0, 1, 0]) {
      choose(profile);
      await readKeyboard();
      await edits.edit([], async () => {});
      const whole = [held[profile] & 0xff, held[profile] >> 8];
      expect(values()).toEqual([whole, whole]);
    }
  });

  test('keeps its travel from a slider that was moved for the last one, and takes what is meant for it', async () => {
    const keyboard = await start({ productId: 12913 });
    // Taken before the switch, so it stands for the profile the slider was shown for. An edit made
    // within withTarget is bound to it and fails once the generation has moved on; an edit made
    // without it goes to the profile in use.
    const last = edits.editTarget();
    keyboard.change(PROFILE, [1], { report: true });
    await expect.poll(() => edits.editTarget()!.generation).not.toBe(last!.generation);
    const held = memory(keyboard, TRAVEL);
    const move = (slot: number) => settled(changeTravel([slot], { press: 99 }));
    expect(await Promise.all([edits.withTarget(last, () => move(3)), move(4)])).toEqual(['OutdatedError', 'done']);
    expect(memory(keyboard, TRAVEL)).toEqual(held.toSpliced(48, 2, 99, 0));
  });

  test('while the keyboard still answers that it uses the last one: what was meant for that one fails', async () => {
    const keyboard = await start({ productId: 12913 });
    const target = edits.editTarget();
    const held = memory(keyboard);
    keyboard.faults.add({ act: 'delay', command: PROFILE, ms: 20 });
    // The question is under way while the keyboard switches, and its answer is held back. An
    // answer that still names the former profile must not undo what the report has told.
    const asked = edits.activeConnection().onboard.readProfile();
    while (!keyboard.wire.log(0).at(-1)!.hex.startsWith('0630')) await nextTask();
    keyboard.change(PROFILE, [1], { report: true });
    await asked;
    expect(await settled(edits.withTarget(target, () => remap(1, MUTE)))).toBe('OutdatedError');
    expect(memory(keyboard)).toEqual(held);
  });

  test('while the keyboard is asked for the one before: what was meant for that one fails', async () => {
    const keyboard = await start({ productId: 12913 });
    const { onboard } = edits.activeConnection();
    keyboard.change(PROFILE, [2], { report: true });
    await expect.poll(() => onboard.generation, { interval: 1 }).toBe(1);
    const change = settled(remap(1, MUTE));
    keyboard.change(PROFILE, [1], { report: true });
    expect(await change).toBe('OutdatedError');
    // In these tests, area 0x16 holds what the table of an untouched profile holds, so equality
    // means that nothing has been written here.
    expect(memory(keyboard)).toEqual(memory(keyboard, 0x16));
    expect(await settled(remap(2, MUTE))).toBe('done');
  });

  // Whether the profile can be asked decides only how the change fails. If the very first part of
  // the answer is refused, it is unknown which profile is in use, and the tables count as
  // unreadable; otherwise the change is outdated. Nothing is written in any of the cases.
  test.each([
    { refused: undefined, outcome: 'OutdatedError' },
    { refused: 1, outcome: 'OutdatedError' },
    { refused: 0, outcome: 'UnreadableError' },
  ])(
    'while the tables are read for a change that was meant for the last one: $outcome',
    async ({ refused, outcome }) => {
      const keyboard = await start({ productId: 12913 });
      const held = memory(keyboard);
      edits.forgetCopies(keyboard.path('command'), ['currentKeyRect']);
      if (refused !== undefined) keyboard.faults.add({ act: 'refuse', command: PROFILE, chunk: refused, times: 0 });
      keyboard.faults.add({ act: 'delay', command: WINDOWS, chunk: 1, ms: 20 });
      const change = settled(remap(1, MUTE));
      while (!keyboard.wire.log(0).at(-1)!.hex.startsWith('061738')) await nextTask();
      keyboard.change(PROFILE, [1], { report: true });
      expect(await change).toBe(outcome);
      expect(memory(keyboard)).toEqual(held);
    },
  );

  // The refusal is there before the keyboard is opened, so its profile is never known. A report
  // still raises the generation, and a change made after that must not wait for an answer that
  // will not come.
  test('on one that never tells its profile: what is changed then is made', async () => {
    const keyboard = plugIn({ productId: 12913 });
    keyboard.faults.add({ act: 'refuse', command: PROFILE, times: 0 });
    await open(keyboard);
    keyboard.change(PROFILE, [1], { report: true });
    await expect.poll(() => edits.editTarget()!.generation).toBe(1);
    expect(await settled(remap(1, MUTE))).toBe('done');
  });

  test('can show before the keyboard says so: it keeps its own keys, and is another one only once', async () => {
    const keyboard = await start({ productId: 12913 });
    const { onboard } = edits.activeConnection();
    keyboard.memory.switchProfile(1);
    const there = memory(keyboard).fill(7);
    keyboard.memory.area(WINDOWS)!.set(there);
    await onboard.readProfile();
    // The generation grows when the switch is found by asking, and again with the belated report.
    // Only wasReplaced tells whether the profile is a different one: true since generation 0,
    // false since generation 1, as the report named the same profile.
    expect([await onboard.wasReplaced(0), onboard.generation]).toEqual([true, 1]);
    await remap(2, MUTE);
    expect(memory(keyboard)).toEqual(there.toSpliced(6, 3, ...MUTE));
    keyboard.change(PROFILE, [1], { report: true });
    await expect.poll(() => onboard.generation).toBe(2);
    expect(await onboard.wasReplaced(1)).toBe(false);
  });

  test('by the program tells so late, and stops no change behind it', async () => {
    const keyboard = await start({ productId: 12913, timing: { answer: 0, patience: 40, report: 5 } });
    // The program chooses the profile itself, and the report of it arrives while the two changes
    // behind it are being made. Had it counted as a choice by hand, they would have failed as
    // outdated. Both keys must be on the table of profile 1.
    const chosen = edits.edit([], (kb) => kb.setOnboardIndexOnly([1]));
    keyboard.faults.add({ act: 'delay', command: 0x18, chunk: 1, ms: 20 });
    expect(await Promise.all([chosen, remap(18, MUTE), remap(1, MUTE)].map(settled))).toEqual(['done', 'done', 'done']);
    expect(memory(keyboard)).toEqual(memory(keyboard, 0x16).toSpliced(54, 3, ...MUTE).toSpliced(3, 3, ...MUTE));
  });
});

test('a reset by hand in the middle of a change leaves no half of the old settings', async () => {
  const keyboard = await start();
  await remap(1, MUTE);
  const change = edits.edit(['currentKeyRect'], async (kb) => {
    // Computed from the table before the reset. Written afterwards, it would bring the old slot 1
    // back, so the write has to fail as a whole and the table stays as the reset left it.
    const next = kb.bytes('currentKeyRect').toSpliced(54, 3, ...MUTE);
    keyboard.memory.reset();
    edits.forgetCopies(kb.id);
    await kb.write('currentKeyRect', next);
  });
  expect(await settled(change)).toBe('OutdatedError');
  expect(memory(keyboard)).toEqual(memory(keyboard, 0x16));
});

test('what was read while a write went over it is not the ground for the next one', async () => {
  const keyboard = await start();
  const before = memory(keyboard);
  // The write begins behind the first part of the reading and ends before the last; the next reading takes longer still.
  keyboard.faults.add({ act: 'delay', command: WINDOWS, chunk: 1, ms: 20 });
  for (const chunk of [3, 4]) keyboard.faults.add({ act: 'refuse', command: WINDOWS, chunk });
  keyboard.faults.add({ act: 'delay', command: WINDOWS, chunk: 0, after: 1, ms: 20 });
  const reading = edits.activeConnection().area('currentKeyRect').read();
  // The reading began before this write, so some of its bytes may be older. If it became the copy,
  // the next change would start from a table without slot 1 and write the old key back; hence both
  // slots are expected.
  await remap(1, MUTE);
  await remap(2, MUTE);
  await reading;
  expect(memory(keyboard)).toEqual(before.toSpliced(3, 6, ...MUTE, ...MUTE));
});

test('an answer that comes too late is not taken for the next one', async () => {
  const keyboard = await start();
  keyboard.faults.add({ act: 'late', command: TRAVEL, chunk: 0 });
  expect(await settled(edits.activeConnection().area('keyTravelArea').read())).toBe('Error');
  // The late answer still carries the old byte 5. Taken for the answer to the next request, it
  // would be written back over the 77.
  keyboard.change(TRAVEL, [77], { offset: 5, report: true });
  await changeTravel([3], { press: 99 });
  expect(memory(keyboard, TRAVEL)[5]).toBe(77);
});

test.each([
  { without: 'a second interface', syncInterface: false },
  { without: 'a cable', behindReceiver: true },
])(
  'a keyboard that may change unheard, without $without, is read before it is written',
  async ({ without: _, ...options }) => {
    const keyboard = await start({ productId: 12913, ...options });
    await remap(1, MUTE);
    // Nothing tells the program of this switch. A change built on its copy would put the table of
    // the first profile, with slot 1 muted, into the second one; a fresh reading finds the sevens
    // and adds only slot 2.
    keyboard.memory.switchProfile(1);
    keyboard.memory.area(WINDOWS)!.fill(7);
    await remap(2, MUTE);
    expect(memory(keyboard)).toEqual(memory(keyboard).fill(7).toSpliced(6, 3, ...MUTE));
  },
);

test('what another program has changed stays: the areas are read again once this window has lost the focus', async () => {
  const keyboard = await start();
  const before = memory(keyboard);
  await remap(1, MUTE);
  keyboard.memory.area(WINDOWS)!.set(MUTE, 6);
  // The user can only have used another program after leaving this window, so the loss of focus
  // makes the copies doubtful. The key set at slot 2 then survives the change of slot 3.
  window.dispatchEvent(new Event('blur'));
  await remap(3, MUTE);
  expect(memory(keyboard)).toEqual(before.toSpliced(3, 9, ...MUTE, ...MUTE, ...MUTE));
  const since = keyboard.wire.log().length;
  await remap(4, MUTE);
  const sent = keyboard.wire.log(since).filter(({ from }) => from === 'host').map(({ hex }) => hex.slice(0, 4));
  // Five parts are written and nothing is read: as the window has not been left again, the copy
  // still counts.
  expect(sent).toEqual(['0618', '0618', '0618', '0618', '0618']);
});

test('what another program changes while the keyboard is being read stays, too', async () => {
  const keyboard = await start();
  const mac = 0x26;
  const macTable = edits.activeConnection().area('macCurrentKeyRect');
  keyboard.faults.add({ act: 'delay', command: mac, chunk: 1, ms: 40 });
  const reading = macTable.read();
  while (!keyboard.wire.log().at(-1)!.hex.startsWith('0626')) await nextTask();
  keyboard.memory.area(mac)!.set([77], 8);
  // The window is left while the reading is under way, so its result must not count as fresh,
  // although it arrives later. The edit has to read the table again to keep byte 8.
  window.dispatchEvent(new Event('blur'));
  await edits.edit(
    ['currentFnKeyRect', 'macCurrentKeyRect'],
    (kb) => kb.write('macCurrentKeyRect', kb.bytes('macCurrentKeyRect').with(41, 99)),
  );
  await reading;
  expect([8, 41].map((at) => memory(keyboard, mac)[at])).toEqual([77, 99]);
});

test('who changes a keyboard that sleeps behind its receiver hears so at once', async () => {
  const keyboard = await start({ behindReceiver: true });
  keyboard.faults.add({ act: 'asleep', times: 0 });
  const since = keyboard.wire.log().length;
  // The receiver is asked before anything is sent to the keyboard. A sleeping one is therefore
  // noticed without waiting for an answer, and nothing of the change has been written.
  expect(await settled(remap(1, MUTE))).toBe('Refusal');
  expect([...askedSince(since, keyboard)]).toEqual([ASK_RECEIVER]);
});

test('who changes a keyboard whose receiver is pulled just then is not told to wake it', async () => {
  const keyboard = await start({ behindReceiver: true });
  keyboard.faults.add({ act: 'unplug', command: 0x18 });
  expect(await settled(remap(1, MUTE))).toBe('Error');
});

describe('a keyboard that fell asleep behind its receiver in the middle of a change', () => {
  let keyboard: VirtualKeyboard;
  let before: number[];

  // Leaves each test with a keyboard that has the first part of a change and then sleeps. The
  // delay leaves time to add the sleep between two parts, and the last check makes sure that there
  // is really something to put right.
  beforeEach(async () => {
    keyboard = await start({ behindReceiver: true });
    before = memory(keyboard);
    keyboard.faults.add({ act: 'delay', command: 0x18, chunk: 1, ms: 20 });
    const change = settled(
      edits.edit(
        ['currentKeyRect'],
        (kb) => kb.write('currentKeyRect', before.toSpliced(0, 9, ...MUTE, ...MUTE, ...MUTE)),
      ),
    );
    await half(keyboard);
    keyboard.faults.add({ act: 'asleep', times: 0 });
    expect(await change).toBe('Refusal');
    expect(memory(keyboard)).not.toEqual(before);
  });

  test('is put right when it wakes', async () => {
    // The queue asks once behind the change, in vain.
    while (edits.isWriting()) await nextTask();
    // Woken earlier, the keyboard might be put right by that first try. So the queue must be idle,
    // and the program has to notice the waking by itself, for which it gets up to five seconds.
    keyboard.faults.wake();
    await expect.poll(() => memory(keyboard), { timeout: 5000 }).toEqual(before);
  });

  test('keeps nobody from another keyboard, and is put right when it is opened again', async () => {
    const since = keyboard.wire.log().length;
    await open(plugIn());
    expect([...askedSince(since, keyboard)]).toEqual([ASK_RECEIVER]);
    keyboard.faults.wake();
    await open(keyboard);
    expect(memory(keyboard)).toEqual(before);
  });
});

test('a cable pulled while the keyboard is still being recognised leaves no half key either', async () => {
  const serial = '0102030405ab';
  const keyboard = await start({ serial });
  const before = memory(keyboard);
  const connection = edits.activeConnection();
  keyboard.faults.add({ act: 'silent', command: 0x18, chunk: 1 });
  const change = settled(remap(18, MUTE));
  await half(keyboard);
  keyboard.unplug();
  while (connection.isOpen()) await nextTask();
  // The serial number becomes known only after the connection has closed. The failure must still
  // be found under it when the keyboard comes back.
  await settled(edits.repair(connection, serial));
  expect(await change).toBe('Error');
  forgetLostSession();
  keyboard.plug();
  await open(keyboard);
  expect(memory(keyboard)).toEqual(before);
});

test('nor does one that is pulled before it has told its serial number and its profile', async () => {
  const serial = '0102030405ad';
  const keyboard = plugIn({ serial });
  // Neither the serial number nor the profile is known when the change fails, so what was noted
  // then has to be enough to recognise the keyboard later.
  keyboard.faults.add({ act: 'silent', command: 0x22, times: 2 });
  keyboard.faults.add({ act: 'refuse', command: PROFILE, times: 0 });
  await open(keyboard);
  const before = memory(keyboard);
  keyboard.faults.add({ act: 'unplug', command: 0x18, chunk: 2 });
  expect(await settled(remap(18, MUTE))).toBe('Error');
  expect(memory(keyboard)).not.toEqual(before);
  keyboard.faults.clear();
  await nextTask();
  forgetLostSession();
  keyboard.plug();
  await open(keyboard);
  expect(memory(keyboard)).toEqual(before);
});

test('what was meant before a pulled cable does not reach the keyboard that is back', async () => {
  const keyboard = await start({});
  const before = memory(keyboard);
  const target = edits.editTarget();
  keyboard.unplug();
  await nextTask();
  forgetLostSession();
  keyboard.plug();
  await open(keyboard);
  // The target belongs to the session before the cable was pulled. It is the same keyboard with
  // the same contents, and still the change must fail, as the user meant it for what was shown
  // then.
  expect(await edits.withTarget(target, () => settled(remap(18, MUTE)))).toBe('OutdatedError');
  expect(memory(keyboard)).toEqual(before);
});

// With a serial number the keyboard is recognised even if a byte has changed meanwhile. Without
// one, only its contents can speak for it, so those cases leave them as they were.
test.each([
  { place: 'another place, with its serial number', serial: '0102030405AA', newPath: true, byHand: 77 },
  { place: 'the same place, without one', serial: '', newPath: false, byHand: undefined },
  { place: 'another place, without one', serial: '', newPath: true, byHand: undefined },
])('a cable pulled between two parts leaves no half key, once the keyboard is back at $place', async (how) => {
  const { serial, newPath, byHand } = how;
  const keyboard = await start({ serial });
  const before = memory(keyboard);
  keyboard.faults.add({ act: 'silent', command: 0x18, chunk: 1, times: 0 });
  const change = settled(remap(18, MUTE));
  await half(keyboard);
  // A part carries 56 bytes, and slot 18 takes bytes 54 to 56. Two of its bytes are in the first
  // part and the third is in the second, which was not accepted: the key is half new.
  expect(memory(keyboard)).toEqual(before.toSpliced(54, 2, ...MUTE.slice(0, 2)));
  keyboard.unplug();
  expect(await change).toBe('Error');
  keyboard.faults.clear();
  await nextTask();
  forgetLostSession();
  // The serial number tells that it is the same keyboard, whatever a hand has changed, also before it tells its profile.
  if (byHand) {
    before[200] = keyboard.memory.area(WINDOWS)![200] = byHand;
    keyboard.faults.add({ act: 'refuse', command: PROFILE, times: 2 });
  }
  keyboard.plug({ newPath });
  await open(keyboard);
  expect(memory(keyboard)).toEqual(before);
  // Made again, it is no rest of a failure.
  await remap(18, MUTE);
  await readKeyboard();
  expect(memory(keyboard)).toEqual(before.toSpliced(54, 3, ...MUTE));
});

// A change on some other keyboard must not use up the note of the failure. An equal one without a
// serial number cannot be told from the first, and the same key set there would count as the
// change made again, so that case changes the travel instead.
test.each([
  { which: 'another one', former: '0102030405a1', serial: '0102030405a2' },
  { which: 'one without a serial number', former: '0102030405a3', serial: '' },
  { which: 'one with a serial number', former: '', serial: '0102030405a5' },
  { which: 'the travel of an equal one', former: '', serial: '', isTravel: true },
  { which: 'one of another model', former: '', serial: '', productId: 12737 },
])('a half key is still taken back when $which was changed meanwhile', async ({ former, isTravel, ...other }) => {
  const keyboard = await start({ serial: former });
  const before = memory(keyboard);
  keyboard.faults.add({ act: 'silent', command: 0x18, chunk: 1, times: 0 });
  const change = settled(remap(18, MUTE));
  await half(keyboard);
  keyboard.unplug();
  expect(await change).toBe('Error');
  keyboard.faults.clear();
  await nextTask();
  forgetLostSession();
  await start(other);
  await (isTravel ? changeTravel([3], { press: 99 }) : remap(18, MUTE));
  keyboard.plug();
  await open(keyboard);
  expect(memory(keyboard)).toEqual(before);
});

test('a change that is under way while its keyboard is recognised is no rest of an earlier run', async () => {
  const serial = '0102030405a4';
  const keyboard = await start({ serial });
  const before = memory(keyboard);
  keyboard.faults.add({ act: 'delay', command: 0x18, chunk: 1, ms: 20 });
  const change = remap(18, MUTE);
  await half(keyboard);
  // Recognising a keyboard looks for changes that were never finished. The one that is being
  // written is noted just like those and must be left alone, or its first part would be taken back
  // under it.
  await edits.repair(edits.activeConnection(), serial);
  await change;
  await edits.edit([], async () => {});
  expect(memory(keyboard)).toEqual(before.toSpliced(54, 3, ...MUTE));
});

test.each([
  { who: 'neither has a serial number', serial: '' },
  { who: 'the first did not tell its serial number', serial: '0102030405ae' },
])('what failed on one keyboard takes nothing from the next one in its place: $who', async ({ serial }) => {
  const keyboard = plugIn({ serial });
  if (serial) keyboard.faults.add({ act: 'silent', command: 0x22, times: 2 });
  await open(keyboard);
  keyboard.faults.add({ act: 'unplug', command: 0x18, chunk: 2 });
  expect(await settled(remap(18, MUTE))).toBe('Error');
  await nextTask();
  forgetLostSession();
  // A different table in which slot 18 happens to hold what the failed change wanted. One matching
  // key does not make it the same keyboard, so nothing may be taken back.
  keyboard.memory.area(WINDOWS)!.fill(7).set(MUTE, 54);
  const there = memory(keyboard);
  keyboard.plug();
  await open(keyboard);
  expect(memory(keyboard)).toEqual(there);
});

test('a key that failed on one keyboard stays on another model where the player had set the same', async () => {
  const keyboard = await start({ serial: '' });
  keyboard.faults.add({ act: 'unplug', command: 0x18, chunk: 2 });
  expect(await settled(remap(18, MUTE))).toBe('Error');
  await nextTask();
  forgetLostSession();
  const other = plugIn({ productId: 12819, serial: '' });
  other.memory.area(WINDOWS)!.set(MUTE, 54);
  const there = memory(other);
  await open(other);
  expect(memory(other)).toEqual(there);
});

// The later value shares a byte with the failed one. For the travel, 150 is [150, 0], the failed
// 300 is [0x2c, 1], and 310, set elsewhere, is [0x36, 1]. Taking back just the byte that matches
// would turn 310 into [0x36, 0], which is 54. A value must be compared and taken back as a whole.
test.each(
  [
    ['key', () => remap(18, MUTE), 0x18, WINDOWS, 54, [0x20, 0xe9, 0]],
    ['travel', () => changeTravel([3], { press: 300 }), 0x39, TRAVEL, 36, [0x36, 1]],
    ['colour', () => changeSettings({ colour: '#ffff00' }), 0x15, SETTINGS, 6, [0, 255, 0]],
  ] as const,
)('a %s that fails by a pulled cable takes nothing from the one that is then set elsewhere', async (
  _what,
  change,
  command,
  area,
  at,
  elsewhere,
) => {
  const keyboard = await start({ serial: '0102030405b1' });
  await changeTravel([3], { press: 150 });
  await changeSettings({ colour: '#ffffff' });
  keyboard.faults.add({ act: 'unplug', command, chunk: area === SETTINGS ? 1 : 4 });
  expect(await settled(change())).toBe('Error');
  // Makes sure that the value set elsewhere is not there already, as the case would then show
  // nothing.
  expect(memory(keyboard, area).slice(at, at + elsewhere.length)).not.toEqual(elsewhere);
  await nextTask();
  forgetLostSession();
  keyboard.memory.area(area)!.set(elsewhere, at);
  keyboard.plug();
  await open(keyboard);
  await edits.edit([], async () => {});
  expect(memory(keyboard, area).slice(at, at + elsewhere.length)).toEqual(elsewhere);
});

// Each case prepares the keyboard and returns the change that is cut off, and, where it differs,
// the one that later reaches the same state. The factory key is set singly at first and then by a
// reset of everything, so it is the outcome that counts and not the way to it.
test.each<[string, (keyboard: VirtualKeyboard) => Promise<(() => Promise<unknown>)[]>]>([
  ['A key', async () => [() => remap(18, MUTE)]],
  ['A profile', async () => {
    await remap(18, MUTE);
    const { createProfile, switchTo } = profiles.useProfileStore.getState();
    const other = (await createProfile())!;
    return [() => switchTo(other.id)];
  }],
  ['The factory key', async (keyboard) => {
    const factory = memory(keyboard).slice(54, 57);
    await remap(18, MUTE);
    return [() => remap(18, factory), resetKeyboard];
  }],
])('%s that a pulled cable kept back, and that was then set in another place, is no rest of a failure', async (
  _what,
  prepare,
) => {
  const keyboard = await start({ serial: '' });
  const [change, changeAgain = change] = await prepare(keyboard);
  const moveTo = async (newPath: boolean) => {
    keyboard.unplug();
    await nextTask();
    forgetLostSession();
    keyboard.plug({ newPath });
    await open(keyboard);
  };
  keyboard.faults.add({ act: 'unplug', command: 0x18 });
  expect(await settled(change())).toBe('Error');
  // The failure was noted for the first place. In the second place the change succeeds, and the
  // move back must not find the old note and undo what was made on purpose.
  await moveTo(true);
  await changeAgain();
  const made = memory(keyboard);
  await moveTo(false);
  expect(memory(keyboard)).toEqual(made);
});
