/*
 * Runs preset programs in a browser page. The codes of the seeded library are evaluated together
 * and must give no error; those in `presetCodes` are then played one after another through
 * `paint`, which runs inside the page and so can use only its argument and the page's globals.
 */
import { expect, test } from 'vitest';
import { seed } from '../../stand-ins/service/seed';
import { presetCodes } from '../../stand-ins/service/sharedPresets';
import { openPresets } from './serve';

/** Plays a program until it has painted four pictures. */
const paint = (code: string) => new Promise((resolve) => {
  const errors: string[] = [];
  let frames = 0;
  const worker = window.presets.openPresetWorker({
    frame({ data }) {
      // Pictures one to three are dropped; the fourth closes the worker and settles the promise.
      if (++frames < 4) return;
      worker.close();
      // Looks at bytes 3, 7, 11 and so on; a single one above 10 counts as lit.
      resolve({ errors, isLit: data.some((byte, at) => at % 4 === 3 && byte > 10) });
    },
    // A busy machine may need too long for a picture: that says nothing of the program.
    error: (message) => {
      if (!message.includes('too long')) errors.push(message);
    },
    hung: () => resolve('hung'),
  });
  worker.post({ type: 'load-custom-preset', code });
  worker.post({
    type: 'update-audio',
    audio: {
      frequencyData: new Uint8Array(1024).fill(160),
      bass: 0.6,
      mid: 0.5,
      treble: 0.4,
      average: 0.5,
      binCount: 1024,
    },
  });
  worker.post({ type: 'start' });
});

test('every program of the made-up library can be read, and its originals paint', async () => {
  const { page, close } = await openPresets();
  try {
    const { network, materials } = seed();
    // An entry without code yields an empty list, which `flatMap` drops.
    const codes = [...network, ...materials].flatMap(({ code }) => code || []);
    const results = await page.evaluate((texts) => window.presets.evalPresetCodes(texts), codes);
    expect(results.filter(({ error }) => error)).toEqual([]);

    for (const [id, code] of presetCodes) {
      expect(await page.evaluate(paint, code), id).toEqual({ errors: [], isLit: true });
    }
  } finally {
    await close();
  }
});
