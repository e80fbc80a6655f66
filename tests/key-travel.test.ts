/*
 * Drives the key travel page in a browser against a test keyboard, and checks what the page shows
 * as well as which bytes and commands reach the keyboard. `open` gives the keyboard identical
 * records and waits until the page has read them, so that a scenario can count commands from a
 * quiet state. The scenarios act through `TravelPage` and read the outcome from the keyboard
 * itself with `holds`, `record` and `sentSince`. Writes arrive some time after the act that causes
 * them, so a mark for `sentSince` has to be taken after earlier traffic has settled.
 */
import { expect } from 'vitest';
import type { Locator, Page } from 'playwright-core';
import { pressEscape, show, type TestApp } from './harness';
import type { TestKeyboard } from './keyboard';
import { placeOf, RemapPage } from './remapPage';
import { scenario } from './scenario';
import { stored } from './support/database';
import { requests } from './support/wire';

const PAGE = '/keyboard-driver/keyTravel';
/**
 * Bytes per key in area 38. The 96 records lie end to end, 1152 bytes in all, and a transfer of
 * the whole area shows up as 21 packets.
 */
const RECORD = 12;
/** What keys do from the factory, by which their records are found. */
const [W, E, A, S, UP] = [0x1a, 0x08, 0x04, 0x16, 0x52];
/**
 * Like `PRESET`, an offset into area 14, read through `setting`.
 */
const PERFORMANCE_MODE = 63;
const PRESET = 58;

/** 96 keys that travel from 0.05 to 4 mm in steps of 0.001. */
const INFO =
  '00 00 71 32 60 01 50 60 04 03 05 01 04 04 00 00 81 AC 0D A0 0F 32 00 C4 09 01 00 E8 03 B0 04 4C 04 00 00 00 00 '
  + '64 00 64 00 64 00 02 0C 64 00 40 00 00 00';
/**
 * Six little-endian pairs in thousandths of a millimetre: actuation, release, quick press, quick
 * release, bottom and top dead zone. So b0 04 is 0x04b0 = 1200, or 1.200 mm. Two high bytes also
 * carry flags: 0x40 in the quick press says that rapid trigger is on, and the upper bits in the
 * bottom dead zone hold the switch type, which a change of the distance must keep.
 */
const FACTORY = 'b0 04 4c 04 64 00 64 00 64 20 64 00';

/** The same event again and again. No timer of the page comes in between, however slow the machine is. */
const quickly = (target: Locator, times: number, event: { click: true } | { key: string }) =>
  target.evaluate(async (element: HTMLElement, [count, what]) => {
    for (let at = 0; at < count; at++) {
      if ('click' in what) element.click();
      else element.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true, cancelable: true, key: what.key }));
      // Gives promise callbacks a turn between two events, but no timer, so a delayed write cannot
      // start halfway through the series.
      await null;
    }
  }, [times, event] as [number, typeof event]);

class TravelPage {
  constructor(readonly page: Page) {}

  /**
   * The comma ends the code, so that a short one such as F1 does not also match F10.
   */
  cap = (code: string) => this.page.locator(`[data-key][aria-label^="${code},"]`);
  /**
   * Codes in the order of the document, not in that of selection. It looks once and does not wait,
   * so poll it where the page may lag behind.
   */
  selected = () =>
    this.page.locator('[data-key][aria-pressed=true]').evaluateAll((caps) =>
      caps.map((cap) => cap.getAttribute('aria-label')!.split(',')[0])
    );
  button = (name: string) => this.page.getByRole('button', { name, exact: true });
  /** Until nothing is on its way to the keyboard. */
  settled = () => expect.poll(() => this.page.locator('[data-on-its-way]').count()).toBe(0);
  toggle = (name: string) => this.page.getByRole('switch', { name }).click();
  view = (name: string) => this.page.getByRole('tab', { name, includeHidden: true });
  /**
   * Answers the open question with the named button; with 'Cancel' it declines.
   */
  confirm = (name = 'Confirm') => this.page.getByRole('alertdialog').getByRole('button', { name }).click();

  /**
   * Finds a column by the slider inside it. Role names match as substrings here, so 'Actuation
   * Point' also finds 'Initial Actuation Point', and 'Release' would be ambiguous beside 'Quick
   * Release'.
   */
  column = (label: string) =>
    this.page.locator('.travel-column').filter({ has: this.page.getByRole('slider', { name: label }) });
  value = (label: string) => this.column(label).getByRole('spinbutton');
  /**
   * Enter commits the number. Scenarios that need an uncommitted one call `fill` on the field
   * instead.
   */
  async type(label: string, text: string) {
    await this.value(label).fill(text);
    await this.value(label).press('Enter');
  }

  /** Presses on the first key and moves to each other one, at the speed of a quick hand. */
  async sweep(...codes: string[]) {
    for (const [at, code] of codes.entries()) {
      const box = (await this.cap(code).boundingBox())!;
      // One jump per key without steps between, so the page gets no event over the keys that are
      // skipped and has to fill them in itself.
      await this.page.mouse.move(box.x + 20, box.y + 20);
      if (at === 0) await this.page.mouse.down();
    }
    await this.page.mouse.up();
  }
}

const hex = (bytes: number[]) => bytes.map((byte) => byte.toString(16).padStart(2, '0')).join(' ');
/**
 * `placeOf` gives a byte offset into area 17, where a key takes three bytes. Offset 6 is therefore
 * key 2, whose travel record starts at byte 24.
 */
const startOf = async (keyboard: TestKeyboard, usage: number) =>
  (await placeOf({ keyboard: () => keyboard }, usage)) / 3 * RECORD;
async function record(keyboard: TestKeyboard, usage: number) {
  const start = await startOf(keyboard, usage);
  return hex((await keyboard.area('38')).slice(start, start + RECORD));
}
/**
 * Polls the keyboard, not the page, because a write follows its act with a delay. It passes at the
 * first match and does not prove that nothing is written afterwards.
 */
const holds = (keyboard: TestKeyboard, usage: number, bytes: string) =>
  expect.poll(() => record(keyboard, usage)).toBe(bytes);
const setting = async (keyboard: TestKeyboard, at: number) => (await keyboard.area('14'))[at];

/**
 * The command is the third and fourth character of a request; 39 writes the travel area and 38
 * reads it.
 */
const commands = async (keyboard: TestKeyboard, since = 0) =>
  requests(await keyboard.log(since)).map((request) => request.slice(2, 4));

/** The commands that were sent since, each with the number of its packets in a row. */
async function sentSince(keyboard: TestKeyboard, since: number) {
  // Neighbours with the same command merge into one run. Two writes without a read between them
  // would show as 39 with 42 packets, so an exact comparison also catches a superfluous write.
  const runs: [string, number][] = [];
  for (const command of await commands(keyboard, since)) {
    if (runs.at(-1)?.[0] === command) runs.at(-1)![1] += 1;
    else runs.push([command, 1]);
  }
  return runs;
}

async function open(app: TestApp): Promise<[TravelPage, TestKeyboard]> {
  const keyboard = await app.plugIn({ productId: 12913, info: INFO });
  await keyboard.change(
    '38',
    Array.from({ length: 96 }, () => FACTORY.split(' ').map((byte) => parseInt(byte, 16))).flat(),
  );
  // The order matters: the page must have drawn its keys and finished both reads before a scenario
  // takes its mark, or these reads would be counted as a result of the first act.
  const travel = new TravelPage(app.page);
  await travel.cap('KeyW').waitFor();
  // Its travel is read with the whole keyboard, and again for the page.
  await expect.poll(async () => (await commands(keyboard)).filter((command) => command === '38').length).toBe(2 * 21);
  return [travel, keyboard];
}

scenario(
  'what is set for the selected keys reaches their bytes alone, once for each act',
  { route: PAGE },
  async (app) => {
    const [travel, keyboard] = await open(app);
    const before = await keyboard.area('38');
    const start = await startOf(keyboard, W);
    await travel.cap('KeyW').click();
    let since = await keyboard.now();
    // So shallow a point is asked about first, and a no writes nothing.
    await travel.type('Actuation Point', '0.099');
    await travel.confirm('Cancel');
    await travel.type('Actuation Point', '1.5');
    await holds(keyboard, W, FACTORY.replace('b0 04', 'dc 05'));
    // Compares the whole area, so a stray change in any other key's record fails too. 1.5 mm is
    // 1500 = 0x05dc, low byte first.
    expect(await keyboard.area('38')).toEqual(before.with(start, 0xdc).with(start + 1, 0x05));
    // One write and one reading back: the declined 0.099 has left no trace on the wire.
    await expect.poll(() => sentSince(keyboard, since)).toEqual([['39', 21], ['38', 21]]);

    // The number being typed belongs to the keys for which it was begun, and so do the last steps.
    await travel.value('Actuation Point').fill('2');
    // Nothing has pressed Enter yet. Giving up the selection commits the 2, and it must land on W
    // (2000 = 0x07d0) although E is selected by then.
    await travel.button('Clear Selection').click();
    await travel.cap('KeyE').click();
    await holds(keyboard, W, FACTORY.replace('b0 04', 'd0 07'));
    // Without this the reading back after the last write could fall behind the new mark and spoil
    // the count.
    await travel.settled();
    since = await keyboard.now();
    // Five steps of 0.001 lead from 1.200 to 1.205, that is 0x04b5, and must go out as a single
    // write.
    await quickly(travel.column('Actuation Point').getByRole('button', { name: 'Increase' }), 5, { click: true });
    await travel.button('Clear Selection').click();
    await travel.cap('KeyA').click();
    await holds(keyboard, E, FACTORY.replace('b0', 'b5'));
    await expect.poll(() => sentSince(keyboard, since)).toEqual([['39', 21], ['38', 21]]);
    expect(await record(keyboard, A)).toBe(FACTORY);
    await travel.value('Release').fill('3');
    // The step starts from the uncommitted 3, which gives 3001 = 0x0bb9.
    await travel.column('Release').getByRole('button', { name: 'Increase' }).click();
    await holds(keyboard, A, FACTORY.replace('4c 04', 'b9 0b'));
    await travel.type('Release', '1.1');

    // Holds the write back long enough for the next click to happen while the switch of A is still
    // on its way.
    await keyboard.fault({ command: '39', act: 'delay', ms: 700 });
    await travel.toggle('Toggle Rapid Trigger mode');
    await travel.cap('KeyS').click();
    // What is still on its way for one key is not shown for the next.
    expect(await app.page.getByRole('switch', { name: 'Toggle Rapid Trigger mode', checked: true }).count()).toBe(0);
    // A click on a selected key takes it out again, so A alone is left for what follows.
    await travel.cap('KeyS').click();
    await travel.type('Quick Press', '.1');
    await holds(keyboard, A, FACTORY.replace('64 00 64 00', '64 40 64 00'));
    await travel.type('Quick Release', '0.2');
    // Press and release are not separate yet, so the release typed here sets both to 200 = 0xc8,
    // and the 0x40 stays in the press.
    await holds(keyboard, A, FACTORY.replace('64 00 64 00', 'c8 40 c8 00'));

    await travel.type('Initial Actuation Point', '3.9');
    await travel.button('Expand dead zone details').click();
    await travel.type('Bottom Dead Zone', '0.3');
    // The actuation point has to leave room for the bottom dead zone: 4.000 - 0.300 = 3.700 mm, or
    // 3700 = 0x0e74, instead of the 3.9 typed. The dead zone itself is 300 = 0x012c, joined with
    // the 0x20 that was there.
    await holds(keyboard, A, '74 0e 4c 04 c8 40 c8 00 2c 21 64 00');
    await travel.type('Bottom Dead Zone', '0.04');
    await travel.confirm('Cancel');
    await expect.poll(() => travel.value('Bottom Dead Zone').inputValue()).toBe('0.300');
    // What is asked about belongs to the keys for which it was typed.
    await travel.value('Bottom Dead Zone').fill('0.04');
    // The click commits the number and so opens the question. S is selected while it is answered,
    // yet the answer may change A only.
    await travel.cap('KeyS').click();
    await travel.confirm();
    await holds(keyboard, A, '74 0e 4c 04 c8 40 c8 00 28 20 64 00');
    expect(await record(keyboard, S)).toBe(FACTORY);
    await travel.cap('KeyS').click();
    await travel.type('Top Dead Zone', '9');
    // 9 is cut to the largest value, 1.000 mm = 0x03e8.
    await holds(keyboard, A, '74 0e 4c 04 c8 40 c8 00 28 20 e8 03');
  },
);

scenario('each selected key gets what is typed or stepped', { route: PAGE }, async (app) => {
  const [travel, keyboard] = await open(app);
  // Only the first six bytes change: W gets another actuation point and a quick press of 0.005
  // with rapid trigger on, so that the two selected keys differ.
  await keyboard.change('38', [0xdc, 0x05, 0x4c, 0x04, 0x05, 0x40], {
    offset: await startOf(keyboard, W),
    report: true,
  });
  await travel.cap('KeyW').click();
  await expect.poll(() => travel.value('Quick Press').inputValue()).toBe('0.005');
  await travel.cap('KeyE').click();
  await travel.type('Actuation Point', '1.2');
  // Both keys are given the same actuation point, but W keeps its own quick press and its rapid
  // trigger flag.
  await holds(keyboard, W, 'b0 04 4c 04 05 40 64 00 64 20 64 00');
  await travel.cap('KeyE').click();

  // The hand rests while it clicks.
  await travel.type('Quick Press', '0.1');
  await holds(keyboard, W, 'b0 04 4c 04 64 40 64 00 64 20 64 00');
  const { x, y } = (await travel.column('Quick Press').getByRole('button', { name: 'Increase' }).boundingBox())!;
  await app.page.mouse.move(x + 5, y + 3);
  // The pointer stays where it is, so the button must not slide away as the number changes. Ten
  // steps of 0.020 from 0.100 give 0.300 = 0x012c, in both press and release.
  for (let click = 0; click < 10; click++) {
    await app.page.mouse.down();
    await app.page.mouse.up();
  }
  await holds(keyboard, W, 'b0 04 4c 04 2c 41 2c 01 64 20 64 00');
  // The field waits, too, until the hand has reached it.
  const field = (await travel.value('Quick Press').boundingBox())!;
  await app.page.mouse.move(field.x + 9, field.y + 9, { steps: 5 });
  expect(await travel.value('Quick Press').boundingBox()).toEqual(field);
});

scenario('a press takes the release along unless they are separate; neither switch changes a value', {
  route: PAGE,
}, async (app) => {
  const [travel, keyboard] = await open(app);
  // Takes bytes 4 to 7 of W and of E, and expects the rest of both records as it was.
  const hold = async (w: string, e: string) => {
    await holds(keyboard, W, FACTORY.replace('64 00 64 00', w));
    await holds(keyboard, E, FACTORY.replace('64 00 64 00', e));
  };
  await keyboard.change('38', [0x64, 0x40, 0xc8, 0], { offset: 4 + await startOf(keyboard, W), report: true });
  await travel.cap('KeyE').click();
  await travel.cap('KeyW').click();
  await expect.poll(() => travel.value('Quick Release').inputValue()).toBe('0.20');
  await travel.toggle('Toggle Rapid Trigger mode');
  // W was on and E off. The first toggle turns both off, the second both on, and W keeps its
  // release of 0.200 throughout.
  await hold('64 00 c8 00', '64 00 64 00');
  await travel.toggle('Toggle Rapid Trigger mode');
  await hold('64 40 c8 00', '64 40 64 00');
  await travel.settled();

  const since = await keyboard.now();
  await travel.toggle('Toggle separate press and release');
  await travel.type('Quick Press', '0.3');
  await hold('2c 41 c8 00', '2c 41 64 00');
  await travel.settled();
  await travel.toggle('Toggle separate press and release');
  await travel.type('Quick Press', '0.4');
  await hold('90 41 90 01', '90 41 90 01');
  // Four acts but two writes: the switch for separate values sends nothing by itself, it only
  // decides whether the next press takes the release along (0.4 mm is 400 = 0x0190).
  await expect.poll(() => sentSince(keyboard, since)).toEqual([['39', 21], ['38', 21], ['39', 21], ['38', 21]]);
});

scenario('only keys with rapid trigger tell its values, and who looks for them learns that none has it', {
  route: PAGE,
}, async (app) => {
  const [travel, keyboard] = await open(app);
  // The last record belongs to no key.
  await keyboard.change('38', [0x40], { offset: 95 * RECORD + 5 });
  await keyboard.change('38', [0xdc, 0x05], { offset: await startOf(keyboard, W), report: true });
  await expect.poll(() => travel.cap('KeyW').textContent()).toBe('W1.500');
  // A missing `data-tip` becomes the text "null", which the pattern does not match.
  const rapid = () =>
    app.page.locator('[data-key]').evaluateAll((caps) =>
      caps.filter((cap) => /quick|rapid/i.test(cap.ariaLabel! + cap.getAttribute('data-tip')))
        .map((cap) => cap.textContent)
    );
  await travel.toggle('Quick Travel');
  await app.page.getByText('Enable RT to fine-tune actuation').waitFor();
  expect([await rapid(), await travel.cap('KeyW').textContent()]).toEqual([[], 'W1.500']);

  await travel.cap('KeyW').click();
  await travel.toggle('Toggle Rapid Trigger mode');
  await expect.poll(rapid).toEqual(['W1.500↓0.100↑0.100']);
});

scenario('a slider follows the pointer without a write, and a held key writes once', { route: PAGE }, async (app) => {
  const [travel, keyboard] = await open(app);
  // Beside a figure, too, no name is cut.
  await keyboard.change('17', [0x20, 0x9f, 0x02], { offset: await placeOf(app, 0x33) });
  await app.page.reload();
  await travel.cap('Semicolon').getByText('Mac Mission Control').waitFor();
  expect(await new RemapPage(app.page).illegible()).toEqual([]);
  await travel.sweep('KeyQ', 'KeyP');
  expect(await travel.selected()).toEqual([...'QWERTYUIOP'].map((letter) => `Key${letter}`));
  await travel.button('Clear Selection').click();
  // The selection follows the pointer back, so S and D drop out again when it returns to A.
  await travel.sweep('KeyA', 'KeyD', 'KeyA');
  expect(await travel.selected()).toEqual(['KeyA']);

  await travel.button('Select All Keys').click();
  const thumb = app.page.getByRole('slider', { name: 'Actuation Point' });
  const box = (await thumb.boundingBox())!;
  const since = await keyboard.now();
  await app.page.mouse.move(box.x + 9, box.y + 4);
  await app.page.mouse.down();
  const shown = () => travel.value('Actuation Point').inputValue();
  let last = await shown();
  for (let at = 1; at <= 10; at++) {
    await app.page.mouse.move(box.x + 9, box.y + 4 + 5 * at);
    // Waits for a new number at each move, which proves that the slider follows during the drag
    // and not only when it is let go.
    await expect.poll(shown).not.toBe(last);
    last = await shown();
  }
  // While the button is down the field moves on, but the key cap still shows the old value and no
  // command is sent.
  expect([await travel.cap('KeyW').textContent(), await sentSince(keyboard, since)]).toEqual(['W1.200', []]);
  await app.page.mouse.up();
  await expect.poll(() => travel.cap('KeyW').textContent()).toBe(`W${last}`);
  await expect.poll(() => sentSince(keyboard, since)).toEqual([['39', 21], ['38', 21]]);

  // Whoever tries a key then does not mean the slider.
  await app.page.keyboard.press('End');
  await app.page.keyboard.press('Tab');
  await thumb.focus();
  await quickly(thumb, 40, { key: 'ArrowDown' });
  // 40 steps of 0.001. `toFixed` removes the rounding error of the addition.
  const expected = (Number(last) + 0.04).toFixed(3);
  await expect.poll(() => travel.cap('KeyW').textContent()).toBe(`W${expected}`);
  await expect.poll(() => sentSince(keyboard, since)).toEqual([['39', 21], ['38', 21], ['39', 21], ['38', 21]]);

  // On the slider and in the field every key that points up leads up the scale, to smaller values.
  await thumb.press('PageUp');
  await travel.value('Actuation Point').press('ArrowUp');
  // PageUp takes 0.010 off and ArrowUp 0.001.
  await expect.poll(shown).toBe((Number(expected) - 0.011).toFixed(3));
});

scenario(
  'a preset is seen before it is applied, and left only when that is confirmed',
  { route: PAGE },
  async (app) => {
    const [travel, keyboard] = await open(app);
    const since = await keyboard.now();
    await travel.view('Preset').click();
    await app.page.getByRole('radio', { name: 'Esports' }).hover();
    await expect.poll(() => travel.cap('KeyW').textContent()).toBe('W1.000↓0.010↑0.010');
    expect(await sentSince(keyboard, since)).toEqual([]);

    await app.page.getByRole('radio', { name: 'Esports' }).click();
    await keyboard.fault({ command: '15', act: 'refuse', times: 4 });
    await travel.confirm();
    await app.page.getByText('Failed to apply preset. Try again').waitFor();
    await keyboard.heal();
    // The keyboard must end with its old travel once the preset has failed. The question stays
    // open, so the next line can confirm the same preset again.
    await expect.poll(() => record(keyboard, W)).toBe(FACTORY);
    await travel.confirm();
    await holds(keyboard, W, 'e8 03 4c 04 0a 40 0a 00 64 20 64 00');
    await expect.poll(() => setting(keyboard, PRESET)).toBe(2);
    // What the end of the page cuts short is taken back.
    await app.page.getByRole('alertdialog').waitFor({ state: 'detached' });

    // What a reload cuts short is taken back.
    await expect.poll(() => stored(app.page, 'turns', 'unfinished-changes')).toEqual([]);
    // When W changes places with the arrow, the travel stays where it is.
    const [w, up] = [await placeOf(app, W), await placeOf(app, UP)];
    await keyboard.change('17', [0x10, 0, UP], { offset: w });
    await keyboard.change('17', [0x10, 0, W], { offset: up });
    await app.page.reload();
    await travel.cap('KeyW').waitFor();
    await expect.poll(() => travel.view('Preset').getAttribute('aria-selected')).toBe('true');
    // `toContain`, because the cap no longer begins with W after the exchange.
    await expect.poll(() => travel.cap('KeyW').textContent()).toContain('1.000↓0.010↑0.010');
    await travel.view('Custom').click();
    await travel.confirm('Cancel');
    expect([await setting(keyboard, PRESET), await travel.view('Custom').getAttribute('aria-selected')]).toEqual([
      2,
      'false',
    ]);
    await travel.view('Custom').click();
    await travel.confirm();
    await expect.poll(() => travel.view('Custom').getAttribute('aria-selected')).toBe('true');
    // Leaving the preset clears only the setting; the travel it wrote (1.000 mm, e8 03) stays.
    expect([await setting(keyboard, PRESET), (await record(keyboard, W)).slice(0, 5)]).toEqual([0, 'e8 03']);

    // A step counts from the value, also from one between two steps of the grid.
    await travel.cap('KeyW').click();
    await travel.column('Quick Press').getByRole('button', { name: 'Increase' }).click();
    await holds(keyboard, W, 'e8 03 4c 04 1e 40 1e 00 64 20 64 00');
    // What is typed goes to the grid also where a step follows at once.
    await travel.value('Quick Press').fill('0.13');
    await travel.value('Quick Press').press('ArrowDown');
    // 0.13 lies off the grid of 0.020 and first becomes 0.120; the step then leads to 0.140 =
    // 0x8c.
    await holds(keyboard, W, 'e8 03 4c 04 8c 40 8c 00 64 20 64 00');

    // A preset goes by what the keys type now. What is selected for one view is no part of the other.
    await travel.view('Preset').click();
    await app.page.getByRole('radio', { name: 'Extreme' }).hover();
    // The arrow key now types W, so it takes the place of KeyW among the four.
    await expect.poll(travel.selected).toEqual(['KeyA', 'KeyS', 'KeyD', 'ArrowUp']);
    // A question that is opened by keys is not about the preset on which the mouse rests.
    await app.page.keyboard.press('Tab');
    await app.page.getByRole('radio', { name: 'Balanced' }).press('Enter');
    await expect.poll(travel.selected).toEqual([]);
    await travel.confirm('Cancel');
    await travel.view('Custom').click();
    await expect.poll(travel.selected).toEqual(['KeyW']);
  },
);

scenario(
  'a finer precision moves every key to its grid; a restore keeps the switch types',
  { route: PAGE },
  async (app) => {
    const [travel, keyboard] = await open(app);
    await travel.cap('KeyW').click();
    await travel.toggle('Toggle Performance Overclock');
    await expect.poll(() => setting(keyboard, PERFORMANCE_MODE)).toBe(2);
    await travel.settled();
    const start = await startOf(keyboard, S);
    // Prepares S, which is not selected, with a quick press of 0.013 and a bottom dead zone of 0
    // that still carries its switch type.
    await keyboard.change('38', [13, 0], { offset: start + 4 });
    await keyboard.change('38', [0, 0x20], { offset: start + 8, report: true });
    await app.page.getByRole('radio', { name: '0.005' }).click();
    await app.page.getByText('Setting RT precision to 0.005 mm').waitFor();
    expect(await setting(keyboard, PERFORMANCE_MODE)).toBe(2);
    await travel.confirm();
    // 13 moves to 15 = 0x0f, the nearest multiple of 5. The 100s already fit, and the dead zone of
    // 0 keeps its 0x20.
    await holds(keyboard, S, 'b0 04 4c 04 0f 00 64 00 00 20 64 00');
    expect(await setting(keyboard, PERFORMANCE_MODE)).toBe(1);

    await travel.settled();
    await keyboard.change('38', [0, 0x50], { offset: start + 8, report: true });
    await travel.button('Restore Defaults').click();
    await travel.confirm();
    // The dead zone returns to 0.100 (0x64), while the 0x50 set above survives in place of the
    // factory's 0x20.
    await holds(keyboard, S, FACTORY.replace('64 20', '64 50'));
    await expect.poll(() => setting(keyboard, PERFORMANCE_MODE)).toBe(3);
  },
);

scenario(
  'a keyboard that refuses loses nothing, and a restored key is one of the default layer',
  { route: PAGE },
  async (app) => {
    const [travel, keyboard] = await open(app);
    const before = await keyboard.area('38');
    const start = await startOf(keyboard, W);
    // Refuses a packet in the middle of reading. If the page took the gap for data, its next write
    // of the whole area would damage other keys, which the comparison below would show.
    await keyboard.fault({ command: '38', chunk: 3, act: 'refuse' });
    await keyboard.change('17', [0x82, 0, 0], { offset: await placeOf({ keyboard: () => keyboard }, A) });
    await app.page.reload();
    await travel.cap('KeyW').click();
    await travel.type('Actuation Point', '1.5');
    await holds(keyboard, W, FACTORY.replace('b0 04', 'dc 05'));
    expect(await keyboard.area('38')).toEqual(before.with(start, 0xdc).with(start + 1, 0x05));

    await keyboard.fault({ command: '39', act: 'refuse', times: 0 });
    await travel.type('Actuation Point', '2.5');
    // After the refusal the field returns to the last value that the keyboard accepted.
    await expect.poll(() => travel.value('Actuation Point').inputValue()).toBe('1.500');
    await keyboard.heal();
    expect(await app.page.locator('[data-sonner-toast]').count()).toBe(0);

    await show(app.page, '/keyboard-driver/pressKey');
    await app.page.getByRole('group', { name: 'Windows Fn' }).getByRole('button').first().click();
    await show(app.page, '/keyboard-driver/keyTravel');
    // S still has its factory function, so there is nothing to restore and nothing is asked; A was
    // given another one above.
    await travel.cap('KeyS').dblclick();
    expect(await app.page.getByRole('alertdialog').count()).toBe(0);
    const since = await keyboard.now();
    await travel.cap('KeyA').dblclick();
    // The two clicks of a double click cancel out, so A does not stay selected.
    expect(await travel.selected()).toEqual(['KeyW']);
    await travel.confirm();
    await app.page.getByText('Restored').first().waitFor();
    expect((await sentSince(keyboard, since)).map(([command]) => command)).not.toContain('34');
  },
);

scenario('a second press on a key of a pair asks before both lose their function, and Enter is no yes', {
  route: PAGE,
}, async (app) => {
  const [travel, keyboard] = await open(app);
  const places = await Promise.all([A, S].map((usage) => placeOf({ keyboard: () => keyboard }, usage)));
  // Each entry names a key by its number, which is its offset in area 17 divided by three, and by
  // its usage. The loop below then marks the functions of both keys as belonging to the pair.
  await keyboard.change('3a', [0x83, 6, ...places.flatMap((place, at) => [place / 3, 1, [A, S][at]])]);
  for (const offset of places) await keyboard.change('17', [0x83, 0, 0], { offset });
  await app.page.reload();
  const question = app.page.getByRole('alertdialog');
  await travel.cap('KeyA').dblclick();
  await question.getByText('Linked dual-key rules will also be cleared').waitFor();
  await app.page.keyboard.press('Enter');
  await pressEscape(question);
  await question.waitFor({ state: 'detached' });
  // It is still one of a pair, or nothing would be asked.
  await travel.cap('KeyA').dblclick();
  await travel.confirm();
  await expect.poll(async () => {
    const table = await keyboard.area('17');
    // The third byte of a function holds the usage. Both keys must have theirs back although only
    // A was pressed.
    return places.map((place) => table[place + 2]);
  }).toEqual([A, S]);
});

scenario(
  'a keyboard with fewer abilities is offered no more than it has',
  { keyboards: ['12924'], route: PAGE },
  async (app) => {
    const travel = new TravelPage(app.page);
    await travel.cap('KeyW').click();
    await travel.value('Actuation Point').waitFor();
    expect(await app.page.getByText(/Performance Overclock|Dead Zone|Preset/).count()).toBe(0);
    await travel.type('Actuation Point', '1.234');
    // This keyboard counts in hundredths: 1.234 becomes 1.23, or 123 = 0x7b.
    await expect.poll(() => record(app.keyboard(), W)).toMatch(/^7b 00/);
  },
);
