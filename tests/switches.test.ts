/*
 * Drives the switches page in its two measuring modes, calibration and travel test, and in
 * assigning switches to keys, and compares what the page shows with what the test keyboard was
 * told or holds. Scenarios about modes begin with `open`, which waits for the key caps and then
 * returns the page, the keyboard, a filtered log of mode requests and a way to send raw reports.
 * Control runs both ways: clicks and keys must lead to requests, and reports must lead to readings
 * on the caps. The log is counted from the moment `open` has finished waiting, so requests sent
 * before that are not in it.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { elapse, pressByReader, pressEscape, show, type TestApp } from './harness';
import { RemapPage } from './remapPage';
import { scenario } from './scenario';
import { makeUpSound } from './support/madeUpSound';
import { requests } from './support/wire';

const PAGE = '/keyboard-driver/axis';
const TRAVEL = '38';
/**
 * Bytes per key in the area `TRAVEL`. Byte 9 of a record carries the switch in its upper half: for
 * slot 5 that is 5 * 12 + 9 = 69.
 */
const RECORD = 12;

/**
 * As in `wire.ts`, the second byte is the command: 37 for calibration, 36 for the travel test. The
 * last byte is 01 to enter and 00 to leave, and the sixth differs with it, so the two must be
 * altered together.
 */
const ENTER_CALIBRATION = '0637000001390000' + '01';
const EXIT_CALIBRATION = '0637000001380000' + '00';
const ENTER_TEST = '0636000001380000' + '01';
const EXIT_TEST = '0636000001370000' + '00';

/** The page of the switches as somebody sees it who sits before it. */
class SwitchesPage extends RemapPage {
  /**
   * Matches only the beginning of the label, because the text after the name changes with the
   * mode, as `lookOf` shows.
   */
  override cap = (name: string) => this.page.locator(`[data-key][aria-label^="${name}"]:visible`);
  override selected = () => this.page.locator('[data-key][aria-pressed=true]');
  /**
   * `data-key` counts in steps of three, so slot 33 is found under 99.
   */
  slot = (slot: number) => this.page.locator(`[data-key="${3 * slot}"]`);
  reading = (slot: number) => this.slot(slot).locator('.value');
  button = (name: string) => this.page.getByRole('button', { name, exact: true });
  test = () => this.page.getByRole('switch', { name: 'Travel Test' });
  switchTile = () => this.page.getByRole('button', { name: 'NebriteRGB' });
  badges = () => this.page.locator('[data-key] .corner').count();

  /**
   * Returns with the mode on and the pointer still over the exit button. The added second press
   * must not end the mode again; the scenarios notice if it does, since an exit request would then
   * be in `told`.
   */
  async calibrate(): Promise<void> {
    await this.button('Calibration Mode').click();
    await this.button('Exit Calibration').waitFor();
    // Who double-clicks presses once more, and finds that one under the pointer.
    await this.page.mouse.down({ clickCount: 2 });
    await this.page.mouse.up({ clickCount: 2 });
  }

  /**
   * Waits for the message, so that a caller may ask the keyboard for its mode straight away,
   * without polling.
   */
  async startTest(): Promise<void> {
    await this.test().click();
    await this.told('Travel test in progress…');
  }
}

async function open(app: TestApp) {
  const page = new SwitchesPage(app.page);
  await page.cap('KeyW').waitFor();
  const start = await app.keyboard().now();
  /** What the keyboard was told of its modes, since the page was opened. */
  const told = async () => requests(await app.keyboard().log(start), /3[67]/);
  // Fills the report up to 128 hex digits, which are 64 bytes: `072124` is followed by 61 zero
  // bytes.
  const stream = (hex: string) => app.keyboard().report(0xff88, 0x21, hex.padEnd(128, '0'));
  return { page, keyboard: app.keyboard(), told, stream };
}

/** What is shown of the seconds before the end, one after another, until it is gone. */
const countdown = (page: Page) =>
  page.evaluate(() =>
    new Promise<string[]>((resolve) => {
      const seen: string[] = [];
      const observer = new MutationObserver(() => {
        const left = /Calibration complete\. Auto exit in (\d+s)/.exec(document.body.textContent)?.[1];
        // Other changes to the document also wake the observer, so a repeated second is dropped:
        // 5s, 5s, 4s becomes 5s, 4s. A missing text counts as the end only once a number has been
        // seen.
        if (left && left !== seen.at(-1)) seen.push(left);
        else if (!left && seen.length) {
          observer.disconnect();
          resolve(seen);
        }
      });
      // `characterData` is needed for a number that changes inside an existing text node, where no
      // node is added or removed.
      observer.observe(document.body, { subtree: true, childList: true, characterData: true });
    })
  );

/**
 * Gives the state from the class and the part of the label after the full-width comma. Outside
 * calibration the first is undefined, which is why the travel test looks only at the second.
 */
const lookOf = (page: SwitchesPage, slot: number) =>
  page.slot(slot).evaluate(({ className, ariaLabel }) => [
    /is-(todo|done)/.exec(className)?.[1],
    ariaLabel!.split('，')[1],
  ]);

scenario('each key turns green when it is calibrated, and the mode ends by itself when all are', {
  keyboards: ['12924'],
  route: PAGE,
}, async (app) => {
  const { page, keyboard, told, stream } = await open(app);
  await page.button('Select All Keys').click();
  await page.calibrate();
  await page.told(
    'Press each key fully to the bottom and hold (a slight wiggle is fine) until the key cap turns green, '
      + 'then release. Repeat each key 2–3 times. Avoid excessive force.',
  );
  expect(await told()).toEqual([ENTER_CALIBRATION]);
  expect(await page.page.locator('.is-todo').count()).toBe(87);
  // All keys were selected before, so entering the mode must have dropped the selection.
  expect(await page.selected().count()).toBe(0);

  // Two groups of three bytes for slot 0x21 = 33. Without their top bit, 0xc4 and 0x93 are 68 and
  // 19, and 68 + 19 * 128 = 2500. A reading alone leaves the key uncalibrated; the group ending in
  // 0x24 turns it.
  await stream('0721c4072193');
  await expect.poll(() => page.reading(33).textContent()).toBe('2500');
  expect(await lookOf(page, 33)).toEqual(['todo', 'Uncalibrated']);
  await stream('072124');
  await expect.poll(() => lookOf(page, 33)).toEqual(['done', 'Calibrated']);
  await stream('070785070781');
  await expect.poll(() => page.reading(7).textContent()).toBe('133');

  await keyboard.stroke({ ms: 60, apart: 2 });
  await page.button('Continue Calibration').click();
  await app.page.getByRole('dialog').waitFor({ state: 'detached' });
  // Pressing finished keys again after the user chose to continue must not bring the dialog back.
  await keyboard.stroke({ slots: [3, 4], ms: 60 });
  expect(await app.page.getByRole('dialog').count()).toBe(0);
  await page.button('Exit Calibration').click();
  await page.calibrate();
  // Started before the strokes and not awaited yet: the observer has to be in place when the first
  // number appears.
  const counted = countdown(app.page);
  await keyboard.stroke({ ms: 60, apart: 2 });
  // Values that go on coming do not hold it up.
  const pressing = keyboard.stroke({ slots: [5], ms: 300, times: 12 });
  expect(await counted).toEqual(['5s', '4s', '3s', '2s', '1s', '0s']);
  await page.button('Calibration Mode').waitFor();
  await pressing;
  // The first exit came from the click, the second from the countdown, and neither was sent twice.
  expect(await told()).toEqual([ENTER_CALIBRATION, EXIT_CALIBRATION, ENTER_CALIBRATION, EXIT_CALIBRATION]);
});

scenario(
  'in the travel test each cap fills as deep as its key is pressed',
  { keyboards: ['12924'], route: PAGE },
  async (app) => {
    const { page, keyboard, told, stream } = await open(app);
    const fill = () =>
      page.slot(33).locator('.fill').evaluate((part: HTMLElement) => (part.hidden ? 0 : part.style.transform));
    await page.startTest();
    // Calibration is ended before the test is entered, even though this page never started one.
    expect(await told()).toEqual([EXIT_CALIBRATION, ENTER_TEST]);
    // Here 0x48 and 0x43 are 8 and 3 above 0x40, and 8 + 3 * 64 = 200, shown as 2.000 mm.
    await stream('072148072143');
    await expect.poll(() => page.reading(33).textContent()).toBe('2.000');
    expect([await fill(), (await lookOf(page, 33))[1]]).toEqual(['translateY(-50%)', 'Press depth 2.000 mm']);
    // By the same reckoning this is 17 + 6 * 64 = 401, and the cap must stay at 2.000. The report
    // for slot 1 is sent afterwards, so once its reading is there, the earlier one has had its
    // turn.
    await stream('072151072146');
    await stream('070148070143');
    await expect.poll(() => page.reading(1).textContent()).toBe('2.000');
    expect(await page.reading(33).textContent()).toBe('2.000');
    await stream('072140072140');
    await expect.poll(() => page.reading(33).textContent()).toBe('');
    expect(await fill()).toBe(0);

    // The test was started with the mouse, so keys pressed while trying the board must neither
    // operate the page nor raise a question.
    for (const key of ['Tab', 'Tab', 'Tab', 'Enter', 'Space']) await app.page.keyboard.press(key);
    expect([await keyboard.mode(), new URL(app.page.url()).hash]).toEqual(['travelTest', `#${PAGE}`]);
    expect(await app.page.getByRole('alertdialog').count()).toBe(0);
    await show(app.page, '/settings');
    await expect.poll(told).toEqual([EXIT_CALIBRATION, ENTER_TEST, EXIT_TEST]);
    expect(await keyboard.mode()).toBe(null);
    await expect.poll(() => app.page.getByText('Travel test in progress…').count()).toBe(0);
  },
);

scenario('who measures by keyboard alone is asked before the key that is tried ends it', {
  keyboards: ['12924'],
  route: PAGE,
}, async (app) => {
  const { page, keyboard } = await open(app);
  const press = async (...keys: string[]) => {
    for (const key of keys) await app.page.keyboard.press(key);
  };
  const question = app.page.getByRole('alertdialog');
  for (
    const [mode, control] of [['calibration', page.button('Calibration Mode')], ['travelTest', page.test()]] as const
  ) {
    await control.focus();
    await press('Enter');
    await expect.poll(keyboard.mode).toBe(mode);
    // The keyboard can be in the mode before the page shows it, and the next keys must meet the
    // page in its new state.
    await app.page.locator(mode === 'calibration' ? '.is-todo' : '[role=switch][aria-checked=true]').first().waitFor();
    // The order of the board: Tab must not lead to what Enter then presses.
    await press('Escape', 'Tab', 'q', 'Enter');
    await question.waitFor();
    // Enter on the fresh question keeps the mode, so a key that is merely being tried cannot
    // confirm the exit.
    await press('Enter');
    await question.waitFor({ state: 'detached' });
    await press('Space');
    await question.waitFor();
    await press(mode === 'calibration' ? 'Backspace' : 'n');
    await question.waitFor({ state: 'detached' });
    expect(await keyboard.mode()).toBe(mode);
    await press('Enter');
    await question.waitFor();
    // The Enter that closes the completion dialog must not count as a request to leave as well;
    // only the next one asks.
    if (mode === 'calibration') {
      await keyboard.stroke({ ms: 60, apart: 2 });
      await page.button('Continue Calibration').press('Enter');
      await app.page.getByRole('dialog').waitFor({ state: 'detached' });
      expect(await question.count()).toBe(0);
      await press('Enter');
      await question.waitFor();
    }
    await press('Tab', 'Enter');
    await expect.poll(keyboard.mode).toBe(null);
    await question.waitFor({ state: 'detached' });
  }
});

scenario('a keyboard that refuses a mode is in none', { keyboards: ['12924'], route: PAGE }, async (app) => {
  const { page, keyboard } = await open(app);
  await keyboard.fault({ command: '37', act: 'refuse' });
  await page.button('Calibration Mode').click();
  await page.told('Failed to enter calibration. Check device connection');
  // A cap can be selected again, which shows that the page does not believe itself in the mode.
  await page.cap('KeyW').click();
  expect(await page.selected().count()).toBe(1);
  await page.calibrate();
  expect(await keyboard.mode()).toBe('calibration');
});

scenario('a switch is assigned to one key by a drag, to the selected ones by a click, and nothing else changes', {
  keyboards: ['12924'],
  route: '/hub',
}, async (app) => {
  const keyboard = app.keyboard();
  // Slot 1 gets values whose other bits must survive: assigning turns 0x31 into 0x01, and 0x23
  // beside it stays. This is done on the hub, before the switches page is opened.
  const before = (await keyboard.area(TRAVEL)).with(RECORD + 8, 0x23).with(RECORD + 9, 0x31);
  await keyboard.change(TRAVEL, before);
  await keyboard.change(TRAVEL, [0x20], { offset: 5 * RECORD + 9 });
  await keyboard.change(TRAVEL, [0x20], { offset: 6 * RECORD + 9 });
  const held = await keyboard.area(TRAVEL);
  await show(app.page, PAGE);
  const page = new SwitchesPage(app.page);
  await page.slot(1).waitFor();
  // Three of the 87 keys now hold another switch, which leaves 84 badges.
  await expect.poll(page.badges).toBe(84);

  await page.slot(5).click();
  await page.slot(6).click();
  // Slots 5 and 6 are selected, yet the drop may change only the key it lands on.
  await page.drag(page.switchTile(), page.slot(1));
  const dropped = held.with(RECORD + 9, 0x01);
  await expect.poll(() => keyboard.area(TRAVEL)).toEqual(dropped);
  expect(await page.selected().count()).toBe(2);
  await page.switchTile().click();
  await expect.poll(() => keyboard.area(TRAVEL)).toEqual(dropped.with(5 * RECORD + 9, 0).with(6 * RECORD + 9, 0));
  await expect.poll(page.badges).toBe(87);
  // Waits until no change is pending, so that the keyboard's own change below does not meet a
  // write of the page.
  await expect.poll(() => app.page.locator('[data-on-its-way]').count()).toBe(0);

  await keyboard.change(TRAVEL, held, { report: true });
  await expect.poll(page.badges).toBe(84);
  // Stays in force until `heal`. The badges must then return to 84, which is what the keyboard
  // still holds.
  await keyboard.fault({ command: '39', act: 'refuse', times: 0 });
  await page.switchTile().click();
  await page.told('Save failed');
  await keyboard.heal();
  await expect.poll(page.badges).toBe(84);
  await page.button('Restore Defaults').click();
  await page.button('Confirm').click();
  await expect.poll(() => keyboard.area(TRAVEL)).toEqual(dropped.with(5 * RECORD + 9, 0).with(6 * RECORD + 9, 0));
});

/**
 * The way to another keyboard needs a second one to choose, hence the two keyboards in the
 * scenarios below. Two modes by five ways make ten scenarios.
 */
const ways: [string, (app: TestApp) => unknown][] = [
  ['another page', ({ page }) => show(page, '/keyboard-driver/pressKey')],
  ['the hub', ({ page }) => show(page, '/hub')],
  ['another keyboard', async ({ page }) => {
    await page.locator('.device-switcher').click();
    await page.getByRole('option', { name: 'Ardley 68' }).click();
  }],
  ['a reload', ({ page }) => page.reload()],
  ['a pulled cable', (app) => app.keyboard().unplug()],
];

for (const mode of ['calibration', 'travelTest'] as const) {
  for (const [way, leave] of ways) {
    scenario(`${way} ends the ${mode}, and the keyboard is left in neither mode`, {
      keyboards: ['12924', '12737'],
      route: PAGE,
    }, async (app) => {
      const { page, keyboard } = await open(app);
      if (mode === 'calibration') await page.calibrate();
      else await page.startTest();
      // Without this check a mode that was never entered would pass as one that was ended.
      expect(await keyboard.mode()).toBe(mode);
      await leave(app);
      await expect.poll(() => keyboard.mode()).toBe(null);
    });
  }
}

scenario('a mode that a killed page left is ended by the next one', {
  keyboards: ['12924'],
  route: PAGE,
}, async (app) => {
  const { page, keyboard } = await open(app);
  await page.calibrate();
  // The killed page gets no chance to send the exit request, so it has to come from the page that
  // follows.
  await app.killPage();
  await expect.poll(() => keyboard.mode()).toBe(null);
});

scenario(
  'the window closes only when its keyboard is out of the mode',
  { keyboards: ['12924'], route: PAGE },
  async (app) => {
    const { page, keyboard, told } = await open(app);
    await page.calibrate();
    await keyboard.fault({ command: '37', act: 'delay', ms: 400 });
    await app.page.evaluate(() => window.windowBridge!.close());
    // The program ends soon after the delayed answer, so the log is asked every 20 ms to catch the
    // request while there is still somebody to answer.
    await expect.poll(told, { interval: 20 }).toEqual([ENTER_CALIBRATION, EXIT_CALIBRATION]);
    expect(await keyboard.mode()).toBe(null);
    expect(await app.ended()).toBe(0);
  },
);

scenario('music gives way to a calibration, if the user wants it', {
  keyboards: ['12924'],
  route: '/light-sync/music',
  before: makeUpSound,
}, async (app) => {
  await app.page.getByRole('switch', { name: 'Music Reactive' }).click();
  await app.page.getByText('Running').waitFor();
  await show(app.page, PAGE);
  const { page, keyboard, told } = await open(app);
  const frames = async () => (await keyboard.light()).frames;
  await page.button('Calibration Mode').click();
  await page.told(
    'The device is currently using Music Reactive. Continuing will enter switch calibration or travel test '
      + 'and stop those effects.',
  );
  await page.button('Cancel').click();
  // After a cancel the music must go on: more than five further frames, and no mode request.
  const heard = await frames();
  await expect.poll(frames).toBeGreaterThan(heard + 5);
  expect(await told()).toEqual([]);

  await app.page.keyboard.press('Tab');
  await page.button('Calibration Mode').press('Enter');
  await page.button('Continue').press('Enter');
  await page.button('Exit Calibration').waitFor();
  // Leaves time for a late frame, which the check on requests beginning with `061d` would then
  // find after the entry into calibration.
  await elapse(app.page, 300);
  const log = requests(await keyboard.log());
  expect(log.slice(log.indexOf(ENTER_CALIBRATION)).filter((hex) => hex.startsWith('061d'))).toEqual([]);
  await app.page.keyboard.press('Enter');
  const question = app.page.getByRole('alertdialog', { name: 'Exit Calibration' });
  await pressEscape(question);
  await question.waitFor({ state: 'detached' });
  await pressByReader(page.button('Exit Calibration'));
  await question.waitFor();
});
