/*
 * Follows key combinations from the editor to the bytes on the keyboard and back out again when
 * they are deleted. combine builds one in the dialog; its tile is then clicked or dragged onto a
 * cap, and holds waits until the keyboard has the three bytes at that key's place. The Windows
 * default layer is area 17 and the Mac default layer area 26. Other scenarios check what must stay
 * untouched: equal keys that came from elsewhere, keys whose combination is edited later, and the
 * keyboard behind the open editor.
 */
import { expect } from 'vitest';
import type { TestApp } from './harness';
import { holds, placeOf, REMAP_PAGE, RemapPage } from './remapPage';
import { scenario } from './scenario';
import { areas } from './support/wire';

const F5 = 0x3e;
const F6 = 0x3f;
/**
 * The middle byte adds up the modifiers: LCtrl 0x01 + LAlt 0x04 = 0x05. The last is the HID usage
 * of Delete, 0x4c.
 */
const combination = [0x70, 0x05, 0x4c];
const merrow = { keyboards: ['12924'], route: REMAP_PAGE };

/** Puts a key together with these modifiers. The second click of an eager hand reaches no key behind the editor. */
async function combine({ page }: TestApp, modifiers: string[], main = 'Delete') {
  await page.getByRole('button', { name: 'Create Combo Key' }).click();
  const editor = page.getByRole('dialog');
  for (const name of modifiers)
    await editor.getByRole('button', { name: `Select modifier key ${name}`, exact: true }).click();
  await editor.getByRole('button', { name: main, exact: true }).click();
  await editor.getByRole('button', { name: 'Save' }).dblclick();
  await editor.waitFor({ state: 'detached' });
  // Had the second click gone through the closing dialog, it would have selected a key on the
  // board.
  expect(await page.locator('.aurora-key-selected').count()).toBe(0);
}

scenario('a combination goes onto keys of two layers, and leaves both when it is deleted', merrow, async (app) => {
  const remap = new RemapPage(app.page);
  const keyboard = app.keyboard();
  await remap.cap('F5').waitFor();
  const [f5, f6] = [await placeOf(app, F5), await placeOf(app, F6)];
  const factory = await keyboard.area('17');
  await remap.tab('Combo Keys');
  await combine(app, ['LCtrl', 'LAlt']);
  // The same modifiers in another order make the same combination. The message is awaited while
  // combine still runs, as it may be gone by the time the editor has closed.
  await Promise.all([remap.told('This combo already exists'), combine(app, ['LAlt', 'LCtrl'])]);
  const tile = app.page.locator('.ui-icon-tile', { hasText: 'Del' });
  expect(await tile.count()).toBe(1);

  await remap.cap('F5').click();
  await tile.click();
  await holds(app, '17', f5, combination);
  // Each layer gets the combination in its own way, by clicks and by dragging, so the deletion has
  // two areas to clean.
  await remap.layer('Mac default layer').click();
  await remap.drag(tile, remap.cap('F6'));
  await holds(app, '26', f6, combination);

  await tile.hover();
  await app.page.getByRole('button', { name: 'More actions' }).click();
  await app.page.getByRole('menuitem', { name: 'Delete' }).click();
  // The keyboard refuses each write of the Windows layer until heal is called.
  await keyboard.fault({ command: '18', act: 'refuse', times: 0 });
  const confirm = app.page.getByRole('button', { name: 'Confirm' });
  await confirm.click();
  await remap.told('Failed to write to device');
  await keyboard.heal();
  // The tile must outlive the failed deletion, or keys would be left with a combination that no
  // longer exists here. The question stays open too, as the same button is pressed again below.
  expect(await tile.count()).toBe(1);

  // The number of the last log entry separates the refused try from the one that follows.
  const before = (await keyboard.log()).at(-1)!.n;
  await confirm.click();
  await tile.waitFor({ state: 'detached' });
  expect(await keyboard.area('17')).toEqual(factory);
  // Area 25 gives the measure for the Mac layer: F6 must hold the same three bytes there as in
  // area 26.
  expect((await keyboard.area('26')).slice(f6, f6 + 3)).toEqual((await keyboard.area('25')).slice(f6, f6 + 3));
  const written = areas(await keyboard.log(before)).split(' ').filter((command) =>
    ['18', '34', '27', '2a'].includes(command)
  );
  // One entry for each of the two layers that had the combination, Windows first. The other two
  // write commands must not appear, as nothing on their layers has changed.
  expect(written).toEqual(['18', '27']);
});

// "Copy" and the combination come to the same three bytes, modifier plus C (0x06), so the bytes
// alone cannot tell which of them a key was given. On the Mac layer the modifier is LWin, 0x08, in
// place of LCtrl, 0x01.
scenario('"Copy" stays on its key when a combination of the same keys is deleted', merrow, async (app) => {
  const remap = new RemapPage(app.page);
  const f5 = await placeOf(app, F5);
  for (
    const [layer, area, command, held] of [
      ['Windows default layer', '17', 'LCtrl', 0x01],
      ['Mac default layer', '26', 'LWin', 0x08],
    ] as const
  ) {
    await remap.layer(layer).click();
    await remap.cap('F5').click();
    await remap.tab('Other Keys');
    await app.page.getByRole('button', { name: 'Office Keys' }).click();
    await remap.tile('Copy').click();
    await holds(app, area, f5, [0x70, held, 0x06]);
    await remap.tab('Combo Keys');
    await combine(app, [command], 'C');
    await app.page.getByRole('button', { name: 'More actions' }).click();
    await app.page.getByRole('menuitem', { name: 'Delete' }).click();
    // The exact match allows no other words in this text, such as a mention of keys that would be
    // reset.
    await app.page.getByText('This cannot be undone.', { exact: true }).waitFor();
    await app.page.getByRole('button', { name: 'Confirm' }).click();
    // The deletion has to be over first; the key still has its bytes before it, and the check
    // would prove nothing.
    await app.page.getByRole('button', { name: 'More actions' }).waitFor({ state: 'detached' });
    await holds(app, area, f5, [0x70, held, 0x06]);
  }
});

scenario('who edits a combination changes no key that has it', merrow, async (app) => {
  const remap = new RemapPage(app.page);
  const [f5, f6] = [await placeOf(app, F5), await placeOf(app, F6)];
  await remap.tab('Combo Keys');
  await combine(app, ['LCtrl'], 'D');
  await remap.cap('F5').click();
  await remap.tile('Ctrl + D').click();
  await holds(app, '17', f5, [0x70, 0x01, 0x07]);
  // No key is selected any more, so this click opens the editor instead of binding.
  await remap.tile('Ctrl + D').click();
  const editor = app.page.getByRole('dialog');
  await editor.getByRole('button', { name: 'K', exact: true }).click();
  await editor.getByRole('button', { name: 'Save' }).click();
  await editor.waitFor({ state: 'detached' });
  await remap.cap('F6').click();
  await remap.tile('Ctrl + K').click();
  await holds(app, '17', f6, [0x70, 0x01, 0x0e]);
  // F5 keeps Ctrl + D (0x07) although its tile has become Ctrl + K (0x0e); only keys bound
  // afterwards get the new one.
  await holds(app, '17', f5, [0x70, 0x01, 0x07]);
});

scenario('a key dragged in the editor never lands on the keyboard behind it', merrow, async (app) => {
  const remap = new RemapPage(app.page);
  await remap.cap('F5').waitFor();
  const before = await app.keyboard().area('17');
  await remap.tab('Combo Keys');
  await app.page.getByRole('button', { name: 'Create Combo Key' }).click();
  const editor = app.page.getByRole('dialog');
  const key = editor.getByRole('button', { name: 'Enter', exact: true });
  // Enter is chosen as the main key first, so that the refused choice below has something to leave
  // in place.
  await key.click();
  const behind = (await app.page.locator('.keyboard-board').boundingBox())!;
  const { x, y } = (await key.boundingBox())!;
  await app.page.mouse.move(x + 9, y + 9);
  await app.page.mouse.down();
  // The pointer travels in 12 steps, since a drag is recognised by its movement and a single jump
  // might not count as one.
  await app.page.mouse.move(behind.x + 90, behind.y + 30, { steps: 12 });
  await app.page.mouse.up();
  // LShift is offered more than once; the last button is the one among the main keys, where a
  // modifier is not accepted.
  await editor.getByRole('button', { name: 'LShift', exact: true }).last().click();
  await remap.told('Select a main key (not modifier-only)');
  expect(await editor.getByRole('status').textContent()).toBe('ENTER');
  expect(await app.keyboard().area('17')).toEqual(before);
});

const oldList = () => {
  // The list is laid down once per browser session. If the page loads again, the flag keeps this
  // from restoring what the program has already removed.
  if (sessionStorage.getItem('begun')) return;
  sessionStorage.setItem('begun', 'yes');
  // The second entry has a number where the name of a key belongs. It must be passed over without
  // costing the first one, which is why a single tile is counted below.
  const list = [{ keydownCode: 'KeyQ', currentKey: ['OFFICE_LWIN'] }, { keydownCode: 7, currentKey: ['OFFICE_LWIN'] }];
  localStorage.setItem('12924_createdCompareKeys', JSON.stringify(list));
};

scenario('the combinations of an older version are taken over once', { ...merrow, before: oldList }, async (app) => {
  const remap = new RemapPage(app.page);
  await remap.cap('F5').waitFor();
  await remap.tab('Combo Keys');
  await remap.tile('Win + Q').waitFor();
  expect(await app.page.getByRole('button', { name: 'More actions' }).count()).toBe(1);
  // The old entry is gone after the takeover, so the next start finds nothing to take over again.
  expect(await app.page.evaluate(() => localStorage.getItem('12924_createdCompareKeys'))).toBeNull();
});
