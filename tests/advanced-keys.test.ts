/*
 * Works the advanced keys page in a browser and compares what the keyboard then holds, byte by
 * byte. The keyboard keeps an area of records (3a) and a table (17) with three bytes for each key
 * slot. A plain key has its code in the table, while an advanced one has the type of its record
 * and the record's offset, low byte first. Scenarios click through AdvancedKeysPage and then poll
 * both places, since saving runs on after the click. Some starting states are instead written
 * straight into the keyboard, followed by a reload.
 */
import { expect } from 'vitest';
import { ADVANCED_KEYS_PAGE, AdvancedKeysPage } from './advancedKeysPage';
import { pressEscape, show, type TestApp } from './harness';
import { REMAP_PAGE } from './remapPage';
import { scenario } from './scenario';
import { requests } from './support/wire';

/** Counts travel in thousandths of a millimetre, from 100 to 4000. Its byte 8 tells the room for records. */
const INFO = '00 00 71 32 54 01 50 60 04 03 05 01 04 04 00 00 81 A0 0F A0 0F 64 00 C4 09 01 00 E8 03 B0 04 4C '
  + '04 00 00 00 00 64 00 64 00 C8 00 00 0C 64 00 40';
/**
 * Changes index 8, counted from zero, in a copy of the list. With one block, the scenario of the
 * full memory fits 62 bytes but not 68.
 */
const withRoom = (blocks: number) => INFO.split(' ').with(8, blocks.toString(16).padStart(2, '0')).join(' ');
/**
 * Slots, not key codes: a key's three bytes in the table begin at three times its slot, so those
 * of Q are at 24. Pairs name their keys by slot too, A as 0a and D as 17.
 */
const [Q, W, E, A, S, D] = [8, 14, 19, 10, 16, 23] as const;
const factory = { [Q]: '10 00 14', [W]: '10 00 1a', [E]: '10 00 08', [S]: '10 00 16' };
/**
 * After the type 83, the low digit of 26 counts the six bytes that follow: slot 0a with 01 04 for
 * A, then slot 17 with 01 07 for D. The 2 in 26 comes from choosing Absolute Priority; a pair
 * saved without it has 06.
 */
const socd = '83 26 0a 01 04 17 01 07';
const rs = '84 06 0e 01 1a 10 01 16';

async function open(app: TestApp, blocks = 4): Promise<AdvancedKeysPage> {
  // The room is part of the info handed over here, so it has to be settled before the page opens.
  await app.plugIn({ productId: 12913, info: withRoom(blocks) });
  await show(app.page, ADVANCED_KEYS_PAGE);
  const keys = new AdvancedKeysPage(app);
  await keys.cap('KeyQ').waitFor();
  return keys;
}

/** The chunks that went to the keyboard with this command. */
const sent = async (app: TestApp, command: RegExp) => requests(await app.keyboard().log(), command);

scenario('a toggle and pairs are made, shown again and taken away', { route: '/hub' }, async (app) => {
  const keys = await open(app);
  await keys.fill('tgl', ['KeyQ'], ['KeyA']);
  await keys.addTime(200);
  await keys.confirm();
  // The time is stored low byte first: 2c 01 is 0x012c, or 300. Twenty presses of PageUp, ten
  // milliseconds each, led there from 100.
  await keys.holds('82 04 2c 01 01 04', { [Q]: '82 00 00' });
  await app.page.reload();
  await keys.items.getByText('300ms').waitFor();
  await keys.edit(0);
  expect(await keys.bench.getByRole('slider').getAttribute('aria-valuenow')).toBe('300');
  await keys.button('Cancel editing and close').click();
  await keys.delete(0);
  // Deleting has to clear the record and also give Q its own code back, or the table would point
  // at nothing.
  await keys.holds('', { [Q]: factory[Q] });

  // The next one begins with the time of the last one, also where that was only tried.
  await keys.mode('mt').click();
  await keys.addTime(200);
  await keys.button('Cancel editing and close').click();
  await keys.mode('mt').click();
  expect(await keys.bench.getByRole('slider').getAttribute('aria-valuenow')).toBe('300');
  await keys.button('Cancel editing and close').click();

  // A click that only tried the board is no part of a pair. In it, a key for a full slot waits until the other is chosen.
  await keys.cap('KeyE').click();
  await keys.fill('rs', ['KeyW']);
  const slots = keys.bench.locator('.key-slot');
  // Reads slots and marks together, because a key is either in a slot or still waiting as a mark
  // on the board.
  const seen = async () => [await slots.allTextContents(), await keys.marked()];
  expect(await seen()).toEqual([['Key 1W', 'Key 2'], []]);
  // Slot 1 is chosen although it is full, so S stays marked. Choosing slot 2 then takes it in
  // without another click on S.
  await slots.first().click();
  await keys.cap('KeyS').click();
  expect(await seen()).toEqual([['Key 1W', 'Key 2'], ['KeyS']]);
  await keys.told('Choose the empty slot');
  await slots.last().click();
  expect(await seen()).toEqual([['Key 1W', 'Key 2S'], []]);
  // With both slots full E finds no place, and clearing Key 2 does not let it in afterwards: the
  // slot stays empty until S is clicked.
  await keys.cap('KeyE').click();
  await keys.clear('Key 2').click();
  expect(await seen()).toEqual([['Key 1W', 'Key 2'], []]);
  await keys.cap('KeyS').click();
  await keys.confirm();
  // Both keys of a pair carry the same pointer. The record of eight bytes stands here twice, and
  // 08 leads to the second copy.
  await keys.holds(`${rs} ${rs}`, { [W]: '84 08 00', [S]: '84 08 00' });
  expect(await keys.items.count()).toBe(1);
  await keys.delete(0);
  await keys.told('Advanced key configuration deleted');
  await keys.holds('', { [W]: factory[W], [S]: factory[S] });

  await keys.fill('socd', ['KeyA', 'KeyD']);
  await keys.bench.getByRole('radio', { name: 'Absolute Priority（A）' }).click();
  await keys.confirm();
  await keys.holds(socd, { [A]: '83 00 00', [D]: '83 00 00' });
  await keys.fill('tgl', ['KeyQ'], ['KeyA']);
  await keys.confirm();
  // Six bytes of toggle and eight of the first copy put the second copy at 14, which is 0e. The
  // new toggle has 100 (64 00), so the 300 tried in the other mode did not carry over.
  await keys.holds(`82 04 64 00 01 04 ${socd} ${socd}`, { [Q]: '82 00 00', [A]: '83 0e 00', [D]: '83 0e 00' });
  await keys.edit(1);
  await keys.clear('Key 1').click();
  await keys.cap('KeyE').click();
  await keys.confirm();
  // Changing one key touches three table entries: A gets its code back, E comes in as slot 13 with
  // code 08, and D follows the record to offset 6. The 26 shows that the chosen priority is kept.
  await keys.holds('82 04 64 00 01 04 83 26 13 01 08 17 01 07', { [A]: '10 00 04', [E]: '83 06 00', [D]: '83 06 00' });
});

scenario('a dynamic keystroke keeps its bars; all advanced keys end together', { route: '/hub' }, async (app) => {
  const keys = await open(app);
  await keys.fill('dks', ['KeyQ'], ['KeyA']);
  await keys.confirm();
  // Twelve bytes (0c) follow the length. Two count the bars by row, four bits each. A bar takes
  // six: what it types, its beginning and its end. Two depths close the record, here 100 and 4000.
  // The highest bit of a bar's point marks the way down, so 64 80 to 64 00 lasts from the start of
  // the press to the end of the release.
  const plain = '80 0c 01 00 01 04 64 80 64 00 64 00 a0 0f';
  await keys.holds(plain, { [Q]: '80 00 00' });
  await keys.edit(0);
  const bar = keys.strips.first().locator('.bar');
  const [whole, last] = await Promise.all(
    [bar, keys.strips.first().getByRole('button').last()].map((part) => part.boundingBox()),
  );
  expect(whole!.x + whole!.width).toBeCloseTo(last!.x - 2);
  await app.page.setViewportSize({ width: 1700, height: 960 });
  expect(await keys.bench.locator('.bar').count()).toBe(1);
  // Whoever pulls at its beginning takes nothing away.
  const { x, y, height } = (await bar.boundingBox())!;
  // Nine pixels in is the beginning of the bar, far from the handle at its end that drawTo takes
  // hold of.
  await app.page.mouse.move(x + 9, y + height / 2);
  await app.page.mouse.down();
  await app.page.mouse.move(x + 99, y + height / 2, { steps: 6 });
  await app.page.mouse.up();
  expect(await bar.count()).toBe(1);

  // Without a mouse a bar that was taken away comes back as a tap, and the arrow keys draw it out again, up to both ends.
  await app.page.keyboard.press('Tab');
  await keys.strips.first().getByRole('button').first().focus();
  // The first Enter removes the bar and the second sets a tap at moment 0. Five steps right stop
  // at moment 3, four left stop at 0, and two more end at moment 2, which is stored as a0 0f.
  // Presses beyond an end must not be saved up, or the bar would end elsewhere.
  for (const [key, times] of [['Enter', 2], ['ArrowRight', 5], ['ArrowLeft', 4], ['ArrowRight', 2]] as const)
    for (let time = 0; time < times; time++) await app.page.keyboard.press(key);
  await keys.confirm();
  await keys.holds('80 0c 01 00 01 04 64 80 a0 0f 64 00 a0 0f', { [Q]: '80 00 00' });
  await keys.edit(0);

  // The bar is drawn back to the second moment, taps go there and on the last, and one that is hardly drawn stays one.
  await keys.drawTo(0, 0, 1);
  for (const moment of [1, 3]) await keys.strips.first().getByRole('button').nth(moment).click();
  await keys.bench.locator('[data-key=ShiftLeft]').click();
  await keys.strips.nth(1).getByRole('button').first().click();
  await keys.drawTo(1, 0, 0.2);
  await keys.bench.getByRole('spinbutton', { name: 'Press Bottom' }).fill('1.5');
  await keys.confirm();
  // Row 1 has three bars and row 2 one, hence 13. The length 1e is 30: two bytes of counts, four
  // bars of six, two depths of two. The bottom at 1.5 mm is 1500, or dc 05, and bar points at the
  // bottom move with it: dc 85 is that depth on the way down.
  await keys.holds('80 1e 13 00 01 04 64 80 dc 85 01 04 dc 85 dc 85 01 04 64 00 64 00 02 02 64 80 64 80 64 00 dc 05', {
    [Q]: '80 00 00',
  });
  expect(await keys.items.innerText()).toMatch(/^Q\nDKS\nA\n↓Start\nLShift\n↓Start\n—\n—$/);

  // Code 1b makes E type X without any record, so the reset below must leave it alone.
  await store(app, {}, { [E]: [0x10, 0, 0x1b] });
  await expect.poll(() => keys.cap('KeyE').textContent()).toBe('X');
  // Nothing is offered that would take its own function from a key.
  await keys.cap('KeyE').dblclick();
  expect([await keys.cap('KeyE').getAttribute('title'), await app.page.getByRole('alertdialog').count()])
    .toEqual([null, 0]);
  await keys.button('Restore advanced keys on Default Layer to default').click();
  await keys.button('Confirm').click();
  await keys.told('Advanced keys reset; standard mappings unchanged');
  await keys.holds('', { [Q]: factory[Q], [E]: '10 00 1b' });
  // Leaves out the first 18 characters of each request. The rest must be zeros, which shows that
  // old records are overwritten and not just left without a pointer.
  const zeros = (await sent(app, /3b/)).slice(-5).map((hex) => hex.slice(18));
  expect(zeros.join('')).toMatch(/^0+$/);
  expect(await keys.items.count()).toBe(0);
});

/** Puts records and keys that point at them into the keyboard, as another program would. */
async function store(app: TestApp, records: Record<number, number[]>, pointers: Record<number, number[]>) {
  const keyboard = app.keyboard();
  for (const [at, bytes] of Object.entries(records)) await keyboard.change('3a', bytes, { offset: Number(at) });
  for (const [slot, bytes] of Object.entries(pointers))
    await keyboard.change('17', bytes, { offset: 3 * Number(slot) });
  // The page took no part in these changes, so it has to load again to read them.
  await app.page.reload();
}

scenario('a dynamic keystroke does what its editor shows, whatever was clicked in which order', {
  keyboards: ['12913'],
  route: ADVANCED_KEYS_PAGE,
}, async (app) => {
  const keys = new AdvancedKeysPage(app);
  const current = async () => keys.bench.locator('.key-slot[aria-current]').getAttribute('aria-label');
  const tap = (row: number, moment: number) =>
    keys.strips.nth(row).getByRole('button', { name: 'Expand' }).nth(moment).click();
  // A click before the editor opens chooses nothing. In it the last key counts, and takes along what was chosen.
  await keys.cap('KeyE').click();
  await keys.mode('dks').click();
  expect(await keys.marked()).toEqual([]);
  await keys.cap('KeyR').click();
  // A gets a bar over the whole press by itself, but B, as the second action, has no moment yet.
  // Until it gets one, Confirm stays disabled.
  for (const code of ['KeyA', 'KeyB']) await keys.pick(code);
  await keys.told('Choose when B acts: click a plus sign in its row');
  await keys.told('Does nothing yet');
  expect(await keys.button('Confirm').isDisabled()).toBe(true);
  await tap(1, 3);
  await keys.cap('KeyT').click();
  expect(await keys.marked()).toEqual(['KeyT']);
  await keys.drawTo(0, 0, 0.2);
  await keys.confirm();
  const points = '64 00 48 0d';
  const [a, b] = ['01 04 64 80 64 80', '01 05 64 00 64 00'];
  const [R, T] = [26, 31];
  await keys.holds(`80 12 11 00 ${a} ${b} ${points}`, { [R]: '10 00 15', [T]: '80 00 00' });
  expect(await keys.items.innerText()).toMatch(/^T\nDKS\nA\n↓Start\nB\n↑Release\n—\n—$/);

  // Also in its own editor a double click asks about the stored one. It takes more, and an action is exchanged.
  await keys.edit(0);
  await keys.cap('KeyT').dblclick();
  await pressEscape(app.page.getByRole('alertdialog'));
  // A and B fill the first two rows, so the third is the next free one.
  expect(await current()).toContain('row 3');
  await keys.pick('KeyC');
  await tap(2, 1);
  // B goes together with its bar, so D, which falls into the gap, needs a moment of its own. The
  // current row then skips the full third one.
  await keys.clear('row 2').click();
  await keys.pick('KeyD');
  expect(await current()).toContain('row 4');
  await tap(1, 2);
  await keys.confirm();
  // Records follow the rows, not the clicks: D from row 2 stands before C from row 3. Both act at
  // the bottom, 3400, D on the way up (48 0d) and C on the way down (48 8d).
  await keys.holds(`80 18 11 01 ${a} 01 07 48 0d 48 0d 01 06 48 8d 48 8d ${points}`, { [T]: '80 00 00' });
});

scenario('a pair settles between what its keys type, and its keys can change places', {
  keyboards: ['12913'],
  route: ADVANCED_KEYS_PAGE,
}, async (app) => {
  const keys = new AdvancedKeysPage(app);
  const [left, right, F9] = [73, 80, 57] as const;
  await keys.cap('F9').waitFor();
  await store(app, {}, { [left]: [0x10, 0, 4], [right]: [0x10, 0, 7], [F9]: [0x20, 0, 0x20] });
  // A key that opens something is not free, although its cap has a legend.
  await expect.poll(() => keys.cap('F9').textContent()).toBe('Custom Key');
  await keys.fill('socd', ['ArrowLeft', 'ArrowRight']);
  await keys.confirm();
  const pointers = { [left]: '83 00 00', [right]: '83 00 00' };
  // 49 and 50 are the slots 73 and 80 in hex. 04 and 07 are the A and D that these arrows were set
  // to type, not their own codes.
  await keys.holds('83 06 49 01 04 50 01 07', pointers);
  await expect.poll(() => keys.cap('ArrowLeft').textContent()).toBe('ASOCD');
  await keys.edit(0);
  await keys.button('How to choose a physical key').hover();
  await keys.told('Select a key from the matrix above to set the physical key');
  // With both slots empty, the first click fills Key 1, so the right arrow leads the new record.
  await keys.clear('Key 2').click();
  await keys.clear('Key 1').click();
  await keys.cap('ArrowRight').click();
  await keys.cap('ArrowLeft').click();
  await keys.confirm();
  await keys.holds('83 06 50 01 07 49 01 04', pointers);

  // Key Mapping, too, says that both end, and takes no Enter for a yes.
  await show(app.page, REMAP_PAGE);
  await app.page.getByRole('tab', { name: 'Macro Keys' }).waitFor();
  await keys.cap('ArrowLeft').dblclick();
  const question = app.page.getByRole('alertdialog').getByText('Linked dual-key rules will also be cleared');
  await question.waitFor();
  await app.page.keyboard.press('Enter');
  await pressEscape(question);
  // So are W, A, S and D found where they are typed: on their own keys, and on these two.
  await show(app.page, '/keyboard-driver/keyTravel');
  await keys.button('Keys').click();
  await expect.poll(() => keys.board.locator('[aria-pressed=true]').count()).toBe(6);
  await show(app.page, ADVANCED_KEYS_PAGE);
  await keys.mode('rs').waitFor();

  // In its editor a double click chooses a key. Elsewhere it asks about that key alone.
  await keys.edit(0);
  await keys.clear('Key 2').click();
  // The second click of the two must not undo the first: the left arrow has to be back in the
  // pair.
  await keys.cap('ArrowLeft').dblclick();
  await keys.confirm();
  await keys.holds('83 06 50 01 07 49 01 04', pointers);
  await keys.cap('ArrowLeft').dblclick();
  await keys.told('Delete this advanced key configuration?');
  await app.page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await keys.mode('rs').waitFor();
  // Deleting by one key ends the pair for both. They return to their own arrow codes, not to the A
  // and D they typed before.
  await keys.holds('', { [left]: '10 00 50', [right]: '10 00 4f' });
});

scenario('an advanced key goes by its letter also where that has changed places with an arrow', {
  keyboards: ['12913'],
  route: ADVANCED_KEYS_PAGE,
}, async (app) => {
  const keys = new AdvancedKeysPage(app);
  await keys.fill('tgl', ['KeyW'], ['KeyE']);
  await keys.confirm();
  await show(app.page, '/keyboard-driver/performance');
  await app.page.getByRole('switch', { name: 'Swap WASD' }).click();
  // The record stays where it is and only the table entries change: slot 14 gets the code of the
  // up arrow, and slot 74 the pointer.
  await keys.holds('82 04 64 00 01 08', { [W]: '10 00 52', 74: '82 00 00' });
  await show(app.page, ADVANCED_KEYS_PAGE);
  await expect.poll(() => keys.cap('ArrowUp').textContent()).toBe('WTGL');
  expect(await keys.items.first().textContent()).toMatch(/^WTGL/);
  await keys.edit(0);
  expect(await keys.bench.locator('.key-slot').first().textContent()).toBe('W');
  await keys.button('Cancel editing and close').click();

  await show(app.page, '/keyboard-driver/keyTravel');
  await keys.button('Keys').click();
  const marked = keys.board.locator('[aria-pressed=true]');
  await expect.poll(() => marked.count()).toBe(4);
  expect(await marked.first().getAttribute('aria-label')).toContain('ArrowUp');
  const question = app.page.getByRole('alertdialog');
  await marked.first().dblclick();
  await pressEscape(question.getByText('settings for "W"'));
  // The same locator finds the next page's question, so this one must be gone first.
  await question.waitFor({ state: 'detached' });
  await show(app.page, REMAP_PAGE);
  await keys.cap('ArrowUp').dblclick();
  await pressEscape(question.getByText('mapping for "W"'));

  // On a Mac's layout Alt is the other key.
  await show(app.page, '/keyboard-driver/performance');
  await app.page.getByRole('switch', { name: 'Mac Mode' }).click();
  await show(app.page, ADVANCED_KEYS_PAGE);
  await expect.poll(() => keys.cap('AltLeft').textContent()).toBe('WIN');
  await keys.fill('tgl', ['AltLeft'], ['KeyE']);
  await keys.confirm();
  expect(await keys.cap('AltLeft').textContent()).toBe('WINTGL');
  expect(await keys.items.first().textContent()).toMatch(/^LWinTGL/);
});

scenario(
  'a European keyboard can type the sign of its extra key by an advanced one',
  { route: '/hub' },
  async (app) => {
    await app.plugIn({ productId: 12737, iso: true });
    await show(app.page, ADVANCED_KEYS_PAGE);
    const keys = new AdvancedKeysPage(app);
    await keys.fill('mt', ['K45'], ['ControlLeft', 'K45']);
    await keys.confirm();
    // The two 64 differ in meaning: 64 00 is the time of 100, while 01 64 is the extra key.
    // Between them, 02 01 is the left Control key.
    await expect.poll(() => keys.records()).toBe('81 06 64 00 02 01 01 64');
    expect(await keys.items.innerText()).toContain('<');
  },
);

scenario('every legend fits its key where the key picker is smallest', { route: '/hub' }, async (app) => {
  const keys = await open(app);
  await keys.mode('dks').click();
  for (const width of [1540, 1280, 1232]) {
    await app.page.setViewportSize({ width, height: 900 });
    const tight = await keys.bench.locator('.picker-key').evaluateAll((faces) =>
      faces.filter((face) => {
        // A range measures the text itself, which may be wider than the element around it.
        const text = document.createRange();
        text.selectNodeContents(face);
        return text.getBoundingClientRect().width > face.getBoundingClientRect().width - 1;
      }).map(({ textContent }) => textContent)
    );
    expect(tight, `${width}`).toEqual([]);
  }
});

scenario(
  'a full memory takes no more: what it holds stays, and so does the editor',
  { route: '/hub' },
  async (app) => {
    const keys = await open(app, 1);
    const slots = [Q, W, E, A, S, D, 24, 25];
    // Eight toggles of six bytes lie end to end in 48 bytes, so the third key, for example, points
    // to 12.
    await store(
      app,
      { 0: slots.flatMap(() => [0x82, 4, 100, 0, 1, 4]) },
      Object.fromEntries(slots.map((slot, at) => [slot, [0x82, 6 * at, 0]])),
    );
    await expect.poll(() => keys.items.count()).toBe(8);
    const before = await keys.records();
    // Who comes back from the last one sees it again.
    await keys.edit(7);
    await keys.button('Cancel editing and close').click();
    const [last, list] = await Promise.all([keys.items.last(), keys.bench].map((part) => part.boundingBox()));
    expect(last!.y + last!.height).toBeLessThanOrEqual(list!.y + list!.height);
    await keys.fill('dks', ['KeyP'], ['KeyA', 'KeyB']);
    // B needs a moment, or Confirm would stay disabled. The record then takes 20 bytes, and 48 and
    // 20 make 68, which is too much.
    await keys.strips.nth(1).locator('.stage').first().click();
    await keys.button('Confirm').click();
    await keys.told('Stored advanced key data exceeds maximum size');
    // The refusal has to come before any writing, so neither records (3b) nor table entries (18)
    // may have been sent.
    expect([await sent(app, /3b/), await sent(app, /18/), await keys.records()]).toEqual([[], [], before]);
    // A shorter one has room.
    await keys.clear('row 2').click();
    // With one action the record takes 14 bytes, and 62 fit.
    await keys.confirm();
    await expect.poll(() => keys.items.count()).toBe(9);
    expect(await keys.records()).toContain(before);
  },
);

scenario('records far behind are found, broken ones do no harm, and a refused change leaves nothing behind', {
  route: '/hub',
}, async (app) => {
  const keys = await open(app, 8);
  const tgl = [0x82, 4, 0x2c, 1, 1, 4];
  // Q points to 0x0105, which is 261, where a whole toggle stands. W leads to a record that
  // announces six bytes but is given two, E to the toggle with the wrong type, and S to 65535.
  await store(
    app,
    { 261: tgl, 508: [0x81, 6, 1, 0] },
    { [Q]: [0x82, 5, 1], [W]: [0x81, 0xfc, 1], [E]: [0x84, 5, 1], [S]: [0x82, 0xff, 0xff] },
  );
  await keys.items.getByText('300ms').waitFor();
  expect(await keys.items.count()).toBe(1);

  const [table, area] = [await app.keyboard().area('17'), await app.keyboard().area('3a')];
  await keys.fill('mt', ['KeyA'], ['ControlLeft', 'KeyB']);
  await app.keyboard().fault({ command: '18', act: 'refuse' });
  await keys.button('Confirm').click();
  // Records are written before the table, so the refusal comes when the area has already changed.
  // Seeing that change first matters: without it, the next check could pass before anything was
  // written.
  await expect.poll(() => app.keyboard().area('3a')).not.toEqual(area);
  await expect.poll(() => app.keyboard().area('3a')).toEqual(area);
  expect(await app.keyboard().area('17')).toEqual(table);
  expect(await app.page.locator('[data-sonner-toast]').count()).toBe(0);

  await keys.confirm();
  // The second try also tidies up: the toggle moves from 261 to 0, the new record follows at 6,
  // and the three keys with broken pointers get their own codes back.
  await keys.holds('82 04 2c 01 01 04 81 06 64 00 02 01 01 05', {
    [Q]: '82 00 00',
    [A]: '81 06 00',
    [W]: factory[W],
    [E]: factory[E],
    [S]: factory[S],
  });
  expect(await keys.items.count()).toBe(2);
});
