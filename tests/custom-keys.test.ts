/*
 * Tests custom keys, which open an address or a program when the keyboard reports a press of their
 * slot. The helpers work the editor and the cards of the page; press sends the report of a slot,
 * and app.desktop().opened lists what the program has opened so far. Slots are given out from 0 in
 * the order of creation, so the first key made in a scenario answers to slot 0. That list grows
 * through a scenario, so later checks compare its length with an earlier one. Pictures are held
 * back with holdPicture to test choices that overtake each other.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { expect } from 'vitest';
import { elapse, show, type TestApp } from './harness';
import { holds, placeOf, RemapPage } from './remapPage';
import { scenario } from './scenario';

const F5 = 0x3e;
const merrow = { keyboards: ['12924'], route: '/keyboard-driver/customKey' };

/**
 * The exact match matters: "Delete" must not find "Delete Docs", nor "Create" find "Create Key".
 */
const named = ({ page }: TestApp, name: string) => page.getByRole('button', { name, exact: true });
const told = ({ page }: TestApp, text: string) => page.getByText(text, { exact: true }).first().waitFor();
const card = ({ page }: TestApp, name: string) => page.getByRole('group', { name, exact: true });

async function beginKey(app: TestApp) {
  await named(app, 'Create Key').first().click();
  return app.page.getByRole('dialog');
}

async function createAddress(app: TestApp, name: string, address: string) {
  const editor = await beginKey(app);
  await editor.getByLabel('Name').fill(name);
  await editor.getByRole('textbox', { name: 'URL' }).fill(address);
  await named(app, 'Create').click();
  await card(app, name).waitFor();
}

async function deleteKey(app: TestApp, name: string) {
  // The pointer goes to the card first, as a user's would, before its delete button is clicked.
  // The second button is the one that confirms.
  await card(app, name).hover();
  await named(app, `Delete ${name}`).click();
  await named(app, 'Delete').click();
}

/** The next picture is read when the returned function is called, as on a slow computer. */
async function holdPicture({ page }: TestApp) {
  // Only the next decode is held: the replacement puts the real method back before it waits, so a
  // picture chosen after it is read at once and can overtake it.
  await page.evaluate(() => {
    const { decode } = HTMLImageElement.prototype;
    // The listener is set up right away, not at the first decode. An event that comes before the
    // picture is asked for is therefore not lost.
    const comes = new Promise((resolve) => addEventListener('picture-comes', resolve, { once: true }));
    HTMLImageElement.prototype.decode = async function() {
      HTMLImageElement.prototype.decode = decode;
      await comes;
      return decode.call(this);
    };
  });
  return () => page.evaluate(() => dispatchEvent(new Event('picture-comes')));
}

/** The keyboard says that the key of this custom slot went down. */
const press = (app: TestApp, slot: number) => app.keyboard().report(0x0c, 1, `030${slot}20`);

/**
 * The press is repeated, because the program may not listen yet when the first one comes. The
 * release after each makes the next count as a new press.
 */
const opensDocs = (app: TestApp) =>
  expect.poll(async () => {
    await press(app, 0);
    await app.keyboard().report(0x0c, 1, '030000');
    return (await app.desktop()).opened[0];
  }).toBe('https://example.com');

scenario(
  'a press opens an address once, until the custom key is deleted and its keys are free',
  merrow,
  async (app) => {
    const remap = new RemapPage(app.page);
    await createAddress(app, 'Docs', 'example.com');
    // A new key is seen, whatever was searched for.
    await app.page.getByPlaceholder('Search by name').fill('dócs');
    await card(app, 'Docs').waitFor();
    await createAddress(app, 'News', 'HTTP://example.org/news');
    await card(app, 'Docs').hover();
    await card(app, 'Docs').getByRole('button', { name: 'View URL' }).click();
    await app.page.getByRole('tooltip', { name: 'example.com', exact: true }).waitFor();
    await app.page.getByRole('link', { name: 'Key Mapping' }).click();
    await remap.tab('Custom Keys');
    await remap.cap('F5').click();
    await remap.tile('Docs').click();
    await remap.told('Bound to "Docs"');
    const f5 = await placeOf(app, F5);
    // The middle byte is the slot, 0 for the first custom key; the report of a press carries the
    // same number.
    await holds(app, '17', f5, [0x20, 0x00, 0x20]);
    expect(await remap.cap('F5').textContent()).toBe('Docs');

    // Three reports of slot 0 without a release in between are one press, so Docs opens once. Slot
    // 1 then opens News, whose address keeps its own scheme and capitals, while example.com was
    // given https.
    for (const slot of [0, 0, 0, 1]) await press(app, slot);
    await expect.poll(async () => (await app.desktop()).opened).toEqual([
      'https://example.com',
      'HTTP://example.org/news',
    ]);

    await app.page.getByRole('link', { name: 'Custom Keys' }).click();
    // If the key on the keyboard cannot be freed, the custom key must stay, so that the deletion
    // can be tried again.
    await app.keyboard().fault({ command: '18', act: 'refuse', times: 0 });
    await deleteKey(app, 'Docs');
    await told(app, 'Delete failed. Try again');
    await app.keyboard().heal();
    await deleteKey(app, 'Docs');
    // An open dialog hides the card too: its absence alone does not say that the keys are free.
    await holds(app, '17', f5, [0x10, 0x00, F5]);
    await app.page.getByRole('alertdialog').waitFor({ state: 'detached' });
    await card(app, 'Docs').waitFor({ state: 'detached' });
    await app.page.getByRole('link', { name: 'Key Mapping' }).click();
    expect(await remap.cap('F5').textContent()).toBe('F5');

    // Another computer has set it.
    await app.keyboard().change('17', [0x20, 0x02, 0x20], { offset: f5 });
    await app.page.reload();
    await expect.poll(() => remap.cap('F5').textContent()).toBe('Custom Key');
    // What is made here next is not on that key.
    await app.page.getByRole('link', { name: 'Custom Keys' }).click();
    await createAddress(app, 'Mail', 'example.net');
    await app.page.getByRole('link', { name: 'Key Mapping' }).click();
    await remap.tab('Custom Keys');
    await remap.tile('Mail').waitFor();
    // If Mail had been given slot 2, the cap would now show its name and the key would open its
    // address.
    expect(await remap.cap('F5').textContent()).toBe('Custom Key');
  },
);

scenario('a question goes with its keyboard, and is not there when that is back', merrow, async (app) => {
  const { page } = app;
  const question = page.getByRole('alertdialog');
  await createAddress(app, 'Docs', 'example.com');
  await card(app, 'Docs').hover();
  await named(app, 'Delete Docs').click();
  await question.waitFor();
  await app.keyboard().unplug();
  await page.getByText('No authorized devices').waitFor();
  await app.keyboard().plug();
  await page.locator('.showcase-card .enter').click();
  await page.getByRole('link', { name: 'Custom Keys' }).click();
  // The card proves that the page is fully there; counting the questions before that would find
  // none in any case.
  await told(app, 'Docs');
  expect(await question.count()).toBe(0);
});

scenario('the editor refuses what cannot be used, and a program that is gone opens nothing', merrow, async (app) => {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'lumivane-test-'));
  const notes = path.join(folder, 'my notes.txt');
  writeFileSync(notes, 'words');
  let editor = await beginKey(app);
  const browse = async (file: string) => {
    // The answer to the file dialog is laid ready before the button opens it.
    await app.onDesktop({ answer: file });
    await editor.getByRole('radio', { name: 'App' }).click();
    await editor.getByRole('button', { name: 'Browse…' }).click();
  };
  // The name taken from this file is far longer than 32 characters, so Create has to be refused
  // until another is typed.
  await browse(path.join(folder, `${'x'.repeat(300)}.sh`));
  await editor.getByRole('button', { name: 'x'.repeat(300) }).waitFor();
  await named(app, 'Create').click();
  await editor.getByText('Name is required and must be 32 characters or fewer.').waitFor();
  // The message must be tied to the field as its description, so that it is read out along with
  // it.
  const described = editor.getByRole('textbox', { name: 'Name', description: /^Name is required/ });
  expect(await described.count()).toBe(1);
  await editor.getByLabel('Name').fill('Gone');

  const picture = editor.locator('input[type=file]');
  const png = (buffer: Buffer) => picture.setInputFiles({ name: 'cover.png', mimeType: 'image/png', buffer });
  // One byte more than 5 MB, the smallest size that is refused.
  await png(Buffer.alloc(5 * 1024 * 1024 + 1));
  await told(app, 'Image must be 5MB or smaller');
  let read = await holdPicture(app);
  await png(Buffer.from('no picture'));
  // Create is pressed while the picture is still being read. It has to wait for the outcome, and
  // the editor stays open when reading fails.
  await named(app, 'Create').click();
  await read();
  await told(app, 'Image processing failed');
  // Draws a picture of this size in the page. The part of the data URL after the comma is the PNG
  // in base64.
  const drawn = async (width: number, height: number) => {
    const data = await app.page.evaluate((size) => {
      const canvas = Object.assign(document.createElement('canvas'), size);
      canvas.getContext('2d')!.fillRect(0, 0, size.width, size.height);
      return canvas.toDataURL('image/png').split(',')[1]!;
    }, { width, height });
    return Buffer.from(data, 'base64');
  };
  // The small picture is held and the large one, chosen later, is read first. When the small one
  // comes at last, it must not replace the later choice.
  read = await holdPicture(app);
  await png(await drawn(40, 40));
  await png(await drawn(1200, 600));
  await named(app, 'Create').click();
  await read();
  // Decoding first makes sure that the size is known. This uses the same method that holdPicture
  // replaces, so it must not run before the held picture has been asked for, or it would take its
  // place and wait.
  const size = () => card(app, 'Gone').locator('img').evaluate(async (image: HTMLImageElement) => {
    await image.decode();
    return [image.naturalWidth, image.naturalHeight];
  });
  // The longer side is brought down to 512, and the other follows: 600 * 512 / 1200 = 256.
  expect(await size()).toEqual([512, 256]);
  await card(app, 'Gone').dblclick();
  read = await holdPicture(app);
  await png(await drawn(40, 40));
  await editor.getByLabel('Name').press('Enter');
  // Enter has asked to save, but the picture is not read yet. Cancel must win, although the
  // picture arrives afterwards.
  await named(app, 'Cancel').click();
  await read();
  await card(app, 'Gone').dblclick();
  await editor.getByLabel('Name').press('Enter');
  await told(app, 'Saved');
  await app.page.reload();
  // Read again from what was stored: neither the cancelled picture nor saving without a new one
  // has changed it.
  expect(await size()).toEqual([512, 256]);
  // What cannot be shown is no choice.
  await card(app, 'Gone').dblclick();
  // The valid picture is held while a broken one is chosen after it. The broken one fails and
  // drops out, so the earlier choice is saved once it has been read.
  read = await holdPicture(app);
  await png(await drawn(40, 40));
  await png(Buffer.from('no picture'));
  await told(app, 'Image processing failed');
  await editor.getByLabel('Name').press('Enter');
  await read();
  // The save ends some time after the picture is released, hence the poll. A picture smaller than
  // 512 is not enlarged.
  await expect.poll(size).toEqual([40, 40]);

  editor = await beginKey(app);
  await browse(notes);
  await expect.poll(() => editor.getByLabel('Name').inputValue()).toBe('my notes');
  await named(app, 'Create').click();
  await card(app, 'my notes').waitFor();
  await press(app, 0);
  await press(app, 1);
  // Slot 0 belongs to "Gone", whose program does not exist, and adds nothing. Slot 1 opens the
  // notes, which shows that the failure does not stop later presses.
  await expect.poll(async () => (await app.desktop()).opened).toEqual([notes]);
  rmSync(folder, { recursive: true });
});

scenario(
  'a press opens its address once, whichever keyboard is in use, if one is',
  merrow,
  async (app) => {
    // Gives the products whose consumer interface (usage page 0x0c) is open, as the presses arrive
    // there. The sorting makes the result independent of the order in which they were opened.
    const listened = () => app.page.evaluate(async () => {
      const opened = await window.hidBridge!.getOpenedDevices();
      return opened.filter((entry) => entry.usagePage === 0x0c).map((entry) => entry.productId).sort();
    });
    const cards = app.page.locator('.showcase-card .enter');
    await createAddress(app, 'Docs', 'example.com');
    // After plugging in again the hub is shown and no keyboard is in use, yet the press has to
    // work.
    await app.keyboard().unplug();
    await app.keyboard().plug();
    await cards.waitFor();
    await expect.poll(listened).toEqual([12924]);
    await opensDocs(app);

    await app.plugIn({ productId: 12913 });
    await expect.poll(listened).toEqual([12913, 12924]);
    // The interfaces must be open before the press, as it is sent just once here. The half second
    // leaves time for a second opening, which would happen if two listeners handled the same
    // report.
    const opensOnce = async () => {
      await expect.poll(listened).toEqual([12913, 12924]);
      const { length } = (await app.desktop()).opened;
      await press(app, 0);
      await app.keyboard().report(0x0c, 1, '030000');
      await app.page.waitForTimeout(500);
      expect((await app.desktop()).opened).toHaveLength(length + 1);
    };
    // The presses come from the first keyboard both times, first while the other one is in use,
    // then while it is in use itself.
    for (const at of [1, 0]) {
      await cards.nth(at).click();
      await app.page.getByRole('link', { name: 'Custom Keys' }).waitFor();
      await opensOnce();
      await app.page.getByRole('button', { name: 'Back to Home' }).click();
    }
    // The keyboard in use goes while the hub is shown, and comes back.
    await app.keyboard().unplug();
    await expect.poll(listened).toEqual([12913]);
    await app.keyboard().plug();
    await opensOnce();
  },
);

scenario('a wireless keyboard opens its addresses before anybody has chosen it', {
  keyboards: ['49271:12924'],
}, async (app) => {
  await show(app.page, merrow.route);
  await createAddress(app, 'Docs', 'example.com');
  await app.keyboard().unplug();
  await app.keyboard().plug();
  // The same check runs twice, after plugging in again and after a restart of the program; the
  // first function does nothing on purpose.
  for (const begin of [async () => {}, () => app.restart()]) {
    await begin();
    await app.page.locator('.showcase-card .enter').waitFor();
    await opensDocs(app);
  }
  // Another one that nobody has opened has none of them.
  const other = await app.plugIn({ productId: 12737, behindReceiver: true });
  await app.page.locator('.showcase-card .enter').nth(1).waitFor();
  // Nothing may be added to this number. The second of waiting before the press gives the program
  // time to open the new keyboard, and the one after it time to open an address, so an early look
  // cannot pass for success.
  const { length } = (await app.desktop()).opened;
  await elapse(app.page, 1000);
  await other.report(0x0c, 1, '030020');
  await elapse(app.page, 1000);
  expect((await app.desktop()).opened).toHaveLength(length);
});
