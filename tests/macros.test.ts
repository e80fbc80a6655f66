/*
 * Records, imports, saves, assigns and clears macros through the page, then compares what the page
 * shows with the bytes the keyboard holds. Each scenario starts in openMacros, which hands over
 * the page helper, the keyboard and one locator for the drawer. A click on a tile opens that
 * drawer, importMacro or real key presses fill it, and Save sends the steps to the area named by
 * MACROS. Saving takes time, so the tests wait for a visible sign or for the bytes themselves
 * before they rely on the result.
 */
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { expect } from 'vitest';
import { elapse, type TestApp } from './harness';
import { holds, placeOf, REMAP_PAGE, RemapPage } from './remapPage';
import { scenario } from './scenario';

const F5 = 0x3e;
const F6 = 0x3f;
/**
 * Names the area for keyboard.area and keyboard.change and also the command for keyboard.fault.
 */
const MACROS = '1b';
const merrow = { keyboards: ['12924'], route: REMAP_PAGE };

/**
 * The F5 cap and the M20 tile are awaited so that nothing is clicked in a page that is half built.
 * The drawer is a locator, which looks for its element anew on each use, so it stays good while
 * drawers close and open again.
 */
async function openMacros(app: TestApp) {
  const remap = new RemapPage(app.page);
  await remap.cap('F5').waitFor();
  await remap.tab('Macro Keys');
  await remap.tile('M20').waitFor();
  return { remap, keyboard: app.keyboard(), drawer: app.page.getByRole('dialog') };
}

/**
 * One press makes two entries, so tap('KeyA') counts as two steps wherever room is reckoned.
 */
const tap = (key: string) => ['down', 'up'].map((option) => ({ key, option, time: 20 }));
/**
 * A string goes in as it is, so that a test can also hand over text that is no JSON.
 */
const file = (content: unknown) => ({
  name: 'macro.json',
  mimeType: 'application/json',
  buffer: Buffer.from(typeof content === 'string' ? content : JSON.stringify(content)),
});

/** Brings a macro in from a file, as it is quicker than typing. */
async function importMacro({ page }: TestApp, content: unknown) {
  // The wait is set up before the click, as an event that comes while nobody listens is lost. It
  // is awaited only afterwards, because the click is what opens the chooser.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Import Macro' }).click();
  await (await chooser).setFiles(file(content));
}

scenario('recorded keys go into the macro and nowhere else', merrow, async (app) => {
  const { remap, keyboard, drawer } = await openMacros(app);
  const { keyboard: keys } = app.page;
  await remap.tile('M1').click();
  // Matches both labels, so one locator starts and stops the recording and also tells which of the
  // two is on offer.
  const record = drawer.getByRole('button', { name: /^(Start|Stop) Recording$/ });
  const rows = drawer.getByRole('listitem');

  await record.click();
  await drawer.getByText('Press keys to record. Actions will appear here.').waitFor();
  // Outside a recording, Escape, Space and Tab would work the drawer or move the focus. Four of
  // these keys come out as two rows each, the mute key as none.
  for (const key of ['Escape', 'Space', 'Tab', 'ContextMenu', 'AudioVolumeMute']) await keys.press(key);
  expect(await rows.locator('.key').evaluateAll((names) => names.map((name) => (name as HTMLElement).title)))
    .toEqual(['Esc', 'Esc', 'Space', 'Space', 'Tab', 'Tab', 'App', 'App']);
  expect(await record.textContent()).toBe('Stop Recording');
  expect(await drawer.evaluate((sheet) => sheet === document.activeElement)).toBe(true);

  const times = () => rows.getByRole('textbox').evaluateAll((all: HTMLInputElement[]) => all.map(({ value }) => value));
  const recorded = await times();
  await drawer.getByRole('combobox').click();
  await app.page.getByRole('option', { name: 'Fixed Interval' }).click();
  await drawer.getByRole('textbox', { name: 'Fixed Interval' }).fill('50');
  // The interval counts for steps still to come; the times already recorded stay as they were.
  expect([recorded.at(-1), await times()]).toEqual(['50', recorded]);
  await drawer.getByRole('button', { name: 'Clear Keys' }).click();
  await record.click();
  for (const key of ['a', 'b']) {
    await keys.down(key);
    // A second down without an up in between is what a held key sends as a repeat. It must leave
    // no step, so a and b together give four.
    await keys.down(key);
    await keys.up(key);
  }
  await drawer.getByRole('button', { name: 'Save' }).click();
  await drawer.waitFor({ state: 'detached' });
  const used = Buffer.from(await keyboard.area(MACROS)).toString('hex').replace(/(00)+$/, '');
  // In front stand 8 bytes and then 40 more, written as 80 hex digits. Next come 4 bytes with the
  // count of steps, here 4, and 4 bytes for each step. A step begins with 3200, the interval of 50
  // with its low byte first.
  expect(used).toBe(`aa55000114000000${'3000'.padEnd(80, '0')}0400000032000481320004013200058132000501`);
  await keys.press('Tab');
  expect(await remap.tile('M1').count()).toBe(1);
});

scenario('a cable that is loose for a moment costs no macro that was not saved', merrow, async (app) => {
  const { remap, keyboard, drawer } = await openMacros(app);
  await remap.tile('M1').click();
  // These four steps are not saved before the cable comes out, so the keyboard could not give them
  // back.
  await importMacro(app, [...tap('KeyA'), ...tap('KeyB')]);
  await expect.poll(() => drawer.getByRole('listitem').count()).toBe(4);
  for (const newPath of [false, true]) {
    await keyboard.unplug();
    await app.page.getByText('No authorized devices').waitFor();
    // isVisible does not wait, so the drawer has to be gone by the time the notice stands.
    expect(await drawer.isVisible()).toBe(false);
    await keyboard.plug({ newPath });
    await app.page.locator('.showcase-card .enter').click();
    await app.page.getByRole('link', { name: 'Key Mapping' }).click();
  }
  // No tile is clicked after the return: the drawer must come back by itself with its steps, or
  // there is no Save to press.
  await drawer.getByRole('button', { name: 'Save' }).click();
  await drawer.waitFor({ state: 'detached' });
  expect(Buffer.from(await keyboard.area(MACROS)).toString('hex')).toContain('0481');
});

scenario('a macro for which there was no room is there again when another one is cleared', merrow, async (app) => {
  const { remap, keyboard, drawer } = await openMacros(app);
  const rows = drawer.getByRole('listitem');
  const save = drawer.getByRole('button', { name: 'Save' });
  const isUnsaved = () => drawer.getByText('Not saved yet.').count();
  // Waits until the drawer has left the page, so that the next click and the next count do not
  // meet the old one.
  const close = async () => {
    await drawer.getByRole('button', { name: 'Close' }).click();
    await drawer.waitFor({ state: 'detached' });
  };
  await remap.tile('M3').click();
  await importMacro(app, Array.from({ length: 15 }, () => tap('KeyA')).flat());
  // The import brings 30 rows, and the list has to scroll down towards the last of them by itself.
  await expect.poll(() => rows.last().evaluate((row) => row.parentElement!.scrollTop)).toBeGreaterThan(0);
  await save.click();
  await drawer.waitFor({ state: 'detached' });
  await remap.tile('M4').click();
  // M3 has 30 steps and M4 gets 26. With 48 bytes in front and 4 for each count that makes 48 + 4
  // + 120 + 4 + 104 = 280 bytes, 24 more than 256, which is 6 steps of 4 bytes.
  await importMacro(app, Array.from({ length: 13 }, () => tap('KeyB')).flat());
  await save.click();
  await remap.told('Steps that do not fit into the keyboard: 6. Remove some, or clear another macro');
  await expect.poll(isUnsaved).toBe(1);
  // After a refused Save, closing keeps the steps, unlike the closing of a recording for which
  // Save was never pressed.
  await close();

  await app.page.getByRole('button', { name: 'More actions' }).click();
  // M3 is the one macro that was saved so far. Clearing takes it and must leave the 26 steps of
  // M4, which are still waiting.
  await app.page.getByRole('menuitem', { name: 'Clear Recorded Keys' }).click();
  await app.page.getByRole('button', { name: 'Confirm' }).click();
  await remap.told('Cleared and synced to device');
  await remap.tile('M4').click();
  await expect.poll(() => rows.count()).toBe(26);
  expect(await isUnsaved()).toBe(1);
  await close();
  await remap.tile('M4').click();
  await save.click();
  await drawer.waitFor({ state: 'detached' });
  // Two taps of KeyB in a row; each step begins with 14, the time of 20 in hex.
  expect(Buffer.from(await keyboard.area(MACROS)).toString('hex')).toContain('14000581140005011400058114000501');
  await remap.tile('M3').click();
  // count does not wait, so without an open drawer the zero below would prove nothing.
  await drawer.waitFor();
  expect(await rows.count()).toBe(0);
});

scenario('only its own button throws a recording away, and no key stays held', merrow, async (app) => {
  const { remap, drawer } = await openMacros(app);
  const { keyboard: keys, mouse } = app.page;
  const rows = drawer.getByRole('listitem');
  await remap.tile('M1').click();
  await drawer.getByRole('button', { name: 'Start Recording' }).click();
  await drawer.getByText('Press keys to record. Actions will appear here.').waitFor();
  await keys.press('a');
  // w is still down when the recording stops, yet its release must be in the list, or the macro
  // would leave the key held. The real up further down must add no row.
  await keys.down('w');
  await drawer.getByRole('button', { name: 'Stop Recording' }).dblclick();
  expect(await rows.getByRole('radio', { checked: true }).allTextContents()).toEqual([
    'Press',
    'Release',
    'Press',
    'Release',
  ]);
  await keys.up('w');

  const { x, y } = (await rows.first().boundingBox())!;
  // Takes the first row near its left edge and pulls it 100 pixels down. Escape then has to end
  // the drag alone: A stays first and the drawer stays open.
  await mouse.move(x + 8, y + 20);
  await mouse.down();
  await mouse.move(x + 8, y + 120, { steps: 5 });
  await keys.press('Escape');
  await mouse.up();
  expect(await rows.first().textContent()).toMatch(/^A/);
  await mouse.click(300, 300);
  await keys.press('Escape');
  // Gives a drawer that has begun to close the time to do so before its rows are counted.
  await elapse(app.page, 300);
  expect(await rows.count()).toBe(4);
  await drawer.getByRole('button', { name: 'Close' }).click();
  await drawer.waitFor({ state: 'detached' });
  await remap.tile('M1').click();
  await drawer.waitFor();
  expect(await rows.count()).toBe(0);
});

scenario(
  'a macro can be made by keyboard alone, and lets go of every key when its page is left',
  merrow,
  async (app) => {
    const { remap, drawer } = await openMacros(app);
    const { keyboard: keys } = app.page;
    const rows = drawer.getByRole('listitem');
    const shown = () =>
      rows.evaluateAll((all) =>
        all.map((row) =>
          `${row.querySelector('.key')!.textContent} ${row.querySelector('[aria-checked=true]')!.textContent}`
        )
      );
    await keys.press('Tab');
    await remap.tile('M1').press('Enter');
    await drawer.getByRole('button', { name: 'Start Recording' }).focus();
    // Enter goes down on the button and comes up when the recording already runs. That release
    // must not be recorded, so the list below begins with A.
    await keys.down('Enter');
    await drawer.getByText('Press keys to record. Actions will appear here.').waitFor();
    await keys.up('Enter');
    await keys.press('a');
    await keys.press('Escape');
    // A second Escape after the first ends the recording. The further down and up, as from a key
    // held a little long, must neither close the drawer nor add rows, so a single pair of Esc is
    // left.
    await keys.down('Escape');
    await drawer.getByRole('button', { name: 'Start Recording' }).waitFor();
    await keys.down('Escape');
    await keys.up('Escape');
    expect(await shown()).toEqual(['A Press', 'A Release', 'Esc Press', 'Esc Release']);
    expect(await rows.last().getByRole('textbox').inputValue()).toBe('50');

    await rows.first().locator('.grip').focus();
    // Space lifts the row and each arrow moves it one place. Going from 1 over 2 to 3 puts A Press
    // behind A Release and Esc Press.
    for (const [key, place] of [['Space', '1 / 4'], ['ArrowDown', '2 / 4'], ['ArrowDown', '3 / 4']] as const) {
      await keys.press(key);
      await app.page.locator('[id^=DndLiveRegion]', { hasText: place }).waitFor({ state: 'attached' });
      // The drag library listens for the next key a moment later.
      await elapse(app.page, 50);
    }
    await keys.press('Space');
    await expect.poll(shown).toEqual(['A Release', 'Esc Press', 'A Press', 'Esc Release']);
    await expect.poll(() => rows.nth(2).locator('.grip').evaluate((grip) => grip === document.activeElement)).toBe(
      true,
    );

    // Whoever has recorded a key too many stays where he deletes it, and comes back from the frame to the last button.
    const remove = rows.getByRole('button', { name: 'Delete' });
    // The focus is set only once. Enter deletes twice, from 4 rows to 3 and then 2, which works
    // only if the focus goes on to the new last button.
    await remove.last().focus();
    for (const left of [3, 2]) {
      await keys.press('Enter');
      await expect.poll(() => rows.count()).toBe(left);
      expect(await remove.last().evaluate((button) => button === document.activeElement)).toBe(true);
    }
    await drawer.evaluate((frame: HTMLElement) => frame.focus());
    await keys.press('Shift+Tab');
    expect(await drawer.locator(':focus').getAttribute('aria-label')).toBe('Close');

    await drawer.getByRole('button', { name: 'Start Recording' }).click();
    await drawer.getByRole('button', { name: 'Stop Recording' }).waitFor();
    await keys.down('w');
    await app.page.locator('.window-controls > button').first().click();
    await app.page.getByRole('heading', { name: 'Settings' }).waitFor();
    // w comes up on another page, so the release found after going back was added on leaving and
    // not by this event.
    await keys.up('w');
    await app.page.goBack();
    // Two rows were left from before, and the new recording goes behind them.
    await expect.poll(async () => (await shown()).slice(2)).toEqual(['W Press', 'W Release']);
  },
);

scenario(
  'the same message is read out again, and comes again when the last one is just leaving',
  merrow,
  async (app) => {
    const { remap, drawer } = await openMacros(app);
    await remap.tile('M1').click();
    const save = drawer.getByRole('button', { name: 'Save' });
    const message = app.page.locator('[data-sonner-toast]');
    const texts: (string | null)[] = [];
    // An empty macro cannot be saved, so each click brings the same message. textContent fails on
    // more than one match, which also shows that the messages do not pile up.
    for (let time = 0; time < 3; time++) {
      await save.click();
      await app.page.waitForTimeout(200);
      texts.push(await message.textContent());
    }
    // No text may equal the one before it, though trimmed they are all the same. The difference is
    // white space alone, enough to count as a change that is read out.
    expect(new Set(texts.map((text, at) => text === texts[at - 1]))).toEqual(new Set([false]));
    expect(new Set(texts.map((text) => text!.trim()))).toEqual(new Set(['Record macro keys first']));

    await save.evaluate((button: HTMLElement) =>
      new Promise<void>((resolve) => {
        // The message is marked as removed only for a short time before it goes. Watching from
        // inside the page hits that time, where a click sent from the test could come too late.
        const leaving = new MutationObserver(() => {
          if (!document.querySelector('[data-sonner-toast][data-removed=true]')) return;
          leaving.disconnect();
          button.click();
          resolve();
        });
        leaving.observe(document.body, { subtree: true, attributes: true, attributeFilter: ['data-removed'] });
      })
    );
    await app.page.waitForTimeout(500);
    expect(await message.count()).toBe(1);
  },
);

scenario('a macro goes onto keys, and leaves them when it is cleared', merrow, async (app) => {
  const { remap, keyboard, drawer } = await openMacros(app);
  const [f5, f6] = [await placeOf(app, F5), await placeOf(app, F6)];
  // Kept for the end, where clearing the macros has to bring this whole area back.
  const factory = await keyboard.area('17');
  // Whoever has chosen his key already records first; the next click puts it there.
  await remap.cap('F5').click();
  await remap.tile('M2').click();
  await importMacro(app, tap('KeyA'));
  await drawer.getByRole('button', { name: 'Save' }).click();
  await drawer.waitFor({ state: 'detached' });
  await remap.tile('M2').click();
  await drawer.getByRole('tab', { name: 'Macro Play Count' }).click();
  const count = drawer.getByRole('spinbutton');
  // The field keeps whole numbers from 1 to 255: 0 becomes 1, 300 becomes 255 and 2.7 becomes 2.
  // The 5 comes last because it is the one that gets saved.
  for (const [typed, shown] of [['0', '1'], ['300', '255'], ['', '1'], ['2.7', '2'], ['5', '5']]) {
    await count.clear();
    await count.pressSequentially(typed);
    expect(await count.inputValue()).toBe(shown);
  }
  // What the keyboard is being told cannot be changed meanwhile.
  await keyboard.fault({ act: 'delay', ms: 2000 });
  await drawer.getByRole('button', { name: 'Save' }).click();
  await drawer.locator('input').press('ArrowUp');
  expect(await drawer.locator('input').inputValue()).toBe('5');
  // The last byte is the play count here. For the ways to stop further down it holds the choice
  // instead, such as 3 for Release Immediate Stop.
  await holds(app, '17', f5, [0x51, 1, 5]);
  await drawer.waitFor({ state: 'detached' });
  expect(await remap.selected().count()).toBe(0);
  // Whoever tries the key has a macro typing into the page.
  await app.page.keyboard.press('Space');
  expect(await drawer.count()).toBe(0);
  // A second look changes nothing.
  await remap.cap('F5').click();
  await remap.tile('M2').click();
  expect(await count.inputValue()).toBe('5');
  await drawer.getByRole('button', { name: 'Save' }).click();
  await drawer.waitFor({ state: 'detached' });
  await holds(app, '17', f5, [0x51, 1, 5]);

  await remap.drag(remap.tile('M2'), remap.cap('F6'));
  // Who goes there by keys is told what each way to stop does.
  await drawer.waitFor();
  await app.page.keyboard.press('Tab');
  await app.page.keyboard.press('Tab');
  await remap.told('Play once on press, then stop');
  await drawer.getByRole('radio', { name: 'Release Immediate Stop' }).click();
  await drawer.getByRole('button', { name: 'Save' }).click();
  await holds(app, '17', f6, [0x50, 1, 3]);
  await drawer.waitFor({ state: 'detached' });

  await remap.drag(remap.tile('M2'), remap.cap('F5'));
  await drawer.waitFor();
  // A change that the keyboard reports takes the drawer away without a Save, and F5 must still
  // have the M2 from before.
  await keyboard.change('14', [1], { offset: 26, report: true });
  await drawer.waitFor({ state: 'detached' });
  await keyboard.change('14', [0], { offset: 26, report: true });

  await expect.poll(() => remap.cap('F5').textContent()).toBe('M2');
  await remap.layer('Mac Fn layer').click();
  await remap.drag(remap.tile('M2'), remap.cap('F6'));
  await drawer.getByRole('button', { name: 'Save' }).click();
  // The same place is used for F6 as before, but this layer lies in area 29 and not in 17.
  await holds(app, '29', f6, [0x50, 1, 0]);
  await drawer.waitFor({ state: 'detached' });
  await app.page.getByRole('button', { name: 'More actions' }).click();
  await app.page.getByRole('menuitem', { name: 'Clear Recorded Keys' }).click();
  await app.page.getByRole('button', { name: 'Confirm' }).click();
  await remap.told('Cleared and synced to device');
  expect(await keyboard.area('17')).toEqual(factory);
  expect(await keyboard.area('29')).toEqual(await keyboard.area('28'));
  // The first 8 bytes are left out, as they need not be zero: the saved macros begin with aa55.
  expect((await keyboard.area(MACROS)).slice(8).every((byte) => byte === 0)).toBe(true);
});

scenario('macros are still listed when the keyboard no longer tells them', merrow, async (app) => {
  const { remap, keyboard, drawer } = await openMacros(app);
  await remap.tile('M3').click();
  await importMacro(app, tap('KeyA'));
  await drawer.getByRole('button', { name: 'Save' }).click();
  const menu = app.page.getByRole('button', { name: 'More actions' });
  await menu.waitFor();
  const held = Buffer.from(await keyboard.area(MACROS)).toString('hex');
  for (const [bytes, count] of [['00'.repeat(256), 0], [held, 1]] as const) {
    // Another program writes, and nothing tells of it.
    await keyboard.change(MACROS, [...Buffer.from(bytes, 'hex')]);
    // Going to another tab and back makes the page look at the keyboard again. With 256 zero bytes
    // the menu goes, with the held bytes it returns.
    await remap.tab('Mouse Buttons');
    await remap.tab('Macro Keys');
    await expect.poll(() => menu.count()).toBe(count);
  }
  await keyboard.fault({ command: MACROS, chunk: 0, act: 'refuse', times: 0 });
  await remap.tab('Mouse Buttons');
  await remap.tab('Macro Keys');
  await menu.waitFor();
  // A reload empties the memory of the page, so the macros listed afterwards must come from
  // something that outlives it.
  await app.page.reload();
  await remap.tab('Macro Keys');
  await menu.waitFor();

  const before = await keyboard.area(MACROS);
  await remap.tile('M3').click();
  // While the keyboard refuses the command, Save has to fail and leave every byte as it was.
  await drawer.getByRole('button', { name: 'Save' }).click();
  await remap.told('Failed to sync device');
  expect(await keyboard.area(MACROS)).toEqual(before);
});

scenario('a file comes in whole or not at all, and never past the end of the memory', merrow, async (app) => {
  const { remap, keyboard, drawer } = await openMacros(app);
  const before = await keyboard.area(MACROS);
  const rows = drawer.getByRole('listitem');
  const good = [...tap('ShiftLeft'), { key: '', option: 'up', time: 65535, code: [3, 1] }];
  await remap.tile('M1').click();
  await importMacro(app, good);
  const refused = [
    ['{', 'Failed to parse JSON file. Check the file format'],
    [Array.from({ length: 5000 }, () => tap('KeyA')).flat(), 'Key limit reached'],
    [[], 'Invalid macro key data format'],
    [[...good, { key: 'F24', option: 'up', time: 1 }], 'Invalid macro key data format'],
  ] as const;
  // The three good steps stay in the drawer after each refusal. The last file begins with the same
  // three, so one bad entry turns away the whole file.
  for (const [content, message] of refused) {
    await importMacro(app, content);
    await remap.told(message);
    expect(await rows.count()).toBe(3);
  }
  // 52 steps need 48 + 4 + 208 = 260 bytes, 4 more than 256, so 1 step is too many. Added to the
  // three already there they would be 4 too many, so the message also shows that an import
  // replaces.
  await importMacro(app, Array.from({ length: 26 }, () => tap('KeyA')).flat());
  await drawer.getByRole('button', { name: 'Save' }).click();
  await remap.told('Steps that do not fit into the keyboard: 1. Remove some, or clear another macro');
  expect(await keyboard.area(MACROS)).toEqual(before);

  await importMacro(app, good);
  await drawer.getByRole('button', { name: 'Save' }).click();
  await drawer.waitFor({ state: 'detached' });
  await app.page.getByRole('button', { name: 'More actions' }).click();
  const offered = app.page.waitForEvent('download');
  await app.page.getByRole('menuitem', { name: 'Export' }).click();
  const download = await offered;
  expect(download.suggestedFilename()).toBe('M1_12924-hong-slot-0.json');
  const copy = path.join(app.data, 'exported.json');
  await download.saveAs(copy);
  // Compared as text, so the indent, the order of the fields and the code must come back just as
  // they were imported.
  expect(await readFile(copy, 'utf8')).toBe(JSON.stringify(good, null, 2));
});
