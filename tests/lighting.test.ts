/*
 * Drives the lighting page in a real browser and checks the outcome on a virtual keyboard: the
 * bytes of its settings and colour areas, and the requests in its log. Most scenarios make a
 * change on the page, then poll an area until it equals the earlier bytes with just the expected
 * ones replaced, which also shows that the neighbouring bytes were left alone. Faults that delay
 * or refuse a write command open the moments in which clicks overlap or a change must be taken
 * back. Later scenarios follow the test colours of a calibration through cancelling, unplugging,
 * closing and a killed page, and the questions asked while music plays.
 */
import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import { elapse, pressByReader, pressEscape, show, type TestApp } from './harness';
import { placeOf } from './remapPage';
import { scenario } from './scenario';
import { stored } from './support/database';
import { makeUpSound } from './support/madeUpSound';
import { requests } from './support/wire';

const PAGE = '/keyboard-driver/light-effect';
const INFO = '12';
/**
 * Read with 14 and written with 15; byte 1 is the effect, byte 2 the brightness and byte 3 the
 * speed.
 */
const SETTINGS = '14';
/**
 * Read with 19 and written with 1a. How many bytes a key has depends on the keyboard: the
 * scenarios reckon with three on 12924 and with four on 12819, where a mark for breathing comes
 * first.
 */
const COLOURS = '19';

/** The lighting page as somebody sees it who sits before it. */
class LightingPage {
  readonly board: Locator;
  readonly bench: Locator;

  /**
   * A locator is looked up anew at each use, so this can be made while another page is still
   * shown.
   */
  constructor(readonly page: Page) {
    this.board = page.getByRole('group', { name: 'Keyboard layout preview' });
    this.bench = page.getByRole('region', { name: 'Lighting parameters' });
  }

  cap = (name: string) => this.board.getByRole('button', { name, exact: true });
  /**
   * The search stays inside the Mode group, because the Color Mode group has a choice named
   * "Custom" too.
   */
  effect = (name: string) =>
    this.bench.getByRole('radiogroup', { name: 'Mode', exact: true }).getByRole('radio', { name, exact: true });
  button = (name: string) => this.page.getByRole('button', { name, exact: true });
  toggle = (name: string) => this.page.getByRole('switch', { name });
  told = (text: string) => this.page.getByText(text, { exact: true }).first().waitFor();

  async colour(red: number, green: number, blue: number): Promise<void> {
    for (const [name, value] of Object.entries({ R: red, G: green, B: blue })) {
      await this.bench.getByRole('textbox', { name, exact: true }).fill(String(value));
    }
    await this.page.keyboard.press('Enter');
  }

  /**
   * Returns without waiting for the first test colour. Who needs it on the keyboard must wait for
   * the button "Looks Correct".
   */
  async calibrate(): Promise<void> {
    await this.button('Color Calibration').click();
    await this.button('Start Calibration').click();
  }
}

const sent = async (app: TestApp, since: number, only: RegExp) => requests(await app.keyboard().log(since), only);
const hexOf = (bytes: number[]) => Buffer.from(bytes).toString('hex');

scenario('quick clicks over many effects write the last one alone; bytes that nobody names stay', {
  keyboards: ['12924'],
  route: '/hub',
}, async (app) => {
  const lighting = new LightingPage(app.page);
  const keyboard = app.keyboard();
  // Seventy bytes that nearly all differ, so one that is lost, moved or reset shows up in the
  // comparison. Bytes 1 and 5 are set apart: the effect starts at 10 instead of 3, and byte 5 is 0
  // instead of 11.
  const odd = Array.from({ length: 70 }, (_, at) => (at === 1 ? 10 : at === 5 ? 0 : 2 * at + 1));
  await keyboard.change(SETTINGS, odd);
  await show(app.page, PAGE);
  await lighting.cap('KeyA').waitFor();
  // Settings that are changed before its first profile has taken them are read once more.
  await expect.poll(() => stored(app.page, 'deviceProfiles')).toHaveLength(1);
  const start = await app.keyboard().now();
  await keyboard.fault({ command: '15', act: 'delay', ms: 150, times: 0 });
  // All three clicks happen in one task of the page, so no answer from the keyboard can come
  // between them. Clicks sent one by one from the test would leave gaps.
  const highlighted = await app.page.evaluate(async () => {
    const tiles = [...document.querySelectorAll<HTMLElement>('.mode-selector [role=radio]')];
    for (const name of ['Neon Glow', 'Off', 'Light Drift']) tiles.find((tile) => tile.textContent === name)!.click();
    await new Promise(requestAnimationFrame);
    return tiles.filter((tile) => tile.ariaChecked === 'true').map((tile) => tile.textContent);
  });
  // None of the clicked tiles is lit after one frame: the write is held up for 150 ms and the
  // highlight has not moved ahead of it.
  expect(highlighted).toEqual(['Steady Glow']);
  await expect.poll(() => lighting.effect('Light Drift').getAttribute('aria-checked')).toBe('true');

  const wanted = odd.with(1, 5);
  expect(await keyboard.area(SETTINGS)).toEqual(wanted);
  // The highlight comes before the keyboard has been read again.
  await expect.poll(() => sent(app, start, /1[45]/)).toHaveLength(4);
  // After the report number come the command, two bytes of offset and the count; the data begins
  // at the ninth byte, hex digit 16. Seventy bytes take two parts: 0x38 = 56 bytes from offset 0,
  // then 0x0e = 14 from offset 56, with zeros filling the rest of the report.
  const [first, second, ...reading] = await sent(app, start, /1[45]/);
  expect([first, second].map((hex) => [hex!.slice(2, 10), hex!.slice(16)])).toEqual([
    ['15000038', hexOf(wanted.slice(0, 56))],
    ['1538000e', expect.stringMatching(`^${hexOf(wanted.slice(56))}0*$`)],
  ]);
  expect(reading.map((hex) => hex.slice(2, 4))).toEqual(['14', '14']);

  // Whoever leaves a tab at once keeps the effect that he pressed there.
  await app.page.evaluate(() => {
    // The press and the change of tab run in one task, so the first tab goes away before the page
    // can do anything later about the effect.
    document.querySelector<HTMLElement>('.mode-selector [role=radio]')!.click();
    const [, logo] = document.querySelectorAll('[role=tab]');
    logo!.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  });
  await lighting.effect('Breathing Light').click();
  // Byte 1 shows that the hasty press arrived, byte 25 that the effect of the second tab was
  // written without undoing it.
  await expect.poll(() => keyboard.area(SETTINGS)).toEqual(wanted.with(1, 0).with(25, 2));

  // Offset 1 puts 2 into the effect and 3 into the brightness. The page has to show both from the
  // report alone.
  await keyboard.change(SETTINGS, [2, 3], { offset: 1, report: true });
  await app.page.getByRole('tab', { name: 'Backlight' }).click();
  await expect.poll(() => lighting.effect('Neon Glow').getAttribute('aria-checked')).toBe('true');
  await expect.poll(() => app.page.getByRole('slider', { name: 'Brightness' }).getAttribute('aria-valuenow')).toBe('3');
});

scenario('each slider of light goes to the last step that the keyboard has, and back to the first', {
  keyboards: ['12819'],
  route: '/hub',
}, async (app) => {
  const lighting = new LightingPage(app.page);
  const keyboard = app.keyboard();
  // Its last steps of brightness and speed; what is marked breathes.
  await keyboard.change(INFO, [5, 2], { offset: 12 });
  await keyboard.change(SETTINGS, [1], { offset: 68 });
  await show(app.page, PAGE);
  // `at` is the byte of the settings that the slider moves. End must write the last step and Home
  // 0, which catches a scale that starts at 1 or ends too early.
  const goesTo = async (name: string, at: number, last: number) => {
    for (const [key, step] of [['End', last], ['Home', 0]] as const) {
      await app.page.getByRole('slider', { name, exact: true }).press(key);
      await expect.poll(async () => (await keyboard.area(SETTINGS))[at]).toBe(step);
    }
  };
  await goesTo('Brightness', 2, 5);
  await goesTo('Speed', 3, 2);
  await lighting.effect('Custom').click();
  await app.page.keyboard.press('Tab');
  await goesTo('Breathing Speed', 69, 4);
});

scenario('colours and keys that cannot be chosen yet say what is missing', {
  keyboards: ['12924'],
  route: PAGE,
}, async ({ page }) => {
  const lighting = new LightingPage(page);
  const tip = page.getByRole('tooltip');
  // Until the effect is checked the page may not have read the settings, and the hints below
  // depend on them.
  await lighting.effect('Steady Glow').and(page.locator('[aria-checked=true]')).waitFor();
  // A locator's click would wait for the button to become enabled. The bare mouse presses it as it
  // is, 9 pixels inside its corner.
  const press = async (name: string) => {
    const { x, y } = (await page.getByRole('button', { name, includeHidden: true }).boundingBox())!;
    await page.mouse.click(x + 9, y + 9);
  };
  await press('Custom #ff3b30');
  expect(await tip.textContent()).toBe('Set Color Mode to Custom to choose a color');
  await press('Select All Keys');
  expect(await tip.textContent()).toBe('Only available with the Custom effect');
  await lighting.effect('Custom').click();
  await press('Custom #ff3b30');
  expect(await tip.textContent()).toBe('Select keys on the keyboard first');
  await lighting.button('Select All Keys').click();
  await press('Custom #ff3b30');
  expect(await tip.count()).toBe(0);
  // The colours of the other tabs are not for keys.
  await page.getByRole('tab', { name: 'Logo Light' }).click();
  await expect.poll(() => lighting.button('Clear Selection').count()).toBe(0);
  expect(await lighting.cap('KeyW').isDisabled()).toBe(true);
});

scenario('chosen keys get their colour, which is there at the next start; a refused colour is taken back', {
  keyboards: ['12924'],
  route: PAGE,
}, async (app) => {
  const lighting = new LightingPage(app.page);
  const keyboard = app.keyboard();
  // The places of W, A, S and D in the colour area, from their HID usages; the first two are used
  // alone further down.
  const places = await Promise.all([0x1a, 0x04, 0x16, 0x07].map((usage) => placeOf(app, usage)));
  await lighting.effect('Custom').click();
  const settings = await keyboard.area(SETTINGS);
  await lighting.cap('KeyW').click();
  // W is clicked, then a sweep from A to D takes in S on its way, which makes four keys.
  const [from, to] = await Promise.all(['KeyA', 'KeyD'].map(async (name) => (await lighting.cap(name).boundingBox())!));
  await app.page.mouse.move(from!.x + 20, from!.y + 20);
  await app.page.mouse.down();
  await app.page.mouse.move(to!.x + 20, to!.y + 20, { steps: 3 });
  await app.page.mouse.up();
  await expect.poll(() => lighting.board.locator('[aria-pressed=true]').count()).toBe(4);

  const before = await keyboard.area(COLOURS);
  // Three bytes replace three, so the length stays the same and the places of the other keys
  // remain right.
  const painted = places.reduce((bytes, at) => bytes.toSpliced(at, 3, 255, 128, 0), before);
  await lighting.colour(255, 128, 0);
  await expect.poll(() => keyboard.area(COLOURS)).toEqual(painted);
  // A press on the board leaves the field where the last channel is typed: it is for the keys selected until then.
  const type = (channel: string, value: string) =>
    lighting.bench.getByRole('textbox', { name: channel, exact: true }).fill(value);
  await type('B', '9');
  // This press does two things in order: it ends the typed 9 for all four keys, and then it starts
  // a new selection with A alone.
  await lighting.cap('KeyA').click();
  const bluer = places.reduce((bytes, at) => bytes.with(at + 2, 9), painted);
  await expect.poll(() => keyboard.area(COLOURS)).toEqual(bluer);
  // They have their colour: the next one is for what was pressed since.
  await type('G', '90');
  await lighting.cap('KeyW').click();
  const [w, a] = places as [number, number];
  // Only A turns darker. Pressing W ended the 90 for A and began the next selection, so the colour
  // after it goes to W alone.
  const darker = bluer.with(a + 1, 90);
  await expect.poll(() => keyboard.area(COLOURS)).toEqual(darker);
  await lighting.colour(255, 100, 0);
  await expect.poll(() => keyboard.area(COLOURS)).toEqual(darker.toSpliced(w, 3, 255, 100, 0));
  const green = lighting.bench.getByRole('textbox', { name: 'G', exact: true });
  await green.click();
  // Clicking the field must select its whole text. With the cursor merely at the end, Backspace
  // and the digits would turn 100 into 10129.
  for (const key of ['Backspace', '1', '2', '9']) await app.page.keyboard.press(key);
  expect(await green.inputValue()).toBe('129');
  for (const key of ['Backspace', '8', 'Enter']) await app.page.keyboard.press(key);
  const look = () =>
    lighting.cap('KeyW').evaluate((cap) => [cap.style.getPropertyValue('--paint'), getComputedStyle(cap).color]);
  await expect.poll(look).toEqual(['rgb(255 128 0)', 'rgb(20, 20, 20)']);
  const wanted = darker.toSpliced(w, 3, 255, 128, 0);
  await expect.poll(() => keyboard.area(COLOURS)).toEqual(wanted);
  // The settings were read right after the click on Custom, perhaps before the effect had been
  // written, so the bytes before the brightness are left out.
  expect((await keyboard.area(SETTINGS)).slice(2)).toEqual(settings.slice(2));

  await lighting.button('Select All Keys').click();
  // Parts are counted from 0, so the first part of the new colours has already been taken when the
  // second is refused. Equal bytes afterwards mean that the first part was put back too.
  await keyboard.fault({ command: '1a', chunk: 1, act: 'refuse' });
  await lighting.button('Custom #3b6cff').click();
  await lighting.told('Save failed');
  await expect.poll(() => keyboard.area(COLOURS)).toEqual(wanted);
  await expect.poll(look).toEqual(['rgb(255 128 0)', 'rgb(20, 20, 20)']);

  // Who only visits the fields paints nothing, nor who takes back what was typed.
  await lighting.bench.getByRole('textbox', { name: 'R', exact: true }).click();
  for (const key of ['7', 'Escape']) await app.page.keyboard.press(key);
  await lighting.bench.getByRole('textbox', { name: 'R', exact: true }).click();
  for (const key of ['Tab', '7', 'Escape', 'Tab']) await app.page.keyboard.press(key);
  await lighting.button('Clear Selection').click();
  // Going through a blank page makes the app start afresh, so the colour on the cap cannot come
  // from the memory of the earlier page.
  await app.page.goto('about:blank');
  await app.page.goto(app.host.page);
  await expect.poll(look).toEqual(['rgb(255 128 0)', 'rgb(20, 20, 20)']);
  expect(await keyboard.area(COLOURS)).toEqual(wanted);
  // Next day one channel of a key is changed.
  await lighting.cap('KeyW').click();
  await green.fill('90');
  await app.page.keyboard.press('Enter');
  // One channel is written and the other two keep their values, so after a fresh start the page
  // must still know the key's own colour: 255, 128, 0 becomes 255, 90, 0.
  await expect.poll(() => keyboard.area(COLOURS)).toEqual(wanted.with(w + 1, 90));
  await app.page.keyboard.press('Tab');
  await lighting.cap('KeyA').press('Enter');
  // Pressing A from the keyboard also starts a new selection, which lets W go.
  await lighting.cap('KeyW').and(app.page.locator('[aria-pressed=false]')).waitFor();
  // By keys another number can be tried at once.
  await green.focus();
  // Enter has to leave the number selected, so that the next digits replace it: the field ends at
  // 20, not at 1020.
  for (const key of ['1', '0', 'Enter', '2', '0', 'Enter']) await app.page.keyboard.press(key);
  expect(await green.inputValue()).toBe('20');
  expect(new URL(app.page.url()).hash).toBe(`#${PAGE}`);
});

// For a product without `hasOwn` the test has to create the second profile and apply it; otherwise
// a press on it is enough.
for (const [productId, hasOwn] of [[12913, true], [12924, false]] as const) {
  scenario(`what is selected in one profile of ${productId} is not in another`, { route: '/hub' }, async (app) => {
    const { page } = app;
    const lighting = new LightingPage(page);
    // The attribute must be present with this very value, so a cap that has no `aria-pressed` yet
    // does not pass as unselected.
    const isSelected = (is: boolean) => lighting.cap('KeyW').and(page.locator(`[aria-pressed=${is}]`)).waitFor();
    const keyboard = await app.plugIn({ productId });
    // It is opened before its first profile is made, which takes its macros.
    await keyboard.fault({ command: '1b', act: 'delay', ms: 200, times: 0 });
    await page.locator('.showcase-card .enter').click();
    await lighting.effect('Custom').click();
    await lighting.cap('KeyW').click();
    if (!hasOwn) await expect.poll(() => stored(page, 'deviceProfiles')).toHaveLength(1);
    // The first profile is stored by now where one has to be made. The selection must outlive
    // that, and the pause gives a late reset time to happen.
    await elapse(page, 100);
    await isSelected(true);

    await show(page, '/keyboard-driver/setting');
    const profile = page.getByRole('button', { name: /^Profile 2/ });
    if (!hasOwn) await page.getByRole('button', { name: /^Create/ }).click();
    await profile.click();
    if (!hasOwn) await lighting.button('Apply to Device').click();
    await profile.and(page.locator('[aria-pressed=true]')).waitFor();
    await keyboard.change(SETTINGS, [17], { offset: 1, report: true });
    await show(page, PAGE);
    await isSelected(false);
  });
}

scenario('the board follows the colour picker at once, the keyboard gets the last colour when it rests', {
  keyboards: ['12924'],
  route: PAGE,
}, async (app) => {
  const lighting = new LightingPage(app.page);
  await lighting.cap('KeyA').waitFor();
  await lighting.bench.getByRole('radiogroup', { name: 'Color Mode' }).getByRole('radio', { name: 'Custom' }).click();
  const picker = app.page.locator('.ui-colour-picker > .shades');
  const colour = async () => (await app.keyboard().area(SETTINGS)).slice(6, 9);
  // The press near the top left corner gives a shade close to white. Waiting until the colour is
  // no longer pure white keeps this first write out of the count that starts below.
  await picker.hover({ position: { x: 2, y: 2 } });
  await app.page.mouse.down();
  await expect.poll(colour).not.toEqual([255, 255, 255]);

  const start = await app.keyboard().now();
  // The moves come from the page's own clock, so that a slow machine makes no pause between them.
  await picker.evaluate(async (field) => {
    const canvas = document.querySelector<HTMLCanvasElement>('.keyboard-board > .gap')!;
    // Collects the different colours seen in one pixel of the board's canvas. Three of them prove
    // that the board follows during the drag and does not jump at its end.
    const lights = new Set<string>();
    const { left, top, width } = field.getBoundingClientRect();
    const pause = (ms: number) =>
      new Promise((resolve) => {
        setTimeout(resolve, ms);
      });
    // A busy machine draws few pictures a second.
    while (lights.size < 3) {
      // One sweep takes twenty steps of 50 ms and ends at the right edge. However many sweeps are
      // needed, the last colour is therefore the same pure red.
      for (let at = 1; at <= 20; at++) {
        await pause(50);
        const place = { clientX: left + (width * at) / 20, clientY: top };
        field.dispatchEvent(new PointerEvent('pointermove', { ...place, buttons: 1, bubbles: true }));
        lights.add(String(canvas.getContext('2d')!.getImageData(4, 4, 1, 1).data));
      }
    }
  });
  await expect.poll(colour).toEqual([255, 0, 0]);
  await app.page.mouse.up();
  // A write of the settings comes in several parts, and only the first has offset 0. Counting
  // those counts whole writes: one for the entire drag.
  const beginnings = (await sent(app, start, /15/)).filter((hex) => hex.startsWith('061500'));
  expect(beginnings).toHaveLength(1);

  // A channel that was typed without an end comes before the colour that is pressed next, not over it.
  await lighting.bench.getByRole('textbox', { name: 'G', exact: true }).fill('99');
  await picker.click({ position: { x: 2, y: 2 } });
  // A green above 200 can only be that of the pale corner. Had the typed 99 come last, it would
  // have replaced it.
  await expect.poll(async () => (await colour())[1]).toBeGreaterThan(200);
});

scenario('the lights of a keyboard that breathes: those that are selected, and no others', {
  keyboards: ['12819'],
  route: PAGE,
}, async (app) => {
  const lighting = new LightingPage(app.page);
  const keyboard = app.keyboard();
  await lighting.toggle('Strobe Mode').click();
  const settings = await keyboard.area(SETTINGS);
  const start = await app.keyboard().now();
  await lighting.button('Cancel').click();
  await lighting.toggle('Strobe Mode').click();
  // Neither the cancelled question nor the one still open may have sent anything.
  expect(await sent(app, start, /15/)).toEqual([]);
  await lighting.button('Confirm').click();
  await expect.poll(() => keyboard.area(SETTINGS)).toEqual(settings.toSpliced(65, 2, 1, 1));
  // Two requests are one write, since the area is longer than the 56 bytes that fit in a part.
  expect(await sent(app, start, /15/)).toHaveLength(2);
  // Switching off asks nothing and puts both bytes back.
  await lighting.toggle('Strobe Mode').click();
  await expect.poll(() => keyboard.area(SETTINGS)).toEqual(settings);

  await lighting.effect('Custom').click();
  await lighting.toggle('Breathing Mode').click();
  await expect.poll(async () => (await keyboard.area(SETTINGS))[68]).toBe(1);
  const colours = await keyboard.area(COLOURS);
  await keyboard.fault({ command: '1a', act: 'delay', ms: 40, times: 0 });
  for (const name of ['F3', 'F7'])
    await lighting.cap(name).locator('[data-light]').click({ position: { x: 30, y: 30 } });
  // With four bytes a key, the mark of F3 is byte 3 * 4 = 12 and that of F7 is byte 7 * 4 = 28.
  const breathing = colours.with(12, 1).with(28, 1);
  await expect.poll(() => keyboard.area(COLOURS)).toEqual(breathing);
  await lighting.colour(1, 2, 3);
  // The mark stays 1 and the three channels follow it, so a colour given while the keyboard
  // breathes does not stop a key from breathing.
  await expect.poll(() => keyboard.area(COLOURS)).toEqual(
    breathing.toSpliced(12, 4, 1, 1, 2, 3).toSpliced(28, 4, 1, 1, 2, 3),
  );
  expect(await lighting.board.locator('[data-selected]').count()).toBe(2);
  await lighting.cap('F7').and(app.page.locator('[aria-pressed=true][aria-description="R 1 G 2 B 3"]')).waitFor();
  await pressByReader(lighting.cap('F5'));
  await lighting.cap('F5').and(app.page.locator('[aria-pressed=true]')).waitFor();
  await lighting.button('Clear Selection').click();
  // Looks at each fourth byte alone, the marks, and keeps those that are not 0; the colours
  // between them may be anything.
  await expect.poll(async () => (await keyboard.area(COLOURS)).filter((byte, at) => at % 4 === 0 && byte)).toEqual([]);
});

scenario('what breathes stays marked until somebody takes it out, and a selection ends with the breathing', {
  keyboards: ['12819'],
  route: PAGE,
}, async (app) => {
  const lighting = new LightingPage(app.page);
  const keyboard = app.keyboard();
  // Gives the numbers of the marked keys: a mark in byte 12 gives 12 / 4 = 3, which is F3.
  const marked = async () =>
    (await keyboard.area(COLOURS)).flatMap((byte, at) => (at % 4 === 0 && byte ? [at / 4] : []));
  const selected = () => lighting.board.locator('[data-selected]').count();
  const breathe = () => lighting.toggle('Breathing Mode').click();
  const press = (name: string) => lighting.cap(name).locator('[data-light]').click({ position: { x: 30, y: 30 } });
  await lighting.effect('Custom').click();
  await press('F3');
  await press('F7');
  await breathe();
  await expect.poll(marked).toEqual([3, 7]);
  await expect.poll(selected).toBe(2);

  // Once all has come to rest.
  await elapse(app.page, 500);
  // The effect is already chosen. Pressing it once more must not forget the two marked keys when
  // F5 joins them.
  await lighting.effect('Custom').click();
  await press('F5');
  await expect.poll(marked).toEqual([3, 5, 7]);

  // A sweep may end beside the board.
  const { x, y, width } = (await lighting.cap('Pause').boundingBox())!;
  // Starts on the key left of Pause and lets go 20 pixels past its right edge, so the two keys 14
  // and 15 join.
  await app.page.mouse.move(x - 30, y + 30);
  await app.page.mouse.down();
  await app.page.mouse.move(x + width + 20, y + 30, { steps: 5 });
  await app.page.mouse.up();
  await expect.poll(marked).toEqual([3, 5, 7, 14, 15]);

  // The effect is pressed again before the keyboard has taken the last light.
  await keyboard.fault({ command: '1a', act: 'delay', ms: 150, times: 0 });
  for (const act of [() => press('F9'), () => lighting.effect('Custom').click(), () => press('F10')]) await act();
  await keyboard.heal();
  await expect.poll(marked).toEqual([3, 5, 7, 9, 10, 14, 15]);

  // The next colour is for F3 alone, which is steady with it, and breathes again as it is still selected.
  await breathe();
  await expect.poll(selected).toBe(0);
  await press('F3');
  await lighting.button('Custom #b04dff').click();
  // With the breathing off, a colour also clears the mark: the first byte is 0 and the channels
  // follow.
  await expect.poll(async () => (await keyboard.area(COLOURS)).slice(12, 16)).toEqual([0, 0xb0, 0x4d, 0xff]);
  await breathe();

  // Then, too, a colour for one of them leaves the others as they are.
  const painted = (await keyboard.area(COLOURS)).with(12, 1);
  const white = [255, 255, 255];
  const checked = () => lighting.board.locator('.chosen').count();
  await expect.poll(checked).toBe(7);
  await lighting.button('Custom #ffffff').click();
  await expect.poll(() => keyboard.area(COLOURS)).toEqual(painted.toSpliced(13, 3, ...white));
  await press('F7');
  // F7 was marked already. Pressing it selects it in place of F3 but takes no mark away, so seven
  // keys stay chosen and one is selected.
  expect([await selected(), await checked()]).toEqual([1, 7]);
  await lighting.button('Custom #ffffff').click();
  await expect.poll(() => keyboard.area(COLOURS)).toEqual(
    painted.toSpliced(13, 3, ...white).toSpliced(29, 3, ...white),
  );

  // What is selected when the breathing begins anew breathes too.
  await breathe();
  await expect.poll(selected).toBe(0);
  await press('F1');
  await breathe();
  await expect.poll(marked).toEqual([1, 3, 5, 7, 9, 10, 14, 15]);
  await expect.poll(checked).toBe(8);

  // Where it does not begin, nothing joins.
  await breathe();
  await expect.poll(async () => (await keyboard.area(SETTINGS))[68]).toBe(0);
  await press('F2');
  await keyboard.fault({ command: '15', act: 'refuse', times: 0 });
  await breathe();
  await app.page.getByText('Save failed').waitFor();
  await keyboard.heal();
  await expect.poll(selected).toBe(1);

  // Once that has come to rest, a new picture is painted over them: all keys at first.
  await elapse(app.page, 500);
  await lighting.button('Select All Keys').click();
  await lighting.button('Custom #38d65a').click();
  await press('F1');
  await lighting.button('Custom #ffffff').click();
  // The switch is held up for 400 ms so that F2 is pressed while the breathing is still beginning.
  // F1 was selected before and F2 comes during the wait; both must end up marked.
  await keyboard.fault({ command: '15', act: 'delay', ms: 400 });
  await breathe();
  await press('F2');
  await expect.poll(marked).toEqual([1, 2]);
  expect(await selected()).toBe(1);
  // The breathing ends on the keyboard itself here, and the selection has to end just as it does
  // after a click on the page.
  await keyboard.change(SETTINGS, [0], { offset: 68, report: true });
  await expect.poll(selected).toBe(0);
});

scenario('colours are calibrated step by step, and the keyboard never stays on a test colour', {
  keyboards: ['12819'],
  route: PAGE,
}, async (app) => {
  const lighting = new LightingPage(app.page);
  // Keeps the first twelve bytes. The ninth is 01 for a test colour and 00 when it is over, and
  // three colour bytes follow.
  const buffers = async (since: number) => (await sent(app, since, /80/)).map((hex) => hex.slice(0, 24));
  const isRight = () => lighting.button('Looks Correct').click();
  let start = await app.keyboard().now();
  await lighting.calibrate();
  for (let step = 0; step < 4; step++) await isRight();
  await lighting.button('Done').waitFor();
  await expect.poll(async () => (await app.keyboard().area(SETTINGS))[53]).toBe(1);
  await app.keyboard().fault({ command: '80', act: 'refuse' });
  await lighting.button('Done').click();
  // Four test colours in their order, then two equal closing reports. One request with 80 is
  // refused on the way, and the dialog must still go away.
  await expect.poll(() => buffers(start)).toEqual([
    '068000000482030001ffffff',
    '068000000483020001ffff00',
    '06800000048302000100ffff',
    '068000000483020001ff00ff',
    '068000000481030000ffffff',
    '068000000481030000ffffff',
  ]);
  await app.page.getByRole('alertdialog').waitFor({ state: 'detached' });

  /** From 255 down in steps of 20, then of 2. */
  const lower = async (channel: string, to: number) => {
    await lighting.button(`Too ${channel}`).click();
    await app.page.getByRole('slider', { name: `Too ${channel} Offset` }).focus();
    // Going from 255 to 201 leaves 54: two big steps bring it to 14, then seven small ones to 0.
    // The distance has to be even, or the last step would go one too far.
    for (let left = 255 - to; left > 0; left -= left >= 20 ? 20 : 2) {
      await app.page.keyboard.press(left >= 20 ? 'PageDown' : 'ArrowLeft');
    }
  };
  start = await app.keyboard().now();
  await lighting.calibrate();
  await lighting.button('Incorrect Color').click();
  await lower('Blue', 201);
  await lighting.button('Next Color').click();
  await isRight();
  await lighting.button('Incorrect Color').click();
  await lower('Green', 201);
  await lower('Blue', 101);
  await lighting.button('Next Color').click();
  await isRight();
  await lighting.button('Recalibrate').click();
  await lighting.button('Cancel').click();
  await app.page.getByRole('alertdialog').waitFor({ state: 'detached' });
  // Each channel is the average over the three test colours that contain it, rounded down. Green
  // had 255, 255 and 201, which gives 237 or ed; blue had 201, 101 and 255, which gives 185 or b9;
  // red was never lowered.
  await expect.poll(async () => (await buffers(start)).at(-1)?.slice(16)).toBe('00ffedb9');

  await lighting.calibrate();
  // The last one may not have left yet.
  await pressEscape(app.page.locator('[role=alertdialog]:focus', { has: lighting.button('Looks Correct') }));
  // Escape before any answer closes with zeros, not with the values of the calibration before.
  await expect.poll(async () => (await buffers(start)).at(-1)?.slice(16)).toBe('00000000');

  await lighting.calibrate();
  await lighting.button('Looks Correct').waitFor();
  await app.keyboard().unplug();
  await app.page.waitForURL(/#\/hub$/);
  // Gives a late message time to appear. The closing request cannot reach a keyboard that is
  // unplugged, and that must not be told as a failed save.
  await elapse(app.page, 200);
  expect(await app.page.getByText('Save failed').count()).toBe(0);
});

scenario('the window closes only when its keyboard has left the colours of a calibration', {
  keyboards: ['12819'],
  route: PAGE,
}, async (app) => {
  const lighting = new LightingPage(app.page);
  await lighting.calibrate();
  await lighting.button('Looks Correct').waitFor();
  // Holds up the closing request, so that a window which did not wait for it would be gone before
  // the keyboard had answered.
  await app.keyboard().fault({ command: '80', act: 'delay', ms: 400 });
  await app.page.evaluate(() => window.windowBridge!.close());
  const shown = async () => (await sent(app, 0, /80/)).map((hex) => hex.slice(16, 24));
  await expect.poll(shown, { interval: 20 }).toEqual(['01ffffff', '00000000']);
  expect(await app.ended()).toBe(0);
});

scenario('a test colour that a killed page left is ended by the next one', {
  keyboards: ['12819'],
  route: PAGE,
}, async (app) => {
  const lighting = new LightingPage(app.page);
  await lighting.calibrate();
  await lighting.button('Looks Correct').waitFor();
  await app.killPage();
  // Nothing is clicked after the kill: the new page has to end the test colour by itself at its
  // start.
  await expect.poll(async () => (await sent(app, 0, /80/)).at(-1)?.slice(16, 24)).toBe('00000000');
});

scenario('whoever chooses an effect or calibrates while music plays is asked first', {
  keyboards: ['12819'],
  route: PAGE,
  before: makeUpSound,
}, async (app) => {
  const lighting = new LightingPage(app.page);
  const music = lighting.toggle('Music Reactive');
  const openTab = (name: string) => app.page.getByRole('tab', { name }).click();
  // Waits for "Running" because the switch alone does not show that the music has begun.
  const play = async () => {
    await openTab('Music Reactive');
    await music.click();
    await app.page.getByText('Running').waitFor();
  };
  const frames = async () => (await app.keyboard().light()).frames;
  await lighting.cap('KeyA').waitFor();
  const settings = await app.keyboard().area(SETTINGS);
  await play();
  await expect.poll(frames).toBeGreaterThan(5);

  await openTab('Backlight');
  await lighting.effect('Neon Glow').click();
  await app.page.getByRole('alertdialog', { name: 'Music Reactive is active' }).waitFor();
  await lighting.button('Cancel').click();
  await lighting.effect('Light Drift').click();
  await lighting.button('Confirm Switch').click();
  // Only the confirmed effect is in the settings; the cancelled one left no trace, and all other
  // bytes are as before the music.
  await expect.poll(() => app.keyboard().area(SETTINGS)).toEqual(settings.with(1, 5));

  await play();
  const start = await app.keyboard().now();
  await lighting.button('Color Calibration').click();
  expect(await app.page.getByRole('alertdialog').getByRole('listitem').allTextContents()).toEqual(['Music Reactive']);
  await lighting.button('Stop and Continue').click();
  await lighting.button('Start Calibration').click();
  // Exactly one request with 80 means that the first test colour is shown and nothing has ended it
  // yet.
  await expect.poll(() => sent(app, start, /80/)).toHaveLength(1);
  expect(await app.page.locator('.music-effect [role=switch]').getAttribute('aria-checked')).toBe('false');
  // Leaving for another route is one more way out of a calibration, and it must end the test
  // colour as well.
  await show(app.page, '/settings');
  await expect.poll(async () => (await sent(app, start, /80/)).at(-1)?.slice(16, 24)).toBe('00000000');
});
