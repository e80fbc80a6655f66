/*
 * Measures the preview in two stages. A built page first times the sampling of colours and the
 * drawing of glow by itself; once it is closed, the whole program drives two keyboards and their
 * whole frames are counted.
 */
import path from 'node:path';
import { elapse, startApp } from '../harness';
import { PreviewPage, wholeLibrary } from '../studio/previewPage';
import { openBuiltPage } from '../support/builtPage';
import { median, type Report } from './report';

const FRAMES = 200;
const WATCHED = 8000;
const TICK = 16;

/** From the picture on the stage to the light of the keyboards. */
export default async function preview(report: Report): Promise<void> {
  const { page, close } = await openBuiltPage(path.resolve(import.meta.dirname, '../studio/engine/vite.config.ts'));
  try {
    for (const lights of [87, 283, 520]) {
      // The page gives back one series with the sampling and one without, both from the same call.
      const { ours, bare } = await page.evaluate(([count, frames]) => window.measureSampling(count!, frames!), [
        lights,
        FRAMES,
      ]);
      report({
        what: `the colours of ${lights} lights, beside the picture alone`,
        ours: median(ours),
        bare: median(bare),
        unit: 'ms',
        added: true,
        budget: 'at most 1 more',
      });
    }
    const { ours, bare } = await page.evaluate((frames) => window.measureGlow(100, frames), FRAMES);
    report({
      what: 'the picture of 100 shapes that glow, beside the same without',
      ours: median(ours),
      bare: median(bare),
      unit: 'ms',
      budget: 'at most 5 times',
    });
  } finally {
    await close();
  }
  // Waits until the first page is gone, so that its drawing does not take time from the program.
  await reportPace(report);
}

/** Two keyboards that answer at once, while a material moves. */
async function reportPace(report: Report): Promise<void> {
  const app = await startApp({ route: '/hub' });
  try {
    const keyboards = [
      await app.plugIn({ productId: 12924, timing: { answer: 0 } }),
      await app.plugIn({ productId: 12924, timing: { answer: 0 } }),
    ];
    const page = new PreviewPage(app);
    const library = wholeLibrary();
    await page.open(library, { materialId: library.materials[1]!.id, source: 'material', scope: 'user' });
    // Leaves the opening of the preview out of the count.
    await elapse(app.page, 2000);
    const whole = () => Promise.all(keyboards.map(async (keyboard) => (await keyboard.light()).whole));
    // The counts are read before the clock here and again below, so the time spent on reading
    // weighs about the same at both ends.
    const [before, start] = [await whole(), performance.now()];
    await elapse(app.page, WATCHED);
    const [after, end] = [await whole(), performance.now()];
    // The slower keyboard decides. Counts of 100 and 102 that grow to 590 and 600 give 490, which
    // is about 61 a second over 8 seconds, beside 62.5 for a tick of 16 ms.
    const slowest = Math.min(...after.map((count, at) => count - before[at]!));
    report({
      what: 'whole frames on each of two keyboards in the preview',
      ours: (1000 * slowest) / (end - start),
      bare: 1000 / TICK,
      unit: 'a second',
      budget: 'at least 0.9 times',
    });
  } finally {
    await app.stop();
  }
}
