/*
 * Runs the page in an ordinary Chromium, which reaches the keyboard through WebHID rather than
 * through the host's window. The host only provides the keyboard and the calls to inspect it, the
 * service offers the firmware, and a page server joins page and service. The server must run
 * before the policy is written, because the policy names its origin, and the policy must be there
 * before the browser starts.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { chromium } from 'playwright-core';
import { expect, test } from 'vitest';
import { findChromium } from '../../scripts/machine.mjs';
import { startService } from '../../stand-ins/service';
import { withService } from '../../stand-ins/service/pageSettings';
import { startHost } from '../harness';
import { controlCalls, TestKeyboard } from '../keyboard';
import { RemapPage } from '../remapPage';
import { servePage } from '../support/pageServer';

const POLICIES = '/etc/chromium/policies/managed';
const F5 = 0x3e;
/** The limit on crashes of Chromium's drawing process counts what the emulated processor causes. */
const DRAWING = ['--disable-gpu', '--disable-software-rasterizer', '--disable-gpu-process-crash-limit'];

test('without the host, Chromium opens a keyboard, changes it and gives it new firmware', async () => {
  const data = mkdtempSync(path.join(tmpdir(), 'lumivane-usb-'));
  const host = await startHost(['--keyboard', '12913', '--data', data]);
  const keyboard = new TestKeyboard(controlCalls(host.keyboards, host.token), 0);
  const service = await startService(data, { withFirmware: true });
  const server = await servePage((html, at) => withService(html, 'index.html', at, service));
  mkdirSync(POLICIES, { recursive: true });
  // Grants the page its devices in advance; otherwise WebHID would show a chooser that needs a
  // person.
  writeFileSync(path.join(POLICIES, 'hid.json'), JSON.stringify({ WebHidAllowAllDevicesForUrls: [server.origin] }));
  const browser = await chromium.launch({ executablePath: findChromium()!, args: DRAWING, timeout: 300_000 });
  try {
    const page = await browser.newPage({ viewport: { width: 1540, height: 960 } });
    page.setDefaultTimeout(200_000);
    // Brings errors of the page into the output of the test, where a failure can be understood.
    page.on('console', (message) => message.type() === 'error' && console.error(message.text()));
    await page.goto(server.address);
    await page.locator('.showcase-card .enter').click();

    const remap = new RemapPage(page);
    await page.getByRole('link', { name: 'Key Mapping' }).click();
    await remap.cap('F5').click();
    await remap.key('KeyB').click();
    // Compares as text: the area must no longer contain `16,0,62`, the entry with which F5 stands
    // for itself.
    await expect.poll(async () => (await keyboard.area('17')).join()).not.toContain([0x10, 0, F5].join());

    await page.getByRole('link', { name: 'More Settings' }).click();
    await page.locator('.firmware-card').getByRole('button', { name: 'Update Now' }).click();
    for (const name of ['Confirm', 'Continue']) await page.getByRole('button', { name, exact: true }).click();
    await page.getByText('Firmware upgrade complete').first().waitFor();
    await expect.poll(async () => (await keyboard.firmware()).version).toBe('1.10');
    // Asked last, so that it covers the key change as well as the firmware update.
    expect(await keyboard.violations()).toEqual([]);
  } finally {
    // Runs after a failure too, so that no process outlives the test; the browser goes before the
    // servers it uses.
    await browser.close();
    server.close();
    await service.close();
    await host.end();
  }
});
