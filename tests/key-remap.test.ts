/*
 * Changes keys on the remap page of the running program and compares what the page shows with what
 * the test keyboard holds. A scenario drives the page through RemapPage and reads areas and the
 * request log through TestKeyboard. Delays and refusals are set before the step that they are to
 * hit, so that waiting and failing can be seen. Whole areas are compared with a copy taken
 * earlier, which also catches a change to a key that nobody touched.
 */
import { expect } from 'vitest';
import { elapse, show } from './harness';
import { holds, placeOf, REMAP_PAGE, RemapPage } from './remapPage';
import { scenario } from './scenario';
import { areas, requests } from './support/wire';

/**
 * Usage ids of the USB HID standard. placeOf turns one into the index of the key's three bytes in
 * an area.
 */
const A = 0x04;
const S = 0x16;
const F5 = 0x3e;
/** The profile that is made meanwhile has them. */
const MACROS = '1b';

scenario('a keyboard is read before its keys can be changed; then a dragged function reaches one key alone, or none', {
  keyboards: ['12924'],
  route: '/hub',
}, async (app) => {
  const remap = new RemapPage(app.page);
  const keyboard = app.keyboard();
  // Set while the page is still at the hub: the delay must be there before the remap page asks, or
  // the syncing message could be gone too soon.
  await keyboard.fault({ command: '17', act: 'delay', ms: 3000 });
  await show(app.page, REMAP_PAGE);
  await app.page.getByText('Syncing device data').waitFor();
  expect(await app.page.getByText('Restore defaults').count()).toBe(0);

  await remap.cap('F5').waitFor();
  expect(await remap.board.getByRole('button').count()).toBe(87);
  // The log is compared once this request is in it, as reading may go on after the caps are shown.
  const last = async () => requests(await keyboard.log()).some((hex) => hex.startsWith('0635e000203501'));
  await expect.poll(last).toBe(true);
  // Requests for the macros can fall anywhere in between, so they are left out. The pattern below
  // fixes the last four areas and their order, not what comes before them.
  const order = areas((await keyboard.log()).filter(({ hex }) => !hex.startsWith(`06${MACROS}`)));
  expect(order).toMatch(/ 32 25 28 35$/);

  const before = await keyboard.area('17');
  const f5 = await placeOf(app, F5);
  await remap.tab('Other Keys');
  const start = await keyboard.now();
  // A drag that is broken off with Escape. F6 must keep its bytes, which the comparison of the
  // whole area proves.
  await remap.drag(remap.tile('Mute'), remap.cap('F6'), 'Escape');
  await remap.drag(remap.tile('Mute'), remap.cap('F5'));
  await remap.told('Key updated');
  // Three bytes at the place of F5 are replaced by three others, so the places behind it do not
  // shift.
  expect(await keyboard.area('17')).toEqual(before.toSpliced(f5, 3, 0x20, 0xe2, 0x00));
  expect(areas(await keyboard.log(start))).toBe('18 17');
  // The choice that the page had in memory is gone with the reload; "Mute" has to come from what
  // was stored.
  await app.page.reload();
  await expect.poll(() => remap.cap('F5').textContent()).toBe('Mute');
});

scenario('a slow keyboard keeps nobody waiting: the cap shows the choice at once, until it is held or refused', {
  keyboards: ['12924'],
  route: REMAP_PAGE,
}, async (app) => {
  const remap = new RemapPage(app.page);
  const keyboard = app.keyboard();
  const [a, s] = [remap.cap('KeyA'), remap.cap('KeyS')];
  // Text and busy state together: ['X', 'true'] while the change is on its way, ['X', null] once
  // it is held.
  const look = (cap: typeof a) => cap.evaluate((element) => [element.textContent, element.ariaBusy]);
  await a.waitFor();
  /** A click, and what the cap shows a tenth of a second later. */
  const pick = async (cap: typeof a, code: string) => {
    await cap.click();
    await remap.key(code).click();
    return elapse(app.page, 100).then(() => look(cap));
  };
  // 700 ms is well over the 100 ms after which pick looks, so X is seen before the keyboard has
  // answered.
  await keyboard.fault({ act: 'delay', ms: 700, times: 0 });
  expect(await pick(a, 'KeyX')).toEqual(['X', 'true']);
  await keyboard.heal();
  await expect.poll(() => look(a)).toEqual(['X', null]);
  // The last byte is the usage id of X, 0x1b.
  await holds(app, '17', await placeOf(app, A), [0x10, 0, 0x1b]);

  await keyboard.fault({ command: '18', act: 'refuse', times: 0 });
  // The refusal alone could be over before pick looks. With 17 slowed as well, the failure comes
  // late enough for Y to be seen first.
  await keyboard.fault({ command: '17', act: 'delay', ms: 700, times: 0 });
  expect(await pick(s, 'KeyY')).toEqual(['Y', 'true']);
  await remap.told('Failed to write to device');
  expect(await look(s)).toEqual(['S', null]);
});

scenario('a button looks pressed while the mouse holds it, and takes none of the keys that are tried', {
  keyboards: ['12924'],
  route: REMAP_PAGE,
}, async ({ page }) => {
  const a = new RemapPage(page).cap('KeyA');
  const { mouse, keyboard } = page;
  await a.hover();
  await mouse.down();
  // The pressed look is a CSS filter, so any value but "none" will do.
  expect(await a.evaluate((cap) => getComputedStyle(cap).filter)).not.toBe('none');
  await keyboard.press('Enter');
  await mouse.up();
  await keyboard.press('Space');
  // The press selected the cap. Had Enter or Space clicked it too, the number of clicks would be
  // different and the selection could be gone.
  expect(await a.getAttribute('aria-pressed')).toBe('true');

  const tab = page.getByRole('tab', { name: 'Mouse Buttons' });
  await tab.hover();
  await mouse.down();
  await keyboard.press('ArrowRight');
  await mouse.up();
  await keyboard.press('ArrowRight');
  // An arrow key would have moved the selection to a neighbouring tab if the press had left the
  // focus in the list.
  expect(await tab.getAttribute('aria-selected')).toBe('true');
  // A list that has opened by the press leaves no focus behind, either.
  const switcher = page.locator('.device-switcher');
  await switcher.hover();
  await mouse.down();
  await keyboard.press('Escape');
  await elapse(page, 200);
  await mouse.up();
  expect(await page.locator('button:focus').count()).toBe(0);
});

scenario('whoever is quicker than the keyboard loses nothing, and a refused change is told', {
  keyboards: ['12924'],
  route: REMAP_PAGE,
}, async (app) => {
  const remap = new RemapPage(app.page);
  const keyboard = app.keyboard();
  const [a, s] = [await placeOf(app, A), await placeOf(app, S)];
  await remap.cap('KeyA').waitFor();
  await keyboard.fault({ command: '18', act: 'delay', ms: 50, times: 0 });
  // Four clicks in one go, with no time between them: the second key is chosen while the first
  // change is still on its way. Clicks sent one by one from outside would leave gaps.
  await app.page.evaluate(() => {
    const picks = ['[aria-label=KeyA]', '[data-key=KeyX]', '[aria-label=KeyS]', '[data-key=KeyY]'];
    for (const pick of picks) document.querySelector<HTMLElement>(`main ${pick}`)!.click();
  });
  await holds(app, '17', a, [0x10, 0, 0x1b]);
  await holds(app, '17', s, [0x10, 0, 0x1c]);
  await remap.cap('KeyA').click();
  await remap.key('Enter').click();
  // Selects the cap again at once, while its change to Enter may still be under way. The end of
  // that change must not take the new selection away.
  await remap.cap('KeyA').click();
  await holds(app, '17', a, [0x10, 0, 0x28]);
  await elapse(app.page, 100);
  // The new key is tried while the next change waits for its click.
  await app.page.keyboard.press('Enter');
  // Enter on a focused cap would click it and end the selection.
  expect(await remap.selected().getAttribute('aria-label')).toBe('KeyA');
  await remap.key('KeyX').click();
  await holds(app, '17', a, [0x10, 0, 0x1b]);
  await keyboard.heal();

  const before = await keyboard.area('17');
  // A chunk holds 56 bytes, counted from 0: a key at place 100 lies in chunk 1. So the refusal
  // hits just the part that has the key.
  await keyboard.fault({ command: '18', chunk: Math.floor(a / 56), act: 'refuse' });
  await remap.cap('KeyA').click();
  await remap.key('KeyB').click();
  await remap.told('Failed to write to device');
  expect(await keyboard.area('17')).toEqual(before);
  // After a refusal the key stays selected, so another function can be chosen without a new click
  // on the cap.
  expect(await remap.selected().getAttribute('aria-label')).toBe('KeyA');

  // Two refusals of 17 must not keep the change from being held, nor the selection from ending.
  await keyboard.fault({ command: '17', chunk: 2, act: 'refuse', times: 2 });
  // KeyA is still selected from the refused change. A drag as short as 5 counts as a click, so B
  // goes to it.
  await remap.drag(remap.key('KeyB'), 5);
  await holds(app, '17', a, [0x10, 0, 0x05]);
  await expect.poll(() => remap.selected().count()).toBe(0);
  await remap.cap('KeyS').click();
  // A drag of 8 is a real one and ends on no key: C goes nowhere, S stays selected, and D is what
  // it gets.
  await remap.drag(remap.key('KeyC'), 8);
  await remap.key('KeyD').click();
  await holds(app, '17', s, [0x10, 0, 0x07]);
  // toSpliced returns a copy and swaps three bytes for three, so the place of S is still right
  // after the change to A.
  expect(await keyboard.area('17')).toEqual(before.toSpliced(a, 3, 0x10, 0, 0x05).toSpliced(s, 3, 0x10, 0, 0x07));
});

scenario('each layer has its own keys, its own functions, and keys that stay as they are', {
  keyboards: ['12924'],
  route: '/hub',
}, async (app) => {
  const remap = new RemapPage(app.page);
  const keyboard = app.keyboard();
  const [w, f1, digit0] = [await placeOf(app, 0x1a), await placeOf(app, 0x3a), await placeOf(app, 0x27)];
  // Makes W an advanced key, and the next line does so with E. Both are written before the remap
  // page is opened, which then reads them.
  await keyboard.change('17', [0x82, 0, 0], { offset: w });
  await keyboard.change('17', [0x82, 0, 0], { offset: await placeOf(app, 0x08) });
  // Six bytes are two keys: the one at f1 and the one right behind it.
  await keyboard.change('32', [0x60, 0x2b, 0x00, 0x60, 0x21, 0x00], { offset: f1 });
  // The longest names: Mac Brightness Up, Mac Mission Control
  await keyboard.change('33', [0x20, 0x6f, 0x00, 0x20, 0x9f, 0x02], { offset: w });
  await show(app.page, REMAP_PAGE);
  await remap.cap('KeyW').getByText('TGL').waitFor();
  await remap.tab('Mouse Buttons');

  // A key that was advanced is one like any other.
  await remap.cap('KeyE').dblclick();
  await app.page.getByRole('button', { name: 'Confirm' }).click();
  await remap.told('Restored to default mapping');
  // Nothing is selected after the restore, so the click can only explain what to do first.
  await remap.tile('Left Click').click();
  await remap.told('First click a key on the keyboard above, then its new function');

  // Taken after the restore, so that the check of the log further down covers the refused attempts
  // alone.
  const start = await keyboard.now();
  /** It takes nothing, and neither does the key that was selected before it. */
  const refuses = async (name: string, before: string) => {
    await remap.cap(before).click();
    await remap.cap(name).click({ force: true });
    expect(await remap.selected().count()).toBe(0);
    await remap.tile('Left Click').click();
    await remap.drag(remap.tile('Left Click'), remap.cap(name));
  };

  // The wait starts together with the attempt, since the message may be gone by the time all steps
  // are done.
  await Promise.all([
    remap.told('This key has an advanced key assigned. Choose another key'),
    refuses('KeyW', 'KeyQ'),
  ]);
  await refuses('WakeUp', 'KeyA');
  const settings = await keyboard.area('14');
  await remap.layer('Mac default layer').click();
  // Byte 26 of area 14 tells the layer: 1 for Mac, 0 for Windows. with() returns a copy, so the
  // rest must be unchanged.
  await expect.poll(() => keyboard.area('14')).toEqual(settings.with(26, 1));
  await refuses('WakeUp', 'KeyS');
  // Advanced keys are so on the Windows layer alone.
  await remap.cap('KeyW').click();
  expect([await remap.cap('KeyW').textContent(), await remap.selected().count()]).toEqual(['W', 1]);
  // Here the keyboard changes the layer by itself and reports it. The page has to follow, and W
  // must not stay selected on a layer where it is advanced.
  await keyboard.change('14', [0], { offset: 26, report: true });
  await expect.poll(() => remap.layer('Windows default layer').getAttribute('aria-pressed')).toBe('true');
  expect(await remap.selected().count()).toBe(0);

  await remap.layer('Windows Fn layer').click();
  await remap.cap('ArrowUp').getByText('Backlight Brightness +').waitFor();
  expect(await remap.illegible()).toEqual([]);
  await refuses('Digit0', 'KeyQ');
  await refuses('WakeUp', 'KeyA');
  // No request of these kinds since the start: the refused attempts were stopped before they
  // reached the keyboard.
  expect(requests(await keyboard.log(start), /18|34|27|2a/)).toEqual([]);
  // These are the bytes that Mute has in the first scenario; Digit0 keeps them on this layer.
  expect((await keyboard.area('33')).slice(digit0, digit0 + 3)).toEqual([0x20, 0xe2, 0x00]);

  await remap.tab('Other Keys');
  await remap.palettes.getByRole('button', { name: 'Quick Function Keys' }).click();
  const offered = remap.palettes.locator('.ui-icon-tile');
  // Sorted, as the order of the tiles is not the point; the list must hold these seven and no
  // others.
  await expect.poll(async () => (await offered.allTextContents()).toSorted()).toEqual([
    'Backlight Brightness +',
    'Backlight Brightness -',
    'Backlight Off',
    'Backlight Speed +',
    'Backlight Speed -',
    'Cycle Backlight Modes',
    'Lock Win',
  ]);
  await remap.cap('KeyQ').click();
  await remap.tile('Backlight Off').click();
  await remap.told('Bound to "Backlight Off"');
  await holds(app, '33', await placeOf(app, 0x14), [0x60, 0x2b, 0x00]);
  expect(await remap.cap('KeyQ').textContent()).toBe('Backlight Off');

  await app.page.getByRole('group', { name: 'Windows Fn layer' }).getByRole('button').last().click();
  await app.page.getByRole('button', { name: 'Confirm' }).click();
  await remap.told('Windows Fn Layer restored to default mapping');
  // Area 32 holds what area 33 is set back to. It was changed at f1 above, so the equality also
  // shows that the defaults come from the keyboard.
  expect(await keyboard.area('33')).toEqual(await keyboard.area('32'));
});

scenario('without a mouse: a key gets another function and its own one back', {
  keyboards: ['12924'],
  route: REMAP_PAGE,
}, async (app) => {
  const remap = new RemapPage(app.page);
  const { keyboard } = app.page;
  const factory = await app.keyboard().area('17');
  // Goes on until the focused element has exactly this text. The bound of 40 presses turns a
  // control that cannot be reached into an error instead of an endless loop.
  const tabTo = async (name: string) => {
    for (let presses = 0; presses < 40; presses++) {
      await keyboard.press('Tab');
      if (await app.page.evaluate((text) => document.activeElement?.textContent === text, name)) return;
    }
    throw new Error(`"${name}" cannot be reached`);
  };
  await remap.cap('Escape').waitFor();
  await tabTo('Esc');
  for (const arrow of ['Right', 'Down', 'Down']) await keyboard.press(`Arrow${arrow}`);
  // Where the arrows end depends on how the caps lie, so the key is asked for its name.
  const name = (await remap.board.locator(':focus').getAttribute('aria-label'))!;
  await keyboard.press('Enter');
  // The same text again, but this time the Esc in the palette below: with a key selected, Tab
  // leads on from the board.
  await tabTo('Esc');
  for (const arrow of ['Down', 'Down', 'Down', 'Down', 'Right', 'Right']) await keyboard.press(`Arrow${arrow}`);
  await keyboard.press('Enter');
  await remap.told('Key updated');
  expect(await remap.cap(name).textContent()).toBe('X');
  expect(await remap.cap(name).getAttribute('aria-description')).toMatch(/^X, /);
  expect(await app.keyboard().area('17')).not.toEqual(factory);

  // The focus must not move on while the board is still armed, so this waits for the mark to go.
  await remap.board.locator('.is-armed').waitFor({ state: 'detached' });
  while (!await remap.board.locator(':focus').count()) await keyboard.press('Shift+Tab');
  await keyboard.press('Enter');
  // The first Enter selects the key, the second one on the same key asks whether to restore it.
  await keyboard.press('Enter');
  // The dialog names the key without its prefix: "KeyA" becomes "A".
  await app.page.getByRole('alertdialog').getByText(`for "${name.replace('Key', '')}" on`).waitFor();
  await tabTo('Confirm');
  await keyboard.press('Enter');
  await remap.told('Restored to default mapping');
  expect(await app.keyboard().area('17')).toEqual(factory);
  // The dialog took the focus and has to give it back to the same key, or a user without a mouse
  // would have to start over.
  expect(await remap.board.locator(':focus').getAttribute('aria-label')).toBe(name);
});

scenario('a European keyboard shows its own legends, in the language of the user', { route: '/hub' }, async (app) => {
  const remap = new RemapPage(app.page);
  await app.plugIn({ productId: 12737, iso: true });
  // Shown after the keyboard was plugged in, so that the page has a device to read.
  await show(app.page, REMAP_PAGE);
  await remap.cap('Delete').waitFor();
  expect(await remap.board.getByRole('button').count()).toBe(69);
  expect(await remap.cap('Delete').textContent()).toBe('Supr');
  expect(await remap.cap('Slash').textContent()).toBe('_-');
  await remap.layer('Windows Fn layer').click();
  await remap.cap('ArrowUp').getByText('Backlight Brightness +').waitFor();
  expect(await remap.illegible()).toEqual([]);
  await remap.layer('Windows default layer').click();
  await remap.cap('Delete').click();
  await remap.key('KeyA').click();
  // A key that has got another function shows that function, no longer its Spanish legend.
  await expect.poll(() => remap.cap('Delete').textContent()).toBe('A');

  await remap.cap('KeyA').click();
  await remap.tab('Other Keys');
  await remap.tile('Mute').click();
  await expect.poll(() => remap.cap('KeyA').textContent()).toBe('Mute');
  await show(app.page, '/settings');
  await remap.tab('Appearance');
  await app.page.getByRole('radio', { name: 'Español' }).click();
  // The language was changed without a reload, so both the tabs and the name of a function that
  // was assigned before must change on the page that comes back.
  await app.page.goBack();
  await expect.poll(() => app.page.getByRole('tab').last().textContent()).toBe('Otras teclas');
  expect(await app.page.getByRole('button', { name: 'KeyA', exact: true }).textContent()).toBe('Silenciar');
});

scenario('in a small window every key and every layer can still be pressed', {
  keyboards: ['12924'],
  route: REMAP_PAGE,
}, async (app) => {
  await app.page.setViewportSize({ width: 1280, height: 800 });
  const remap = new RemapPage(app.page);
  await remap.cap('F5').waitFor();
  const covered = await app.page.locator('.keyboard-stage button').evaluateAll((buttons) =>
    buttons.filter((button) => {
      // Looks 4 pixels inside two opposite corners: for a button from 100 to 140 that is at 104
      // and 136. It counts as covered if something else lies on top at either point. Outside the
      // window elementFromPoint gives null, so a button that does not fit counts too.
      const { left, top, right, bottom } = button.getBoundingClientRect();
      return [[left + 4, top + 4], [right - 4, bottom - 4]].some(([x, y]) =>
        !button.contains(document.elementFromPoint(x!, y!))
      );
    }).map((button) => button.ariaLabel ?? button.textContent)
  );
  expect(covered).toEqual([]);

  // The keyboard keeps its place from page to page, and a message that stays lies on no button.
  const place = await remap.board.boundingBox();
  await show(app.page, '/keyboard-driver/axis');
  await app.page.getByRole('button', { name: 'Calibration Mode' }).click();
  const exit = await app.page.getByRole('button', { name: 'Exit Calibration' }).boundingBox();
  // Computed from the top of the list and the message's own height, because a message that is
  // still sliding in has a box that moves; offsetHeight leaves transforms out.
  const end = await app.page.locator('.ui-toast').evaluate((message: HTMLElement) =>
    message.parentElement!.getBoundingClientRect().top + message.offsetHeight
  );
  expect(end).toBeLessThanOrEqual(exit!.y);
  // Compared with the place on the remap page, so a shift of the board between the two pages fails
  // here.
  expect(await app.page.locator('.keyboard-board:visible').boundingBox()).toEqual(place);
});
