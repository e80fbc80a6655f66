/*
 * Has a page draw each preset through its interpreter and natively, then reports the middle of
 * both series of frame times.
 */
import { openPresets } from '../presets/serve';
import { middle, type Report } from './report';

const FRAMES = 400;
/**
 * Words for the printed line: nothing here compares a figure with them. A preset without an entry
 * gets 1.5 times.
 */
const budgets: Record<string, string> = {
  particles: 'at most 1.6 times',
  pixels: 'at most 2.5 times',
  texts: 'at most 1.8 times',
};

/** A frame of a player's preset in its interpreter, beside the same drawing without one. */
export default async function presets(report: Report): Promise<void> {
  const { page, close } = await openPresets();
  try {
    const results = await page.evaluate((frames) => window.presets.measure(frames), FRAMES);
    for (const [name, { guest, native }] of Object.entries(results)) {
      const budget = `${budgets[name] ?? 'at most 1.5 times'}, and 16 ms`;
      report({
        what: `preset with ${name}, whole frame`,
        ours: middle(guest),
        bare: middle(native),
        unit: 'ms',
        budget,
      });
    }
  } finally {
    await close();
  }
}
