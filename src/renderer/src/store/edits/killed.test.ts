/*
 * Cuts the program off at a chosen point of a change and checks what its next run makes of
 * keyboard and profile. `start` opens a virtual keyboard and keeps its bytes in `before`; `killAt`
 * leaves one part of a write unanswered, kills the page there and puts its successor into `page`.
 * Opening the keyboard again then works through the notes, and the tests compare its memory with
 * the stored profile. `page` lives on from test to test, so mocks on a page that is not killed
 * have to be restored and added notes cleared.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { PlugInOptions, VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { page as first, plugIn, rack } from '../../../../../tests/support/deviceLayer';

const AREAS = [0x17, 0x38, 0x1b, 0x3a];
/**
 * The result follows the order of `AREAS`: index 0 is `currentKeyRect`, 1 is `keyTravelArea` and 3
 * is `advancedKeyMatrix`. The spread makes a snapshot, which later writes to the keyboard's memory
 * do not alter.
 */
const held = ({ memory }: VirtualKeyboard) => AREAS.map((area) => [...memory.area(area)!]);
/**
 * Reads the first profile, which need not be the active one; tests that may end on another look up
 * `activeProfileId`. After a kill this reads the store of the new run, as `page` is looked up at
 * each call.
 */
const stored = () => page.profiles.useProfileStore.getState().profiles[0].data;

let page = first;
let keyboard: VirtualKeyboard;
let before: number[][];

async function start(options: Partial<PlugInOptions> = {}) {
  keyboard = plugIn(options);
  await page.run(() => page.open(keyboard));
  // Taken after opening, so that anything written by the opening itself does not count as part of
  // a change.
  before = held(keyboard);
}

/** The program ends while this part of a write is on its way, and is started again. */
async function killAt(command: number, chunk: number, act: () => unknown) {
  // The packet to wait for begins with 06, the command and the byte offset in 16 bits, low byte
  // first on a little-endian machine. Command 0x18 with chunk 3 has the offset 168, or 0xa8, hence
  // `0618a800`. The command is not padded, so it needs two hex digits.
  const part = `06${command.toString(16)}${Buffer.from(Uint16Array.of(56 * chunk).buffer).toString('hex')}`;
  const hasCome = () => keyboard.wire.log(since).some(({ from, hex }) => from === 'host' && hex.startsWith(part));
  // Must be read before `act` runs: equal packets of earlier writes are then left out of the
  // search.
  const since = keyboard.wire.log().length;
  keyboard.faults.add({ act: 'silent', command, chunk });
  // The unanswered exchange has to outlast the poll of 10 seconds below. If it gave up first, the
  // write would fail in the ordinary way instead of being cut off.
  page.areas.exchangeLimit.ms = 20_000;
  void page.run(act);
  await expect.poll(hasCome, { interval: 1, timeout: 10_000 }).toBe(true);
  page = await page.kill();
  // Proves that the kill left a trace. Had nothing been written yet, a later comparison with
  // `before` would pass without any repair.
  expect(held(keyboard)).not.toEqual(before);
}

/**
 * Fills two areas that have to change together, the records with 9 and the keys with 7. The kill
 * points below count on the records (0x3b) being sent before the keys (0x18).
 */
const bind = () =>
  page.edits.edit(['advancedKeyMatrix', 'currentKeyRect'], (kb) =>
    kb.writeTogether(
      ['advancedKeyMatrix', kb.bytes('advancedKeyMatrix').fill(9)],
      ['currentKeyRect', kb.bytes('currentKeyRect').fill(7)],
    ));

beforeEach(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

afterEach(() => {
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const one of rack.keyboards) one.unplug();
});

test.each([
  ['fails', () => Promise.reject(new Error('full'))],
  ['never ends', () => new Promise<void>(() => {})],
])('a note that %s keeps no change back', async (_what, save) => {
  await start({ serial: '0000000000ac' });
  const saving = vi.spyOn(page.notes.book, 'save').mockImplementation(save);
  await page.run(bind);
  expect(held(keyboard)[0][0]).toBe(7);
  // Without this, the test would also pass if no note had been attempted.
  expect(saving).toHaveBeenCalled();
  saving.mockRestore();
});

test.each([
  { changes: [] },
  { keyboard: { id: 'here' } },
  { keyboard: { id: 'here', serial: '0000000000ad' }, changes: [{ area: 'currentKeyRect' }] },
  { keyboard: { id: 'here', serial: '0000000000ad' }, changes: [{ area: 'unheardOf', before: [1], after: [2] }] },
])('a damaged note keeps no keyboard from its profiles and changes: %j', async (record) => {
  // The note has to be there before `start`, since opening the keyboard is what reads it. The cast
  // lets records through that lack required fields.
  await page.notes.book.turns.add({ run: 0, ...record } as never);
  await start({ serial: '0000000000ad' });
  await page.run(bind);
  expect(stored().keymap.currentKeyRect).toEqual(held(keyboard)[0]);
  expect(held(keyboard)[0][0]).toBe(7);
  await page.notes.book.turns.clear();
});

test('notes that can not be read keep no keyboard from its profiles', async () => {
  const reading = vi.spyOn(page.notes.book.turns, 'toArray').mockRejectedValue(new Error('damaged'));
  await start({ serial: '0000000000b4' });
  expect(stored().keymap.currentKeyRect).toEqual(held(keyboard)[0]);
  expect(reading).toHaveBeenCalled();
  reading.mockRestore();
});

describe('a program that is killed in the middle of a change', () => {
  // The three points are: amid the records, after them but before the keys are done, and deep in
  // the keys. `%i` prints decimals, so 0x3b appears as 59 in the test's name.
  test.each([[0x3b, 2], [0x18, 0], [0x18, 3]])('takes it back whole: at %i, part %i', async (command, chunk) => {
    await start({ serial: '0000000000aa' });
    await killAt(command, chunk, bind);
    await page.run(() => page.open(keyboard));
    expect(held(keyboard)).toEqual(before);
    expect(stored().keymap.currentKeyRect).toEqual(before[0]);
  });

  test('takes it back whole also where the keyboard would not tell the end of an area then', async () => {
    await start({ serial: '' });
    // Without its copy, the next change has to read this area anew and so runs into the refusals
    // set up below.
    page.edits.forgetCopies(keyboard.path('command'), ['advancedKeyMatrix']);
    // Index of the last part of 56 bytes. The 1 matters for whole multiples: 112 bytes give 1, the
    // second part, while 113 give 2.
    const end = Math.floor((keyboard.memory.area(0x3a)!.length - 1) / 56);
    keyboard.faults.add({ act: 'refuse', command: 0x3a, chunk: end, times: 2 });
    await killAt(0x18, 0, bind);
    await page.run(() => page.open(keyboard));
    expect(held(keyboard)).toEqual(before);
  });

  test.each([
    ['gives the profile what was done, but not saved there', '0000000000ab'],
    ['so it does without a serial number, also when another program has changed something since', ''],
  ])('%s', async (_what, serial) => {
    await start({ serial });
    // The profile can't be saved, so after the kill only the note still tells of the change.
    const saving = vi.spyOn(page.database.db.deviceProfiles, 'put').mockRejectedValue(new Error('full'));
    await page.run(bind);
    page = await page.kill();
    saving.mockRestore();
    const [keys, , , records] = held(keyboard);
    expect([keys[0], records[0]]).toEqual([7, 9]);
    // Set after `keys` was copied, so the profile is expected to get the 7 that the change wrote
    // here, not this 77.
    if (!serial) keyboard.memory.area(0x17)![200] = 77;
    await page.run(() => page.open(keyboard));
    expect(stored()).toMatchObject({ advancedKeyMatrix: records, keymap: { currentKeyRect: keys } });
  });

  test('gives it all that was done, also where only what it holds tells which keyboard it is', async () => {
    await start({ serial: '' });
    const saving = vi.spyOn(page.database.db.deviceProfiles, 'put').mockRejectedValue(new Error('full'));
    // Two separate changes of one area: both keys must arrive, so taking up only the last change
    // would not do.
    for (const key of [6, 12])
      await page.run(() =>
        page.edits.edit(
          ['macCurrentKeyRect'],
          (kb) => kb.write('macCurrentKeyRect', kb.bytes('macCurrentKeyRect').with(key, 99)),
        )
      );
    page = await page.kill();
    saving.mockRestore();
    keyboard.unplug();
    keyboard.plug({ newPath: true });
    await page.run(() => page.open(keyboard));
    expect([6, 12].map((key) => stored().keymap.macCurrentKeyRect[key])).toEqual([99, 99]);
  });

  test('gives it that once: what is chosen since stays in the profile, however long that can not be saved', async () => {
    await start({ serial: '0000000000b0' });
    // Mocks the page that is current when called, hence the second call after the kill.
    const fill = () => vi.spyOn(page.database.db.deviceProfiles, 'put').mockRejectedValue(new Error('full'));
    const choose = (byte: number) =>
      page.edits.edit(['currentKeyRect'], (kb) => kb.write('currentKeyRect', kb.bytes('currentKeyRect').with(0, byte)));
    fill();
    await page.run(() => choose(7));
    page = await page.kill();
    const full = fill();
    await page.run(async () => {
      await page.open(keyboard);
      await choose(8);
      await page.session.readKeyboard();
      full.mockRestore();
      // Saving works again by now. If the leftover change were given once more, its 7 would
      // replace the 8 chosen since.
      await page.session.readKeyboard();
    });
    expect(stored().keymap.currentKeyRect[0]).toBe(8);
  });

  // In both cases an earlier change is followed by one that succeeds. In the first, part 1 of the
  // keys is refused once and the second `bind` goes through; in the second, the keys end as 5 in
  // another profile. Undoing or handing over the earlier change would spoil the later one.
  test.each<[string, string, () => Promise<unknown>]>([
    ['had failed before it was made', '0000000000b1', async () => {
      keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 1 });
      await bind().catch(() => {});
      await bind();
    }],
    ['was made behind a switch of profiles', '0000000000b2', async () => {
      const store = page.profiles.useProfileStore.getState();
      const second = (await store.createProfile())!;
      await bind();
      await store.switchTo(second.id);
      await page.edits.edit(['currentKeyRect'], (kb) => kb.write('currentKeyRect', kb.bytes('currentKeyRect').fill(5)));
    }],
  ])('leaves a change that %s, on the keyboard and in its profile', async (_what, serial, act) => {
    await start({ serial });
    await page.run(act);
    const made = held(keyboard);
    page = await page.kill();
    await page.run(() => page.open(keyboard));
    const { profiles, activeProfileId } = page.profiles.useProfileStore.getState();
    const { data } = profiles.find(({ id }) => id === activeProfileId)!;
    expect([held(keyboard), data.keymap.currentKeyRect]).toEqual([made, made[0]]);
  });

  test.each([[0x18, 2], [0x3b, 0], [0x1a, 1], [0x12, 0], [0x3a, 1]])(
    'leaves one whole profile, which is the one in use: switched at %i, part %i',
    async (command, chunk) => {
      await start({ serial: `0000000001${command}` });
      const store = () => page.profiles.useProfileStore.getState();
      const second = (await page.run(() => store().createProfile()))!;
      await page.run(bind);
      // Taken anew, because `killAt` must see a difference made by the switch and not by `bind`.
      before = held(keyboard);
      // The program may also end before the note is struck out.
      const { book } = page.notes;
      // Bound before the spy is set, or the mock would call itself.
      const save = book.save.bind(book);
      // Notes with changes are saved as usual; one with an empty list is dropped, so the earlier
      // note stays in the book.
      vi.spyOn(book, 'save').mockImplementation(async (note) => void (note.changes.length && await save(note)));
      await killAt(command, chunk, () => store().switchTo(second.id));
      await page.run(() => page.open(keyboard));
      const { profiles, activeProfileId } = store();
      // True for 0x12 and 0x3a, where the second profile must end up in use; at 0x18, 0x3b and
      // 0x1a the first one stays.
      const isWritten = command < 0x16 || command === 0x3a;
      expect(activeProfileId).toBe(profiles[isWritten ? 1 : 0].id);
      const { data } = profiles.find(({ id }) => id === activeProfileId)!;
      const [keys, travel, , records] = held(keyboard);
      expect(data).toMatchObject({
        keymap: { currentKeyRect: keys },
        keyTravelArea: travel,
        advancedKeyMatrix: records,
      });
    },
  );

  test('takes back a profile that was written, but had not become the active one', async () => {
    await start({ serial: '0000000000b3' });
    const store = () => page.profiles.useProfileStore.getState();
    const second = (await page.run(() => store().createProfile()))!;
    await page.run(bind);
    before = held(keyboard);
    // Never settles, which stops the switch after the keyboard was written but before the profile
    // becomes active.
    const activating = vi.spyOn(page.database.db, 'transaction').mockImplementation(
      (() => new Promise(() => {})) as never,
    );
    void page.run(() => store().switchTo(second.id));
    await expect.poll(() => activating.mock.calls.length).toBe(1);
    expect(held(keyboard)).not.toEqual(before);
    page = await page.kill();
    await page.run(() => page.open(keyboard));
    expect([held(keyboard), store().activeProfileId === second.id]).toEqual([before, false]);
    expect(stored().keymap.currentKeyRect).toEqual(before[0]);
  });

  test('leaves no half of the profile that was being applied again after a reset', async () => {
    await start({ serial: '0000000000af' });
    const store = () => page.profiles.useProfileStore.getState();
    await page.run(bind);
    await page.run(page.device.resetKeyboard);
    // From here on keyboard and profile differ on purpose: the repair must restore the state after
    // the reset, while the profile keeps its 7.
    before = held(keyboard);
    await killAt(0x18, 2, () => store().switchTo(store().activeProfileId!));
    await page.run(() => page.open(keyboard));
    expect(held(keyboard)).toEqual(before);
    expect(stored().keymap.currentKeyRect[0]).toBe(7);
  });

  test('takes back what the keyboard has refused of the profile that is now in use', async () => {
    await start({ serial: '0000000000ae' });
    const store = () => page.profiles.useProfileStore.getState();
    const second = (await page.run(() => store().createProfile()))!;
    await page.run(bind);
    before = held(keyboard);
    keyboard.faults.add({ act: 'refuse', command: 0x18, chunk: 1, times: 0 });
    await killAt(0x12, 0, () => store().switchTo(second.id));
    // The refusal has to be gone before the next run, which must write the keys to take them back.
    keyboard.faults.clear();
    await page.run(() => page.open(keyboard));
    expect(store().activeProfileId).toBe(second.id);
    expect(held(keyboard)).toEqual(before);
  });

  test('knows a keyboard without a serial number by what it holds, and no other one', async () => {
    const [other] = [plugIn({ serial: '' })];
    await start({ serial: '' });
    // A key there is as one of the change that fails here.
    other.memory.area(0x17)!.set([7, 0, 5]);
    const untouched = held(other);
    await killAt(0x18, 3, bind);
    keyboard.unplug();
    await page.run(() => page.open(other));
    expect(held(other)).toEqual(untouched);
    // A change on the other keyboard must not cost the first one its note, which is still needed
    // below.
    await page.run(() => page.device.changeTravel([3], { press: 99 }));
    keyboard.plug({ newPath: true });
    await page.run(() => page.open(keyboard));
    expect(held(keyboard)).toEqual(before);
  });

  test('takes nothing from an equal keyboard that was given the same on purpose', async () => {
    const other = plugIn({ serial: '' });
    await start({ serial: '' });
    await killAt(0x18, 3, bind);
    keyboard.unplug();
    await page.run(() => page.open(other));
    // Now this keyboard holds just what the killed change was to leave, so its bytes alone would
    // fit that note. Opening it again must still take nothing back.
    await page.run(bind);
    const made = held(other);
    await page.run(() => page.open(other));
    expect(held(other)).toEqual(made);
  });
});
