/*
 * Checks what becomes of work in progress when the keyboard itself turns to another profile, or
 * when the disk or the cable fails. A scenario sets up keys on the simulated keyboard, starts a
 * change or a question in the page, then changes area 30, which holds the number of the chosen
 * profile. With report: true the keyboard announces this to the page; without it the switch goes
 * unannounced, which serves to prepare another profile. The other areas are read from the profile
 * that is chosen at that moment, so the order of switching and reading matters. The keyboard's log
 * shows when the page has got far enough for the next step.
 */
import { expect } from 'vitest';
import { ADVANCED_KEYS_PAGE, AdvancedKeysPage } from './advancedKeysPage';
import { show, type TestApp } from './harness';
import { placeOf, REMAP_PAGE, RemapPage } from './remapPage';
import { scenario } from './scenario';
import { stored } from './support/database';
import { areas, requests } from './support/wire';

/**
 * The HID usage of the A key. The key bytes below use the same table: 0x1b is X and 0x1d is Z.
 */
const A = 0x04;

/** So many writes of the Windows layer have come to their second part. */
const secondParts = (app: TestApp, count: number) =>
  expect.poll(async () => requests(await app.keyboard().log()).filter((hex) => hex.startsWith('061838')).length)
    .toBe(count);

scenario('a profile that is chosen on the keyboard during a change keeps its keys, and is shown', {
  keyboards: ['12913'],
  route: REMAP_PAGE,
}, async (app) => {
  const remap = new RemapPage(app.page);
  const keyboard = app.keyboard();
  await remap.cap('F5').waitFor();
  const a = await placeOf(app, A);
  const before = await keyboard.area('17');
  // Profile 1 gets Z on its A key, so that the two profiles can be told apart. None of these three
  // changes is reported, and the page goes on showing profile 0.
  await keyboard.change('30', [1]);
  await keyboard.change('17', [0x10, 0, 0x1d], { offset: a });
  await keyboard.change('30', [0]);
  // The second part of the write is held for two seconds, which leaves time to switch profiles in
  // the middle of it.
  await keyboard.fault({ command: '18', chunk: 1, act: 'delay', ms: 2000 });
  await remap.cap('F5').click();
  await remap.key('KeyX').click();
  await secondParts(app, 1);
  // Taken before the switch, so that the poll below sees just the reading that follows it, not the
  // one at the start.
  const since = await keyboard.now();
  await keyboard.change('30', [1], { report: true });
  await remap.told('Failed to write to device');
  // Z is on A in profile 1 alone; once the cap shows it, the page has read the new profile.
  await expect.poll(() => remap.cap('KeyA').textContent()).toBe('Z');
  // Other keys may be locked there.
  await expect.poll(async () => areas(await keyboard.log(since))).toMatch(/ 32 25 28 35\b/);
  // The area now read belongs to profile 1. It differs from the first one by the prepared Z and
  // nothing else, so no part of the X meant for F5 has arrived there.
  expect(await keyboard.area('17')).toEqual(before.toSpliced(a, 3, 0x10, 0, 0x1d));
});

scenario('a full disk fails no change, and a cable that is pulled during one leaves no half key', {
  keyboards: ['12924'],
  route: REMAP_PAGE,
}, async (app) => {
  const remap = new RemapPage(app.page);
  const keyboard = app.keyboard();
  await remap.cap('F5').waitFor();
  const a = await placeOf(app, A);
  const before = await keyboard.area('17');
  // The profile has to be stored first; otherwise that earlier save would run into the full disk
  // instead of the one after the key change.
  await expect.poll(() => stored(app.page, 'deviceProfileMeta')).toHaveLength(1);
  await app.page.evaluate(() => {
    const { put } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.put = function full(...given) {
      // The record of unfinished changes can still be written. The first put to another database
      // puts the real method back and then throws, so exactly one save fails.
      if (this.transaction.db.name === 'unfinished-changes') return put.apply(this, given);
      IDBObjectStore.prototype.put = put;
      throw new DOMException('The disk is full', 'QuotaExceededError');
    };
  });
  await remap.cap('KeyA').click();
  await remap.key('KeyX').click();
  // Both messages are due: the key has reached the keyboard although the page could not store it.
  await remap.told('Key updated');
  await remap.told('Save failed');
  // The second part of the next write gets no answer, so the change of F5 is still open when the
  // cable is pulled.
  await keyboard.fault({ command: '18', chunk: 1, act: 'silent' });
  await remap.cap('F5').click();
  await remap.key('KeyY').click();
  // One second part came from the finished change of A, the other from the change of F5 that now
  // hangs.
  await secondParts(app, 2);
  await keyboard.unplug();
  await app.page.getByText('No authorized devices').waitFor();
  // The keyboard comes back under another path, so the page cannot recognise it by the old one.
  await keyboard.plug({ newPath: true });
  await app.page.locator('.showcase-card .enter').first().click();
  // A keeps its X, as that change was complete. F5 and all other keys have to be as they were at
  // the start.
  const whole = before.toSpliced(a, 3, 0x10, 0, 0x1b);
  await expect.poll(() => keyboard.area('17')).toEqual(whole);
});

scenario('a light that was chosen just before another profile came does not reach that one', {
  keyboards: ['12913'],
  route: '/keyboard-driver/light-effect',
}, async (app) => {
  const { page } = app;
  const keyboard = app.keyboard();
  await page.getByRole('button', { name: 'KeyA', exact: true }).waitFor();
  const settings = await keyboard.area('14');
  // Any mode that is not chosen yet will do; clicking the chosen one would change nothing.
  await page.getByRole('radiogroup', { name: 'Mode', exact: true }).getByRole('radio', { checked: false }).last()
    .click();
  await keyboard.change('30', [1], { report: true });
  const isWritten = async () => requests(await keyboard.log(), /15/).length > 0;
  // Whether the page writes the light or gives up is left open, but one of the two must have
  // happened. Comparing earlier would pass simply because nothing had been sent yet.
  await expect.poll(async () => await isWritten() || await page.getByText('Save failed').count() > 0).toBe(true);
  // The settings were read from profile 0 and are compared with those of profile 1, which start
  // out equal.
  expect(await keyboard.area('14')).toEqual(settings);
});

scenario('what was asked about one profile of the keyboard is withdrawn when another one is chosen on it', {
  keyboards: ['12913'],
  route: REMAP_PAGE,
}, async (app) => {
  const { page } = app;
  const remap = new RemapPage(page);
  const keyboard = app.keyboard();
  // Some of these questions are alert dialogs and others plain dialogs; one locator stands for
  // both.
  const question = page.getByRole('alertdialog').or(page.getByRole('dialog'));
  await remap.cap('F5').waitFor();
  await remap.tab('Macro Keys');
  await remap.tile('M1').click();
  const importMacro = async () => {
    // The wait starts before the click and is awaited after it, or the file chooser could open
    // unnoticed.
    const chooser = page.waitForEvent('filechooser');
    await page.getByRole('button', { name: 'Import Macro' }).click();
    // The smallest macro that can be imported here is one key going down and up again.
    const actions = ['down', 'up'].map((option) => ({ key: 'KeyA', option, time: 20 }));
    const buffer = Buffer.from(JSON.stringify(actions));
    await (await chooser).setFiles({ name: 'macro.json', mimeType: 'application/json', buffer });
  };
  await importMacro();
  await question.getByRole('button', { name: 'Save' }).click();
  await question.waitFor({ state: 'detached' });

  /** Only the first profile has this macro. */
  const recorded = page.getByRole('button', { name: 'More actions' });
  const clear = async () => {
    await recorded.click();
    await page.getByRole('menuitem', { name: 'Clear Recorded Keys' }).click();
  };
  const bind = async () => {
    // It can be taken as soon as the macros of this profile are read.
    await remap.tile('M1').hover();
    await remap.drag(remap.tile('M1'), remap.cap('F5'));
  };
  const restoreKey = () => remap.cap('F6').dblclick();
  const restoreAll = () => page.getByRole('button', { name: 'Restore defaults' }).click();
  // Each round ends on profile 0 again, where the macro and the bound keys are. The button for the
  // recorded macro tells which profile's macros the page shows, so waiting for it to go and come
  // back keeps one round from running into the next.
  for (const ask of [clear, bind, restoreKey, restoreAll]) {
    await ask();
    await question.waitFor();
    await keyboard.change('30', [1], { report: true });
    await question.waitFor({ state: 'detached' });
    await recorded.waitFor({ state: 'detached' });
    await keyboard.change('30', [0], { report: true });
    await recorded.waitFor();
  }

  await show(page, '/keyboard-driver/axis');
  await page.getByRole('button', { name: 'Restore Defaults', exact: true }).click();
  await question.waitFor();
  // The Restore Defaults question of the axis page must be withdrawn too. The keyboard stays on
  // profile 1, so the remap page is opened on a profile without the macro.
  await keyboard.change('30', [1], { report: true });
  await question.waitFor({ state: 'detached' });

  await show(page, REMAP_PAGE);
  // Then those of the second profile are read.
  await remap.tile('M1').hover();
  await recorded.waitFor({ state: 'detached' });
  await keyboard.change('30', [0], { report: true });
  await recorded.waitFor();
  // What is opened while the page still reads the new profile's macros belongs to that profile.
  await bind();
  await question.getByRole('button', { name: 'Save' }).click();
  await expect.poll(() => remap.cap('F5').textContent()).toBe('M1');
  await question.waitFor({ state: 'detached' });
  // The macros of the next profile come late, while its keys are read without delay.
  await keyboard.fault({ command: '1b', chunk: 0, act: 'delay', ms: 1500 });
  await keyboard.change('30', [1], { report: true });
  // M1 was bound to F5 in profile 0 only. Once the cap says F5 again, the page has the keys of
  // profile 1, but its macros are still held back.
  await expect.poll(() => remap.cap('F5').textContent()).toBe('F5');
  await remap.tile('M1').click();
  await importMacro();
  await question.getByRole('button', { name: 'Save' }).click();
  // The dialog was opened after the switch, so it must survive the end of that reading and be
  // saved, not withdrawn.
  await question.waitFor({ state: 'detached' });
});

scenario('a yes that comes just after another profile was chosen on the keyboard costs that one none of its keys', {
  keyboards: ['12913'],
  route: REMAP_PAGE,
}, async (app) => {
  const { page } = app;
  const keyboard = app.keyboard();
  await new RemapPage(page).cap('F5').waitFor();
  const a = await placeOf(app, A);
  await keyboard.change('30', [1]);
  // Profile 1 gets a Z on A that is not a default. A restore that went to the wrong profile would
  // wipe it out and show in the comparison.
  await keyboard.change('17', [0x10, 0, 0x1d], { offset: a });
  const there = await keyboard.area('17');
  await keyboard.change('30', [0]);
  await page.getByRole('button', { name: 'Restore defaults' }).click();
  // The question stays until the keyboard has told its profile. So the page says yes as soon as it hears of another one.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Confirm' }).evaluate((yes: HTMLElement) => {
    // The listener is added now, and the timeout lets the page's own handlers of the same data run
    // before the click.
    window.hidBridge!.onData(() => setTimeout(() => yes.click()));
  });
  // The page's question for the profile number is answered a second late, so the yes falls into
  // the time when the page knows of a change but not of its target.
  await keyboard.fault({ command: '30', act: 'delay', ms: 1000 });
  await keyboard.change('30', [1], { report: true });
  // Either ending is accepted; what counts is that the restore is over before profile 1 is
  // compared.
  await page.getByText(/^(Restore failed|All layers restored.*)$/).waitFor();
  expect(await keyboard.area('17')).toEqual(there);
});

scenario('no advanced key of another profile ends by a question that was asked about the first one', {
  keyboards: ['12913'],
  route: ADVANCED_KEYS_PAGE,
}, async (app) => {
  const keys = new AdvancedKeysPage(app);
  const question = app.page.getByRole('alertdialog');
  await keys.fill('tgl', ['KeyQ'], ['KeyA']);
  await keys.confirm();
  const end = () => keys.cap('KeyQ').dblclick();
  const endAll = () => keys.button('Restore advanced keys on Default Layer to default').click();
  const remove = () => keys.items.getByRole('button').last().click();
  const turnTo = async (profile: number) => {
    // Only requests after this moment count, since area 22 was read at the start as well.
    const since = await app.keyboard().now();
    await app.keyboard().change('30', [profile], { report: true });
    // The last that is read, by when the page knows the profile too: until then it would withdraw the next question.
    await expect.poll(async () => requests(await app.keyboard().log(since), /22/)).not.toEqual([]);
  };
  // The three ways to end an advanced key are tried in turn. None is confirmed, so the key must be
  // listed again each time profile 0 returns.
  for (const ask of [end, endAll, remove]) {
    await keys.items.waitFor();
    await ask();
    await question.waitFor();
    await turnTo(1);
    await question.waitFor({ state: 'detached' });
    await keys.items.waitFor({ state: 'detached' });
    await turnTo(0);
  }
  // Nor is the editor of one left open there.
  await keys.items.waitFor();
  await keys.edit(0);
  await keys.button('Confirm').waitFor();
  await app.keyboard().change('30', [1], { report: true });
  // The choice of modes is back, so the editor that was opened for the key of profile 0 has
  // closed.
  await keys.mode('rs').waitFor();
});

scenario('a preset that was asked about is not applied to the profile that is chosen on the keyboard meanwhile', {
  keyboards: ['12913'],
  route: '/keyboard-driver/keyTravel',
}, async (app) => {
  const { page } = app;
  const question = page.getByRole('alertdialog');
  const askForPreset = async () => {
    await page.getByRole('tab', { name: 'Preset' }).click();
    await page.getByRole('radio', { name: 'Esports' }).click();
  };
  const askForDefaults = async () => {
    await page.getByRole('tab', { name: 'Custom' }).click();
    await page.getByRole('button', { name: 'Restore Defaults' }).click();
  };
  // The second round goes to profile 2, because the keyboard is already on profile 1 and choosing
  // that again would be no change.
  for (const [ask, profile] of [[askForPreset, 1], [askForDefaults, 2]] as const) {
    await ask();
    await question.waitFor();
    await app.keyboard().change('30', [profile], { report: true });
    await question.waitFor({ state: 'detached' });
  }
});

scenario('a number that is still typed when another profile is chosen on the keyboard is not meant for that one', {
  keyboards: ['12913'],
  route: '/keyboard-driver/keyTravel',
}, async (app) => {
  const { page } = app;
  const keyboard = app.keyboard();
  const chooseProfile = async (profile: number) => {
    const since = await keyboard.now();
    await keyboard.change('30', [profile], { report: true });
    // The page asks for the profile number after the report, which shows that it has heard of the
    // switch.
    await expect.poll(async () => requests(await keyboard.log(since), /30/).length).toBeGreaterThan(0);
  };
  const [travel, settings] = [await keyboard.area('38'), await keyboard.area('14')];
  await page.getByRole('button', { name: /^KeyA,/ }).click();
  const [press, release] = [page.getByRole('spinbutton').first(), page.getByRole('spinbutton').nth(1)];
  // The number is typed without Enter, so it is still pending when the profile changes.
  await press.fill('2.345');
  await chooseProfile(1);
  await release.fill('1.5');
  await release.press('Enter');
  // placeOf counts 3 bytes for a key, while area 38 has 12: a place of 30 would be key 10 and
  // start at 120.
  const start = 12 * await placeOf(app, A) / 3;
  // 1.5 is kept as 1500 = 0x05dc, low byte first. The 2.345 typed before the switch would change
  // other bytes, so this comparison fails if it is written along.
  await expect.poll(() => keyboard.area('38')).toEqual(travel.with(start + 2, 0xdc).with(start + 3, 0x05));

  await show(page, '/keyboard-driver/light-effect');
  await page.getByRole('radiogroup', { name: 'Mode', exact: true }).getByRole('radio', { name: 'Custom' }).click();
  await page.getByRole('button', { name: 'KeyA', exact: true }).click();
  // Again left pending: the Tab below leaves the field only after profile 0 has been chosen.
  await page.getByRole('textbox', { name: 'R', exact: true }).fill('10');
  await chooseProfile(0);
  await page.keyboard.press('Tab');
  await page.getByRole('slider', { name: 'Speed' }).press('ArrowRight');
  // The slider adds one to byte 3 of profile 0. This proves that a write went out after the
  // switch, and that it carried neither the typed 10 nor the Custom mode of profile 1.
  await expect.poll(() => keyboard.area('14')).toEqual(settings.with(3, settings[3]! + 1));
});
