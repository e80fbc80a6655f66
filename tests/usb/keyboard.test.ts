/*
 * Checks two things on the way from a key to the system: that a key can start a program, and that
 * a write cut off by a pulled cable spoils nothing else. Both change the mapping through the page
 * and then compare the bytes in area 17 with `holds`, at the place that `placeOf` gives for a key.
 */
import { chmodSync, existsSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect } from 'vitest';
import { holds, placeOf, RemapPage } from '../remapPage';
import { scenario } from '../scenario';

const F5 = 0x3e;
const F6 = 0x3f;

scenario('a key starts a program', { keyboards: ['12924'], route: '/keyboard-driver/customKey' }, async (app) => {
  const { page } = app;
  const folder = mkdtempSync(path.join(tmpdir(), 'lumivane-usb-'));
  const program = path.join(folder, 'greet');
  // The program leaves a file behind, the one trace by which the test can tell that it ran.
  writeFileSync(program, `#!/bin/sh\ntouch '${folder}/greeted'\n`);
  chmodSync(program, 0o755);

  await page.getByRole('button', { name: 'Create Key', exact: true }).first().click();
  const editor = page.getByRole('dialog');
  // The answer to the file dialog is laid ready before `Browse…` opens it.
  await app.onDesktop({ answer: program });
  await editor.getByRole('radio', { name: 'App' }).click();
  await editor.getByRole('button', { name: 'Browse…' }).click();
  await expect.poll(() => editor.getByLabel('Name').inputValue()).toBe('greet');
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await page.getByRole('link', { name: 'Key Mapping' }).click();
  const remap = new RemapPage(page);
  await remap.tab('Custom Keys');
  await remap.cap('F5').click();
  await remap.tile('greet').click();
  const place = await placeOf(app, F5);
  await holds(app, '17', place, [0x20, 0x00, 0x20]);

  // An entry has three bytes, so the place divided by three is the slot.
  await app.keyboard().press(place / 3);
  await expect.poll(() => existsSync(path.join(folder, 'greeted'))).toBe(true);
});

scenario('a cable that is pulled in the middle of a write takes no other setting with it', {
  keyboards: ['12913'],
  route: '/keyboard-driver/pressKey',
}, async (app) => {
  const remap = new RemapPage(app.page);
  await remap.cap('F5').click();
  await remap.key('KeyB').click();
  await holds(app, '17', await placeOf(app, F5), [0x10, 0x00, 0x05]);
  // Taken only after F5 has arrived on the keyboard, so that its change does not count below.
  const before = await app.keyboard().area('17');

  // Pulls the cable at the second part of the write that the change of F6 sets off.
  await app.keyboard().fault({ command: '18', chunk: 2, act: 'unplug' });
  await remap.cap('F6').click();
  await remap.key('KeyB').click();
  await app.page.getByText('No authorized devices').waitFor();
  await app.keyboard().plug();
  await app.page.locator('.showcase-card .enter').click();
  await app.page.getByRole('link', { name: 'Key Mapping' }).click();
  await remap.cap('F7').click();
  await remap.key('KeyC').click();
  await holds(app, '17', await placeOf(app, F6 + 1), [0x10, 0x00, 0x06]);
  // F6 and F7 may each differ in one byte, such as 0x40 becoming 0x06 for F7. F6 may have been
  // lost with the cable, so fewer is fine, but a third byte would belong to another setting.
  const changed = (await app.keyboard().area('17')).filter((byte, at) => byte !== before[at]);
  expect(changed.length).toBeLessThanOrEqual(2);
});
