/*
 * Drags something in the studio's preview with a made-up sound source and saves a picture before,
 * during and after the drag. The page's console messages are gathered from the start and printed
 * at the end.
 */
import { expect } from 'vitest';
import { scenario } from '../scenario';
import { makeUpSound } from '../support/madeUpSound';
import { PreviewPage, wholeLibrary } from './previewPage';

scenario('look', { keyboards: ['12819', '12913'], route: '/hub', before: makeUpSound }, async (app) => {
  const { page } = app;
  const preview = new PreviewPage(app);
  const logs: string[] = [];
  page.on('console', (m) => logs.push(`${m.type()} ${m.text().slice(0, 300)}`));
  await preview.lendLayout();
  await preview.open(wholeLibrary());
  await page.waitForTimeout(1000);
  await preview.card('窗外的日出').click();
  await page.waitForTimeout(1000);
  const box = (await page.locator('.stage-area .box').boundingBox())!;
  await page.mouse.click(box.x + 160, box.y + 180);
  await page.waitForTimeout(600);
  await page.screenshot({ path: '/tmp/p1.png' });
  await page.mouse.move(box.x + 160, box.y + 192);
  await page.mouse.down();
  // From (160, 192) to (200, 282) within the box: five moves of 8 right and 18 down, with the
  // button held until after the second picture.
  await page.mouse.move(box.x + 200, box.y + 282, { steps: 5 });
  await page.screenshot({ path: '/tmp/p2.png' });
  await page.mouse.up();
  await page.waitForTimeout(600);
  await page.screenshot({ path: '/tmp/p3.png' });
  console.log(logs.join('\n'));
  expect(1).toBe(1);
});
