/*
 * Checks by the light of the keys where a keyboard lies on the stage, and that films reach
 * keyboards that sleep, refuse or answer slowly. A preset paints a map in which red stands for x
 * and green for y. lieOf() turns the colours of the keys back into places, and lies() says what is
 * expected. Faults are set before the step that should meet them, and heal lets the held work go
 * on.
 */
import { expect } from 'vitest';
import type { PlugInOptions } from '../../stand-ins/keyboard/keyboard';
import { show, type TestApp } from '../harness';
import type { TestKeyboard } from '../keyboard';
import { scenario } from '../scenario';
import { plays, rests } from '../support/liveLight';
import { wasRead } from '../support/reading';
import { flat, PREVIEW, PreviewPage } from './previewPage';

/** Each place of the stage has a colour of its own: red grows from left to right, green from top to bottom. */
const map = flat(
  'map',
  `for (const [colour, x, y] of [['#ff0000', 800, 0], ['#00ff00', 0, 500]]) {
    const fill = c.createLinearGradient(0, 0, x, y);
    fill.addColorStop(0, '#000000');
    fill.addColorStop(1, colour);
    c.fillStyle = fill;
    c.globalCompositeOperation = x ? 'source-over' : 'lighter';
    c.fillRect(0, 0, 800, 500);
  }`,
);

/** Where a keyboard lies by the light of its keys, how large a rem is there, and how far the worst key is off its place. */
async function lieOf(keyboard: TestKeyboard) {
  // A colour is a place: 51 of 255 in red is x = 160 of 800, and in green y = 100 of 500. Between
  // the first and the last key a straight line is drawn. Its slope is the size of a rem, and the
  // key farthest from it gives off. Keys at 0 and 20 that show 300 and 500 make 10 pixels a rem.
  // Dark keys give 0, so a poll goes on until there is light.
  const keys = await keyboard.shine();
  const [x, y] = ([['x', 800], ['y', 500]] as const).map(([side, size], channel) => {
    const places = keys.map((key) => ({ own: key[side], shown: key.colour[channel]! * size / 255 }));
    places.sort((one, other) => one.own - other.own);
    const [first, last] = [places[0]!, places.at(-1)!];
    const rem = (last.shown - first.shown) / (last.own - first.own);
    const off = Math.max(...places.map(({ own, shown }) => Math.abs(first.shown + rem * (own - first.own) - shown)));
    return { middle: (first.shown + last.shown) / 2, rem, off };
  });
  return { x: x!.middle, y: y!.middle, rem: [x!.rem, y!.rem], off: Math.max(x!.off, y!.off) };
}

async function playMap(app: TestApp): Promise<void> {
  const preview = new PreviewPage(app);
  await preview.open({ presets: [map] }, { presetId: 'map', source: 'preset', scope: 'user' });
}

/** Within 10 pixels of the stage: an ordinary key has 34. */
const near = (value: number) => expect.closeTo(value, -1.3);
/**
 * closeTo allows half of ten to the power of minus the digits: with 0 that is 0.5, so a rem may be
 * from 9.5 to 10.5. The -1.3 of near allows about 9.98.
 */
const lies = (x: number, y: number) => ({
  x: near(x),
  y: near(y),
  rem: [expect.closeTo(10, 0), expect.closeTo(10, 0)],
  off: near(0),
});

const pairs: [string, PlugInOptions, PlugInOptions][] = [
  ['12924 and 12913', { productId: 12924 }, { productId: 12913 }],
  ['12700 and 12737', { productId: 12700 }, { productId: 12737 }],
  [
    '12737 as ISO and 12924 behind a receiver',
    { productId: 12737, iso: true },
    { productId: 12924, behindReceiver: true },
  ],
];

for (const [names, ...keyboards] of pairs) {
  scenario(`each key shows what lies under it on the stage: ${names}`, { route: '/hub' }, async (app) => {
    // Plugged in one after the other, because the order decides the place: the second lies 28
    // further right and 22 lower.
    const [first, second] = [await app.plugIn(keyboards[0]), await app.plugIn(keyboards[1])];
    await app.page.locator('.showcase-card .enter').nth(1).waitFor();
    await playMap(app);
    await expect.poll(() => lieOf(first)).toEqual(lies(400, 250));
    await expect.poll(() => lieOf(second)).toEqual(lies(428, 272));
  });
}

scenario(
  'a keyboard that slept behind its receiver, or refused a part of its answer, is lit as soon as it tells its lights',
  {
    keyboards: ['49271:12924', '12913'],
    route: '/hub',
  },
  async (app) => {
    await app.keyboard().fault({ act: 'asleep', times: 0 });
    // Part of the answer is refused twice and given after that, so asking again has to complete
    // it.
    await app.keyboard(1).fault({ act: 'refuse', command: '16', chunk: 1, times: 2 });
    await playMap(app);
    await expect.poll(() => lieOf(app.keyboard(1))).toEqual(lies(428, 272));
    await plays(app.keyboard(1));
    // Without having told its lights the sleeping keyboard gets no frame, while the other one
    // already plays.
    expect((await app.keyboard().light()).frames).toBe(0);
    await app.keyboard().heal();
    await plays(app.keyboard());
  },
);

/** Leaves its user on the lighting page. The film is on its way back to the keyboard, and arrives when that is healed. */
async function playSlowly(app: TestApp): Promise<void> {
  const { page } = app;
  await playMap(app);
  await plays(app.keyboard());
  await show(page, '/keyboard-driver/light-effect');
  // The lighting page has to be done reading before the delay is set below, or that reading would
  // be slowed down too.
  await wasRead(app.keyboard());
  await show(page, PREVIEW);
  await page.getByRole('button', { name: '移除 Merrow 87' }).click();
  await rests(app.keyboard());
  // Set while the keyboard is out of the preview. Choosing it again then starts a reading that
  // lasts until heal.
  await app.keyboard().fault({ act: 'delay', command: '16', ms: 500, times: 0 });
  await page.locator('.device-choice').getByRole('button', { name: '选择设备' }).click();
  await page.getByRole('button', { name: '全选' }).click();
  await page.keyboard.press('Escape');
  await show(page, '/keyboard-driver/light-effect');
}

scenario('a keyboard that is read for the preview is lit also when its user chooses another one meanwhile', {
  keyboards: ['12924', '12913'],
  route: '/hub',
}, async (app) => {
  const { page } = app;
  await playSlowly(app);
  await page.locator('.device-switcher').click();
  await page.getByRole('option', { name: 'Merrow 80 8K' }).click();
  await wasRead(app.keyboard(1));
  await app.keyboard().heal();
  await plays(app.keyboard());
});

scenario('who chooses an effect of the keyboard has it, also while a film is on its way there', {
  keyboards: ['12924', '12913'],
  route: '/hub',
}, async (app) => {
  await playSlowly(app);
  await app.page.getByRole('radio', { name: 'Neon Glow' }).click();
  // The choice has arrived in the keyboard before it is healed, so the film comes later than the
  // effect.
  await expect.poll(async () => (await app.keyboard().area('14'))[1]).toBe(2);
  await app.keyboard().heal();
  // Both keyboards are counted by the engine first. Otherwise the first could be resting merely
  // because its film had not arrived yet.
  await expect.poll(async () => (await app.page.evaluate(() => window.lightEngine!.getStatus())).deviceCount).toBe(2);
  await rests(app.keyboard());
  await plays(app.keyboard(1));
});

scenario('each key does so also where the keyboard was moved and made larger', {
  keyboards: ['12924'],
  route: '/hub',
}, async (app) => {
  await playMap(app);
  await expect.poll(() => lieOf(app.keyboard())).toEqual(lies(400, 250));
  const box = (await app.page.locator('.stage-area .box').boundingBox())!;
  // Places are counted from the corner of the box. The moves in between make it a drag and not a
  // jump.
  const drag = async (x: number, y: number, byX: number, byY: number) => {
    await app.page.mouse.move(box.x + x, box.y + y);
    await app.page.mouse.down();
    await app.page.mouse.move(box.x + x + byX, box.y + y + byY, { steps: 4 });
    await app.page.mouse.up();
  };
  await drag(400, 250, -50, -100);
  await expect.poll(() => lieOf(app.keyboard())).toEqual(lies(350, 150));
  // By its lower right corner.
  await drag(686, 263, 67, 226);
  // The corner is pulled by 67 and 226, and the opposite one stays. So the middle moves by half:
  // 350 + 33.5 and 150 + 113. The width grows from 672 to 739, about 11 pixels a rem, and the
  // height from 226 to 452, which makes 20.
  await expect.poll(() => lieOf(app.keyboard())).toEqual({
    x: near(384),
    y: near(263),
    rem: [expect.closeTo(11, 0), expect.closeTo(20, 0)],
    off: near(0),
  });
});
