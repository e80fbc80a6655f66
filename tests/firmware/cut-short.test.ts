import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { startApp, type TestApp } from '../harness';
import { acceptUpgrade, button, expectUpgraded, newImage, said } from './upgrading';

/** `UPGRADE_CUTS=30` tries as many moments; `UPGRADE_SEED` chooses others. */
const CUTS = Number(process.env.UPGRADE_CUTS ?? 4);
const SEED = Number(process.env.UPGRADE_SEED ?? 1);
const AT_ONCE = 4;

/** From the click to the end of an upgrade, in ms. */
const UPGRADE_TAKES = { 12913: 7000, 12700: 2500 };

function random(seed: number): number {
  const mixed = Math.imul(seed ^ (seed >>> 15), 0x2c1b3c6d);
  return ((mixed ^ (mixed >>> 12)) >>> 0) / 2 ** 32;
}

/** Whoever missed the message about new firmware learns from the page what saves this keyboard. */
async function replug(app: TestApp) {
  await said(app, 'Replug the device and try again');
  await app.keyboard().unplug();
  await app.page.locator('.showcase-card').waitFor({ state: 'detached' });
  await app.keyboard().plug();
  await app.page.locator('.showcase-card .enter').click();
}

async function cutShort(cut: number): Promise<string> {
  const productId = cut % 2 ? 12700 : 12913;
  const isKilled = cut % 4 < 2;
  const moment = Math.round(random(SEED * 1000 + cut) * UPGRADE_TAKES[productId]);
  const app = await startApp({
    keyboards: [String(productId)],
    args: ['--firmware'],
    route: '/keyboard-driver/pressKey',
  });
  try {
    const old = (await app.keyboard().firmware()).bytes;
    await acceptUpgrade(app);
    const picked = productId === 12913 && button(app, 'Continue').click({ timeout: moment + 1 }).catch(() => {});
    await Promise.all([picked, wait(moment)]);
    if (!isKilled) {
      await app.keyboard().unplug();
      await wait(200);
    }
    await app.restart({ killed: isKilled });

    const found = await app.keyboard().firmware();
    if (found.state !== 'bootloader') expect([old, newImage(productId)]).toContain(found.bytes);
    const isDone = found.state === 'keyboard' && found.version === '1.10';
    if (found.state === 'upgrade') await replug(app);
    if (!isDone) {
      if (found.state !== 'bootloader') await acceptUpgrade(app);
      if (productId === 12913) await button(app, 'Continue').click();
      await said(app, 'Firmware upgrade complete');
    }
    await expectUpgraded(app, productId);
    await app.page.locator('.keyboard-board').waitFor();
    expect(await app.violations()).toEqual([]);
    return `${productId} ${isKilled ? 'killed' : 'unplugged'} after ${moment} ms: ${found.state}, ${found.version}`;
  } finally {
    await app.stop();
  }
}

test('whenever an upgrade is cut short, the next one ends with a keyboard that works', async () => {
  const cuts = Array.from({ length: CUTS }, (_, cut) => cut);
  const told: string[] = [];
  await Promise.all(Array.from({ length: AT_ONCE }, async () => {
    for (let cut = cuts.shift(); cut !== undefined; cut = cuts.shift()) told.push(await cutShort(cut));
  }));
  if (process.env.UPGRADE_CUTS) console.log(told.join('\n'));
}, 60_000 + CUTS * 20_000);
