import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { canOpenVirtualDesktop } from '../scripts/machine.mjs';
import { spawnProgram } from './harness';
import { openVirtualDesktop } from './support/virtualDesktop';
import { untouchedPageOf } from './window';

test.runIf(canOpenVirtualDesktop())(
  'a real window fits its screen, obeys no browser shortcut, knows when it is left, and goes on unseen',
  async () => {
    const desktop = await openVirtualDesktop();
    onTestFinished(desktop.close);
    const data = mkdtempSync(path.join(os.tmpdir(), 'lumivane-test-'));
    onTestFinished(() => rmSync(data, { recursive: true, force: true }));
    const env = { ...desktop.env, CHROMIUM_ARGS: '--remote-debugging-port=0' };
    const program = spawnProgram(['--data', data, '--keyboard', 'none', '--no-service'], env);
    const { evaluate, countWindows, openAnother } = await untouchedPageOf(data);

    const look = () =>
      evaluate(async () => ({
        isWhole: outerWidth <= screen.availWidth && outerHeight <= screen.availHeight,
        isMaximized: await window.windowBridge!.isMaximized(),
      }));
    const changeSize = () => evaluate(() => window.windowBridge!.maximize());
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
    desktop.act('key', 'ctrl+w', 'ctrl+n', 'F1', 'F5', 'alt+Left', 'ctrl+a', 'ctrl+c', 'End', 'ctrl+v', 'ctrl+minus');
    await expect.poll(() => evaluate(() => devicePixelRatio)).toBeLessThan(1);
    expect(await evaluate(() => document.querySelector<HTMLInputElement>('body > input')?.value)).toBe('abcabc');
    expect(await countWindows()).toBe(1);

    await openAnother();
    await expect.poll(() => evaluate(() => document.hasFocus())).toBe(false);
    expect(await draws()).toBe(true);

    await evaluate(() => window.windowBridge!.minimize());
    const seen = () => desktop.act('search', '--onlyvisible', '--name', '^Lumivane$', 'getwindowgeometry');
    await expect.poll(seen).toBe('');
    expect(await draws()).toBe(true);
    desktop.act('search', '--name', '^Lumivane$', 'windowactivate');
    await expect.poll(seen).toContain('Geometry: 1366x');

    program.kill('SIGTERM');
    expect(await once(program, 'exit')).toEqual([0, null]);
  },
);
