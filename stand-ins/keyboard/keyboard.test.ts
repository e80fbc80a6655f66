/*
 * Checks the virtual keyboard itself, so that tests of the application can rely on it. The tests
 * go from the memory areas through packets and injected faults to plugging, key presses and sensor
 * reports. Most of them send raw hex through `connect` and compare the hex that comes back, and
 * many end by reading `violations`, where the keyboard notes what a host did wrong. Those that
 * need no host look straight into a keyboard plugged into a rack.
 */
import { describe, expect, test, vi } from 'vitest';
import { keepIn } from './files';
import { fromHex, toHex } from './hex';
import { connect, request, rest } from './host.fixture';
import { KeyboardRack } from './rack';

/** Areas in the order in which the application reads them all, by command. */
const REFRESH = [0x12, 0x16, 0x14, 0x23, 0x21, 0x19, 0x17, 0x26, 0x33, 0x29, 0x38, 0x3a, 0x30];

describe('memory', () => {
  test.each([
    [12913, 66, 142, { 17: 252, 14: 64, 38: 1008, '3a': 256, '1b': 256, 19: 252, 21: 252 }],
    [12700, 43, 96, { 17: 270, 14: 64, 38: 0, '3a': 0, '1b': 256, 19: 270, 21: 270 }],
    [12737, 54, 116, { 17: 216, 14: 64, 38: 720, '3a': 256, '1b': 256, 19: 216, 21: 216 }],
    [12924, 67, 144, { 17: 261, 14: 70, 38: 1044, '3a': 256, '1b': 256, 19: 261, 21: 261 }],
    [12819, 71, 153, { 17: 261, 14: 70, 38: 1044, '3a': 256, '1b': 256, 19: 416, 21: 312 }],
    [12932, 85, 188, { 17: 261, 14: 70, 38: 1044, '3a': 256, '1b': 256, 19: 783, 21: 783 }],
  ])('%i takes %i exchanges for a full refresh, %i through the receiver', (productId, wired, wireless, sizes) => {
    const { memory } = new KeyboardRack().plugIn({ productId });
    // Area numbers are hexadecimal, so the key 17 in `sizes` means 0x17 and is parsed with base 16
    // below.
    const size = (command: number) => memory.area(command)!.length;
    // The product id lies low byte first in bytes 2 and 3 of the info area: 12924 is 0x327c and
    // reads 7c32.
    expect(toHex(memory.area(0x12)!.slice(2, 4))).toBe(toHex(Uint8Array.of(productId & 0xff, productId >> 8)));
    // Each area is read by itself, so its last chunk may be partly filled: 261 bytes take 5
    // exchanges of 56 bytes or 11 of 24. An empty area takes none.
    const exchanges = (chunk: number) => REFRESH.reduce((sum, area) => sum + Math.ceil(size(area) / chunk), 0);
    expect([exchanges(56), exchanges(24)]).toEqual([wired, wireless]);
    for (const [area, bytes] of Object.entries(sizes)) expect([area, size(parseInt(area, 16))]).toEqual([area, bytes]);
    expect([0x12, 0x22, 0x30, 0x35, 0x3c].map(size)).toEqual([64, 64, 64, 256, 56]);
  });

  test.each([
    [12913, false, 80, 1],
    [12700, false, 87, 3],
    [12737, false, 68, 4],
    [12737, true, 69, 3],
    [12924, false, 87, 0],
  ])(
    '%i (ISO %s) has all of its %i drawn keys in the factory table, beside %i blank slots',
    (productId, iso, drawn, blank) => {
      const { memory, board } = new KeyboardRack().plugIn({ productId, iso });
      // An action has 3 bytes, hence 6 hex digits, and its place in the table is the slot number.
      const table = toHex(memory.area(0x16)!).match(/.{6}/g)!;
      const slots = board.keys.map(({ slot }) => slot);
      // The set makes this stricter than a count of keys: two drawn keys with the same action
      // would bring the size below `drawn`.
      expect(new Set(slots.map((slot) => table[slot])).size).toBe(drawn);
      expect(table.filter((action) => action === '000000')).toHaveLength(blank);
      expect(table.includes('100064')).toBe(iso);
      expect(toHex(memory.area(0x17)!)).toBe(table.join(''));
    },
  );

  test('the serial number goes with the model, whatever is plugged in beside it', () => {
    // Each call starts with an empty rack, so only the models given together can influence one
    // another. The last check also fixes what a second keyboard of the same model gets: six zero
    // bytes.
    const serials = (...models: number[]) => {
      const rack = new KeyboardRack();
      return models.map((productId) => toHex(rack.plugIn({ productId }).memory.area(0x22)!.slice(0, 6)));
    };
    const [merrow, corran] = serials(12924, 12700);
    expect(corran).not.toBe(merrow);
    expect(serials(12700, 12924, 12924)).toEqual([corran, merrow, '000000000000']);
  });

  test('a place that takes nothing keeps no keyboard from a change', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    // `/dev/null` is no directory, so nothing can be stored below it. The change must still hold
    // in memory, with a single warning.
    const { memory } = new KeyboardRack(keepIn('/dev/null/keyboards')).plugIn({ productId: 12924 });
    memory.write(0x17, 0, [1, 2, 3]);
    expect(toHex(memory.area(0x17)!.slice(0, 3))).toBe('010203');
    expect(warn).toHaveBeenCalledOnce();
  });

  test('each onboard profile has areas of its own, and a reset restores them all', async () => {
    const { ask, keyboard, reports } = await connect({ productId: 12913 });
    const factory = toHex(keyboard.memory.area(0x17)!);
    // Command 0x31 switches the onboard profile. In an answer the dots skip the checksum, and the
    // byte after them is the result: 55 when done, 0f when refused, as for profile 3 below.
    expect(await ask(request(0x31, 0, 1, [2]))).toMatch(/^0631000001....55/);
    await ask(request(0x18, 0, 3, [0x10, 0, 5]));
    expect(await ask(request(0x31, 0, 1, [3]))).toMatch(/^0631000001....0f/);
    expect(await ask(request(0x30, 0, 8))).toMatch(/^0630000008....5502/);
    expect(keyboard.memory.area(0x17)![2]).toBe(5);
    // Profile 0 was never written to, so its key table must still equal the factory one although
    // profile 2 now differs.
    await ask(request(0x31, 0, 1, [0]));
    expect(toHex(keyboard.memory.area(0x17)!)).toBe(factory);

    expect(await ask(request(0x20, 0, 1, [1]))).toMatch(/^0620000001....55/);
    // Back to the profile that was changed: only here does it show that the reset reached more
    // than the active profile.
    await ask(request(0x31, 0, 1, [2]));
    expect(toHex(keyboard.memory.area(0x17)!)).toBe(factory);
    await rest();
    // Three switches and one reset give four reports. The refused switch and the write to the key
    // table give none.
    expect(reports.map((report) => report.slice(0, 8))).toEqual(['07051000', '07051000', '07021000', '07051000']);
    expect(keyboard.violations).toEqual([]);
  });
});

describe('requests and answers', () => {
  test('the first and the last reads of a refresh', async () => {
    const { ask, keyboard } = await connect({ productId: 12924 });
    expect(await ask('06 12 00 00 38 4A 00 00')).toMatch(/^0612000038....5500007c32570157570403210104040000019001/);
    // The last 8 of the area's 64 bytes, from address 0x38. The 56 zeros are those 8 and 48 of
    // padding, since an answer fills its report whatever the length asked for.
    expect(await ask('06 12 38 00 08 52 00 00')).toMatch(/^0612380008....55(00){56}$/);
    // Address 0xe0 is 224, and 224 + 37 is 261, the end of the table. The 37 bytes are the 74
    // digits, followed by 19 bytes of padding.
    expect(await ask('06 16 E0 00 25 1B 01 00')).toMatch(/^0616e00025....55.{74}(00){19}$/);
    // The address goes low byte first: F0 03 is 1008, and with 36 bytes the read ends at 1044.
    // That is three records of 12 bytes, then 20 bytes of padding.
    expect(await ask('06 38 F0 03 24 4F 01 00')).toMatch(/^0638f00324....55(c80064001e401e0014000a00){3}(00){20}$/);
    expect(await ask(request(0x22, 0, 56))).toMatch(/^0622000038....551a00ff034009(00){50}$/);
    expect(keyboard.violations).toEqual([]);
  });

  test('through the receiver reports have 32 bytes, and it tells whether its keyboard is there', async () => {
    const { ask, entries, keyboard, handle, answers } = await connect({ productId: 12924, behindReceiver: true });
    // The ids on the bus are the receiver's, so a host learns the model only from the info area,
    // as the read of 0x12 below shows.
    expect(entries.map(({ vendorId, productId }) => [vendorId, productId])).toEqual(entries.map(() => [0x056d, 49271]));
    expect(await ask('06 55 00 00 01 56 00 00')).toMatch(/^0655000001....5501(00){23}$/);
    expect(await ask(request(0x12, 0, 24))).toMatch(/^0612000018....5500007c32.{40}$/);

    keyboard.faults.add({ act: 'asleep' });
    expect(await ask('06 55 00 00 01 56 00 00')).toMatch(/^0655000001....5500/);
    // Command 0x55 is answered even while the keyboard sleeps, but this read is not: the count
    // stays at the three answers to `ask`.
    await handle.write(fromHex(request(0x12, 0, 24)));
    await rest(5);
    expect(answers).toHaveLength(3);
    // `hold` wakes the keyboard before it moves the key.
    keyboard.hold(0);
    expect(await ask('06 55 00 00 01 56 00 00')).toMatch(/^0655000001....5501/);
    expect(keyboard.violations).toEqual([]);
  });

  // The last two columns are independent: a request may be refused with 0f and yet count as no
  // violation, which is what null stands for. Lengths include the 8 bytes of header, so a write of
  // 3 bytes must be 11 long.
  test.each([
    ['a padded read', `${request(0x12, 0, 56)}00`, '0f', '9 bytes long instead of 8'],
    ['a write shorter than it says', '06180000031b000010', '0f', '9 bytes long instead of 11, wrong checksum'],
    ['a wrong checksum', '0612000038490000', '0f', 'wrong checksum'],
    ['more bytes than fit', request(0x17, 0, 57), '0f', 'asks for 57 bytes where 56 fit'],
    ['a write past the end', request(0x18, 260, 2, [1, 1]), '0f', 'writes up to byte 262 of 261'],
    ['a read past the end', request(0x17, 260, 2), '0f', null],
    ['an unknown command', request(0x77, 0, 1), '0f', null],
    ['a chunk of any size from anywhere', request(0x17, 7, 5), '55', null],
  ])('%s', async (_name, hex, result, violation) => {
    const { ask, keyboard } = await connect({ productId: 12924 });
    const before = toHex(keyboard.memory.area(0x17)!);
    // The result is byte 7, after id, command, two address bytes, length and two checksum bytes,
    // hence digits 14 and 15.
    expect((await ask(hex)).slice(14, 16)).toBe(result);
    expect(toHex(keyboard.memory.area(0x17)!)).toBe(before);
    // Cuts off the request's own hex, which stands before the first colon, and leaves the reason.
    expect(keyboard.violations.map((text) => text.replace(/^.*?: /, ''))).toEqual(
      violation === null ? [] : [violation],
    );
  });

  test('a second request must wait for the first answer, in a host', async () => {
    const { keyboard, handle, answers } = await connect({ productId: 12924, timing: { answer: 5, patience: 20 } });
    const read = fromHex(request(0x17, 0, 8));
    await handle.write(read);
    // Sent while the first answer is still 5 ms away. That is noted but not refused: both answers
    // arrive.
    await handle.write(read);
    expect(keyboard.violations).toEqual(['06170000081f0000: came before the answer to 17']);
    await rest(15);
    expect(answers).toHaveLength(2);
    // With `false` the same haste is allowed, so the count of violations stays at one.
    await keyboard.write('command', read, false);
    await keyboard.write('command', read, false);
    expect(keyboard.violations).toHaveLength(1);
  });

  test('a command sent to another interface', async () => {
    const { keyboard } = await connect({ productId: 12924 });
    await keyboard.write('typing', fromHex(request(0x12, 0, 56)), true);
    expect(keyboard.violations).toEqual(['06120000384a0000: written to the typing interface']);
  });
});

describe('faults', () => {
  test.each(
    [
      ['refuse', {}, /^0617380038....0f(00){56}$/],
      ['refuse', { result: 0x33 }, /^0617380038....33/],
      ['short', {}, /^0617380038....55.{56}$/],
      ['wrong-checksum', {}, /^0617380038....55/],
      ['no-report-id', {}, /^17380038....55.{112}$/],
      ['delay', { ms: 20 }, /^0617380038....55/],
    ] as const,
  )('%s %o meets one chunk of one command, once', async (act, more, pattern) => {
    const { ask, keyboard } = await connect({ productId: 12924 });
    // Chunk 1 starts at address 56, which is the 38 after the command in the patterns.
    const chunk = (index: number) => request(0x17, index * 56, 56);
    const well = await ask(chunk(1));
    keyboard.faults.add({ act, command: 0x17, chunk: 1, ...more });
    // Chunk 0 does not match the fault, so it must pass unharmed and leave the fault waiting for
    // chunk 1.
    expect(await ask(chunk(0))).toMatch(/^0617000038....55/);
    const start = performance.now();
    const answer = await ask(chunk(1));
    expect(answer).toMatch(pattern);
    if (act === 'delay') expect(performance.now() - start).toBeGreaterThan(18);
    else expect(answer).not.toBe(well);
    expect(await ask(chunk(1))).toBe(well);
    expect(keyboard.violations).toEqual([]);
  });

  test('a silent keyboard does nothing, and a late answer comes when the next request has gone out', async () => {
    const { keyboard, handle, answers } = await connect({ productId: 12924 });
    // With `times: 0` the fault is not used up: it swallows both writes and lasts until `clear`.
    // Byte 0 of the key table stays 0x10, so a silent keyboard does not carry out the write
    // either.
    keyboard.faults.add({ act: 'silent', command: 0x18, times: 0 });
    for (const byte of [1, 2]) await handle.write(fromHex(request(0x18, 0, 1, [byte])));
    await rest(5);
    expect([answers.length, keyboard.memory.area(0x17)![0]]).toEqual([0, 0x10]);
    keyboard.faults.clear();
    keyboard.faults.add({ act: 'late' });
    await handle.write(fromHex(request(0x17, 0, 8)));
    await rest(5);
    expect(answers).toHaveLength(0);
    // This request releases the held answer, which arrives first. Sending it without having had
    // that answer is not held against the host.
    await handle.write(fromHex(request(0x17, 8, 8)));
    await rest();
    expect(answers.map((answer) => answer.slice(0, 10))).toEqual(['0617000008', '0617080008']);
    expect(keyboard.violations).toEqual([]);
  });

  test('writes that fail or hang, and a slow list', async () => {
    const { rack, keyboard, handle, ask } = await connect({ productId: 12924 });
    const read = fromHex(request(0x17, 0, 8));
    keyboard.faults.add({ act: 'fail-write' });
    keyboard.faults.add({ act: 'hang-write' });
    await expect(handle.write(read)).rejects.toThrow('Cannot write');
    // The hanging promise never settles, so the race against 10 ms is what ends the test. The
    // faults act in the order they were added, and neither write reaches the part that answers, so
    // the next `ask` works as usual.
    expect(await Promise.race([handle.write(read), rest(10).then(() => 'hangs')])).toBe('hangs');
    expect(await ask(toHex(read))).toMatch(/^0617/);
    keyboard.faults.add({ act: 'slow-list', ms: 30 });
    const start = performance.now();
    await rack.facility.list();
    expect(performance.now() - start).toBeGreaterThan(28);
  });
});

describe('a hand on the keyboard', () => {
  test('the command interface is listed last', async () => {
    const { entries } = await connect({ productId: 12924 });
    expect(entries.map(({ usagePage, usage }) => [usagePage, usage]))
      .toEqual([[0x01, 6], [0xff88, 0x21], [0x0c, 1], [0xff87, 0x20]]);
    expect(new Set(entries.map(({ path }) => path)).size).toBe(4);
  });

  test('unplugging ends handles and answers under way; the old path returns unless told otherwise', async () => {
    const { rack, keyboard, entries, handle, answers, errors } = await connect({
      productId: 12924,
      timing: { answer: 5 },
    });
    const events: string[] = [];
    rack.facility.onAttach(({ productId }) => events.push(`+${productId}`));
    rack.facility.onDetach(({ productId }) => events.push(`-${productId}`));
    await handle.write(fromHex(request(0x17, 0, 8)));
    keyboard.unplug();
    // Plugged in again at once, yet both events must arrive, and in order. The answer due after 5
    // ms is lost with the old connection.
    keyboard.plug();
    await rest(10);
    expect(answers).toEqual([]);
    // One error for each of the three handles that `connect` opened: command, sync and consumer.
    expect(errors).toEqual(new Array(3).fill('could not read from HID device'));
    expect(events).toEqual(['-12924', '+12924']);
    expect(await rack.facility.list()).toEqual(entries);

    keyboard.unplug();
    expect(await rack.facility.list()).toEqual([]);
    await expect(rack.facility.open(entries[3]!.path)).rejects.toThrow('cannot open');
    await expect(handle.write([6])).rejects.toThrow('Cannot write');
    keyboard.plug({ newPath: true });
    // `newPath` raises the socket number that is part of every path, so the path from the first
    // list stays dead.
    expect((await rack.facility.list())[3]!.path).not.toBe(entries[3]!.path);
  });

  test('a key closes at its actuation point and sends its consumer usage', async () => {
    const { keyboard, reports } = await connect({ productId: 12924 });
    // Slot 5 begins at byte 15, as each action has 3 bytes. The report is the id 03 followed by
    // the action's last two bytes, 05 20.
    keyboard.change(0x17, [0x20, 5, 0x20], { offset: 15 });
    keyboard.hold(5, 1.9);
    expect(reports).toEqual([]);
    keyboard.hold(5, 2);
    // Going deeper than the actuation point must not send the usage again; the next report is the
    // release.
    keyboard.hold(5, 3);
    keyboard.hold(5, 0);
    expect(reports).toEqual(['030520', '030000']);
  });

  test('holding Fn brings up its layer', () => {
    const { keys, board } = new KeyboardRack().plugIn({ productId: 12924 });
    const slot = (code: string) => board.keys.find((key) => key.code === code)!.slot;
    expect([keys.layer, toHex(keys.action(slot('Digit0')))]).toEqual(['windows', '100027']);
    keys.move(slot('WakeUp'), 4);
    expect([keys.layer, toHex(keys.action(slot('Digit0')))]).toEqual(['fn', '20e200']);
    expect(toHex(keys.action(slot('KeyA')))).toBe('100004');
  });

  test.each([
    [true, [], '07031000'],
    [false, ['07031000'], undefined],
  ])(
    'a change is told on the sync interface (%s), else on the command interface',
    async (syncInterface, onCommand, onSync) => {
      const { keyboard, answers, reports } = await connect({ productId: 12924, syncInterface });
      keyboard.change(0x19, [1, 2, 3], { offset: 3, report: true });
      expect(answers.map((report) => report.slice(0, 8))).toEqual(onCommand);
      expect(reports[0]?.slice(0, 8)).toBe(onSync);
      // 128 digits are 64 bytes, a full report, whichever interface carried it.
      expect([...answers, ...reports][0]).toHaveLength(128);
      // Two bytes from offset 260 would end at 262, one past the area, and nothing may be written.
      expect(() => keyboard.change(0x19, [1, 2], { offset: 260 })).toThrow('261 bytes');
    },
  );

  test.each([
    // A raw reading in halves of 7 bits, then the mark; in halves of 6; a depth of 400 steps, then none.
    [12924, 0x37, /^0721[89a-f].0721[89a-f].072124(00){55}$/],
    [12737, 0x37, /^0721[4-7].0721[4-7].072124(00){55}$/],
    [12924, 0x36, /^072150072146(00){58}$/],
  ])('%i tells with %i what its sensors feel, until that ends', async (productId, command, atBottom) => {
    const { keyboard, ask, reports } = await connect({ productId });
    keyboard.hold(33);
    keyboard.hold(33, 0);
    expect(reports).toEqual([]);
    expect(await ask(request(command, 0, 1, [1]))).toMatch(/^06..000001....55/);
    keyboard.hold(33);
    keyboard.hold(33, 0);
    // A raw reading comes on the way down alone.
    expect(reports).toEqual([
      expect.stringMatching(atBottom),
      ...(command === 0x36 ? [`072140072140${'00'.repeat(58)}`] : []),
    ]);
    await ask(request(command, 0, 1, [0]));
    // Empties the array in place, because the listener goes on pushing into this same one.
    reports.length = 0;
    keyboard.hold(33);
    expect([reports, keyboard.violations]).toEqual([[], []]);
  });

  test('keys that go down and up fill 500 reports a second, and each is calibrated once on its way', async () => {
    const { keyboard, ask, reports } = await connect({ productId: 12924 });
    const slots = [1, 2, 3, 4, 5, 6, 7];
    await ask(request(0x36, 0, 1, [1]));
    await keyboard.stroke({ slots, ms: 200 });
    // 500 a second for 200 ms makes 100; the rest is slack for timers.
    expect(reports.length).toBeGreaterThan(95);
    // One mode must end before the other begins, or the keyboard notes a violation.
    await ask(request(0x36, 0, 1, [0]));
    await ask(request(0x37, 0, 1, [1]));
    await keyboard.stroke({ slots, ms: 50 });
    // The mark 24 follows the slot once per key, so seven keys give seven matches. The depth
    // reports still in the array add none, as their halves start at 0x40.
    expect(reports.join('').match(/070[1-7]24/g)).toHaveLength(7);
    expect(keyboard.keys.depths.size).toBe(0);
  });

  test('a host that forgets to end one mode is blamed for the other', async () => {
    const { keyboard, ask } = await connect({ productId: 12924 });
    await ask(request(0x37, 0, 1, [1]));
    // The second mode is still answered, or `ask` would never return; the overlap shows only in
    // the violations.
    await ask(request(0x36, 0, 1, [1]));
    expect(keyboard.violations).toEqual([expect.stringMatching('begins the travelTest while another mode runs')]);
  });
});
