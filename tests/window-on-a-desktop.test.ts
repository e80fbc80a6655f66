/*
 * Tests the real window on a virtual screen, with a window manager and with mouse and keys from
 * xdotool. `start` opens the desktop, runs the program on it with a fresh data folder and attaches
 * to its page. The tests then act from outside through `desktop.act` and look from inside through
 * `evaluate`. They are skipped where no virtual desktop can be opened.
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { canOpenVirtualDesktop } from '../scripts/machine.mjs';
import { spawnProgram, startHost } from './harness';
import { controlCalls, TestKeyboard } from './keyboard';
import { openVirtualDesktop } from './support/virtualDesktop';
import { untouchedPageOf } from './window';

async function start({ keyboard = 'none', switches = [] as string[] } = {}) {
  const desktop = await openVirtualDesktop();
  // Registered at once, so that the screen is also closed when a later step of the start fails.
  onTestFinished(desktop.close);
  const data = mkdtempSync(path.join(os.tmpdir(), 'lumivane-test-'));
  onTestFinished(() => rmSync(data, { recursive: true, force: true }));
  // With port 0 Chromium picks a free port itself, so parallel runs do not collide.
  const env = { ...desktop.env, CHROMIUM_ARGS: ['--remote-debugging-port=0', ...switches].join(' ') };
  const program = spawnProgram(['--data', data, '--keyboard', keyboard, '--no-service'], env);
  const quit = async () => {
    program.kill('SIGTERM');
    // An exit code of 0 and no signal mean that the program handled SIGTERM and ended in good
    // order, rather than being struck down by it.
    expect(await once(program, 'exit')).toEqual([0, null]);
  };
  return { desktop, data, program, quit, ...await untouchedPageOf(data) };
}

test.runIf(canOpenVirtualDesktop())(
  'a real window fits its screen, obeys no browser shortcut, knows when it is left, and goes on unseen',
  async () => {
    const { desktop, evaluate, countWindows, openAnother, quit } = await start();

    const look = () =>
      evaluate(async () => ({
        isWhole: outerWidth <= screen.availWidth && outerHeight <= screen.availHeight,
        isMaximized: await window.windowBridge!.isMaximized(),
      }));
    // `maximize` works as a switch: the three looks below go from maximized to not and back.
    const changeSize = () => evaluate(() => window.windowBridge!.maximize());
    // Resolves only while the page is given frames, which Chromium normally withholds from a
    // hidden page.
    const draws = () => evaluate(() => new Promise((resolve) => requestAnimationFrame(() => resolve(true))));

    await expect.poll(look).toEqual({ isWhole: true, isMaximized: true });
    await changeSize();
    await expect.poll(look).toEqual({ isWhole: true, isMaximized: false });
    await changeSize();
    await expect.poll(look).toEqual({ isWhole: true, isMaximized: true });

    await evaluate(() => {
      const field = document.body.appendChild(document.createElement('input'));
      field.value = 'abc';
      field.focus();
    });
    // The first five would close, open, reload or leave something. The editing keys after them
    // must still work and turn `abc` into `abcabc`, and the last one must still zoom.
    desktop.act('key', 'ctrl+w', 'ctrl+n', 'F1', 'F5', 'alt+Left', 'ctrl+a', 'ctrl+c', 'End', 'ctrl+v', 'ctrl+minus');
    desktop.act('mousemove', '700', '600', 'click', '8');
    await expect.poll(() => evaluate(() => devicePixelRatio)).toBeLessThan(1);
    // After a reload or a step back the added field would be gone and the value undefined.
    expect(await evaluate(() => document.querySelector<HTMLInputElement>('body > input')?.value)).toBe('abcabc');
    expect(await countWindows()).toBe(1);

    await openAnother();
    await expect.poll(() => evaluate(() => document.hasFocus())).toBe(false);
    expect(await draws()).toBe(true);

    await evaluate(() => window.windowBridge!.minimize());
    // Empty as long as no visible window bears exactly this name.
    const seen = () => desktop.act('search', '--onlyvisible', '--name', '^Lumivane$', 'getwindowgeometry');
    await expect.poll(seen).toBe('');
    expect(await draws()).toBe(true);
    desktop.act('search', '--name', '^Lumivane$', 'windowactivate');
    await expect.poll(seen).toContain('Geometry: 1366x');

    await quit();
  },
);

test.runIf(canOpenVirtualDesktop())(
  'a window that is moved keeps its size, also where the screen is scaled',
  async () => {
    const { desktop, evaluate, quit } = await start({ switches: ['--force-device-scale-factor=1.25'] });
    const size = () => evaluate(() => [outerWidth, outerHeight]);
    await expect.poll(() => evaluate(() => window.windowBridge!.isMaximized())).toBe(true);
    // The window starts maximized; it is first made smaller so that it can be dragged.
    await evaluate(() => window.windowBridge!.maximize());
    await expect.poll(() => evaluate(() => outerWidth < screen.availWidth)).toBe(true);
    const before = await size();
    // The page counts in CSS pixels, xdotool in pixels of the screen: with `screenX` at 100, the
    // place is (100 + 200) * 1.25 = 375.
    const [x, y] = await evaluate(() => [screenX + 200, screenY + 16].map((place) => place * devicePixelRatio));
    desktop.act('mousemove', `${x}`, `${y}`, 'sleep', '0.2', 'mousedown', '1');
    // Many small steps, because an error in rounding would add up: one pixel gained per step would
    // make 39, far beyond the tolerance below.
    for (let moves = 1; moves < 40; moves++)
      desktop.act('mousemove', `${x! + moves}`, `${y! + moves}`, 'sleep', '0.02');
    desktop.act('mouseup', '1');
    const [width, height] = await size();
    expect(width! - before[0]!).toBeLessThan(3);
    expect(height! - before[1]!).toBeLessThan(3);
    await quit();
  },
);

test.runIf(canOpenVirtualDesktop())(
  "the system's own close writes what was just chosen, and asks nobody",
  async () => {
    const { desktop, data, program, evaluate } = await start({ keyboard: '12924' });
    // Set up early, since the program may exit while `xdotool` is still returning.
    const ended = once(program, 'exit');
    await evaluate(() => {
      location.hash = '/keyboard-driver/light-effect';
    });
    const placeOfEffect = () =>
      evaluate(() => {
        const effect = [...document.querySelectorAll('[role=radio]')].find((radio) =>
          radio.textContent?.includes('Neon Glow')
        );
        const { x = 0, y = 0 } = effect?.getBoundingClientRect() ?? {};
        // Undefined until the effect is on the page. The difference between outer and inner height
        // skips the window's frame, and 9 more pixels reach into the element.
        return effect && [screenX + x + 9, screenY + outerHeight - innerHeight + y + 9].map(String);
      });
    await expect.poll(placeOfEffect).toBeDefined();
    // A page that is loaded anew closes nothing.
    desktop.act('mousemove', ...(await placeOfEffect())!, 'click', '1');
    // A mark on the old `window`; a page that has been loaded anew lacks it, which is how `reload`
    // knows that it succeeded.
    await evaluate(() => void Object.assign(window, { isOld: true }));
    const reload = () =>
      evaluate(() => {
        const isOld = 'isOld' in window;
        if (isOld) location.reload();
        return isOld;
      });
    // While a change is written it stays.
    await expect.poll(reload, { interval: 500 }).toBe(false);
    await expect.poll(placeOfEffect).toBeDefined();
    // Click and Alt+F4 go out in one call, so that the close follows the choice with hardly a
    // pause.
    desktop.act('mousemove', ...(await placeOfEffect())!, 'click', '1', 'key', 'alt+F4');
    expect(await ended).toEqual([0, null]);

    // A second host on the same data folder shows what was really written before the first one
    // ended.
    const next = await startHost(['--data', data, '--keyboard', '12924', '--no-service']);
    const settings = await new TestKeyboard(controlCalls(next.keyboards, next.token), 0).area('14');
    expect(settings[1]).toBe(2);
    await next.end();
  },
);
