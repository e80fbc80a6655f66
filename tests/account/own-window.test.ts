/*
 * Runs the host twice on one data folder, each time with a real window: the first run signs in,
 * the second must still be signed in. Between them, every file in the folder is searched for the
 * access token.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { expect, test } from 'vitest';
import { show } from '../harness';
import { controlCalls } from '../keyboard';
import { inWindow, pageOf } from '../window';

test("in the program's own window a session outlives the program, and no file holds its token", async () => {
  const data = mkdtempSync(path.join(os.tmpdir(), 'lumivane-test-'));
  const open = async (...options: string[]) => {
    const host = await inWindow(data, 'none', ...options);
    return { host, page: await pageOf(data) };
  };
  try {
    const first = await open('--studio');
    await first.page.frameLocator('.login-page iframe').frameLocator('iframe').getByRole('button').waitFor();
    // The button was awaited first, so that an attempt to sign in exists for this scan to answer.
    await controlCalls(first.host.service!.url, first.host.service!.token)('POST', '/orders', { scan: {} });
    await first.page.waitForURL(/#\/light-sync\/library$/);
    const token = await first.page.evaluate(() => window.accessTokenBridge!.read());
    expect(token).toBeTruthy();
    await first.host.end();
    // The host has ended by now, so what it writes on closing is searched too. The comparison is
    // on bytes and covers binary files.
    const files = readdirSync(data, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
    for (const { parentPath, name } of files)
      expect(readFileSync(path.join(parentPath, name)).includes(token), name).toBe(false);

    const second = await open();
    await show(second.page, '/profile');
    // Zero would not do: a profile without a session shows that as well.
    await second.page.getByText(/[1-9]\d* materials/).waitFor();
    await second.host.end();
  } finally {
    rmSync(data, { recursive: true, force: true });
  }
});
