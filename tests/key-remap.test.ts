import { expect } from 'vitest';
import type { TestApp } from './harness';
import { holds, placeOf, REMAP_PAGE, RemapPage } from './remapPage';
import { scenario } from './scenario';

const A = 0x04;
const S = 0x16;
const F5 = 0x3e;

const merrow = { keyboards: ['12924'], route: REMAP_PAGE };

async function requestsSince(app: TestApp, since: number): Promise<string[]> {
  const log = await app.keyboard().log(since);
  return log.filter(({ from, page }) => from === 'host' && page === 0xff87).map(({ hex }) => hex.replaceAll(' ', ''));
}

const lastEntry = async (app: TestApp) => (await app.keyboard().log()).at(-1)?.n ?? 0;
/** The commands in their order; the chunks of one area count once. */
const commandsOf = (requests: string[], only = /./) =>
  requests.map((hex) => hex.slice(2, 4)).filter((id) => only.test(id)).filter((id, at, all) => id !== all[at - 1]);

scenario('a keyboard is read before its keys can be changed; then a dragged function reaches one key alone', {
  keyboards: ['12924'], route: '/hub',
}, async (app) => {
  const remap = new RemapPage(app.page);
  const keyboard = app.keyboard();
  await keyboard.fault({ command: '17', act: 'delay', ms: 700 });
  await app.page.evaluate((path) => { location.hash = path; }, REMAP_PAGE);
  await app.page.getByText('Syncing device data').waitFor();
  expect(await app.page.getByText('Restore defaults').count()).toBe(0);

  await remap.cap('F5').waitFor();
  expect(await remap.board.getByRole('button').count()).toBe(87);
  await expect.poll(async () => (await requestsSince(app, 0)).some((hex) => hex.startsWith('0635e000203501'))).toBe(true);
  expect(commandsOf(await requestsSince(app, 0), /32|25|28|35/)).toEqual(['32', '25', '28', '35']);

  const before = await keyboard.area('17');
  const f5 = await placeOf(app, F5);
  await remap.tab('Other Keys');
  const start = await lastEntry(app);
  await remap.drag(remap.tile('Mute'), remap.cap('F5'));
  await remap.told('Key updated');
  expect(await keyboard.area('17')).toEqual(before.toSpliced(f5, 3, 0x20, 0xe2, 0x00));
  expect(commandsOf(await requestsSince(app, start))).toEqual(['18', '17']);
  await app.page.reload();
  await expect.poll(() => remap.cap('F5').textContent()).toBe('Mute');
});
