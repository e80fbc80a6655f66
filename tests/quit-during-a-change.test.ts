import { expect } from 'vitest';
import type { TestApp } from './harness';
import { REMAP_PAGE, RemapPage } from './remapPage';
import { scenario } from './scenario';
import { requests } from './support/wire';

const CHUNKS = 5;

/** A key of the board gets another function, and the keyboard takes its time over two of the table's parts. */
async function changeSlowly(app: TestApp): Promise<() => Promise<number>> {
  const remap = new RemapPage(app.page);
  await remap.cap('F5').click();
  for (const chunk of [1, CHUNKS - 1]) await app.keyboard().fault({ command: '18', chunk, act: 'delay', ms: 400 });
  await remap.key('KeyA').click();
  const written = async () => requests(await app.keyboard().log(), /18/).length;
  await expect.poll(written, { interval: 10 }).toBe(2);
  return written;
}

const ways: [string, (app: TestApp) => unknown][] = [
  ['the tray', (app) => app.onDesktop({ click: 'Quit' })],
  ['the window', (app) => app.page.evaluate(() => window.windowBridge!.close())],
  ['the system', (app) => app.host.process.kill('SIGTERM')],
];

for (const [who, leave] of ways) {
  scenario(
    `${who} ends the program only when a change is whole`,
    { keyboards: ['12924'], route: REMAP_PAGE },
    async (app) => {
      const written = await changeSlowly(app);
      await leave(app);
      await expect.poll(written, { interval: 20 }).toBe(CHUNKS);
      expect(await app.ended()).toBe(0);
    },
  );
}
