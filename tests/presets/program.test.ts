/*
 * Checks two things the desktop program gives its page: a guide written through the bridge to the
 * file the desktop's answer names, and the policy header sent with a script fetched from the page.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { expect } from 'vitest';
import { scenario } from '../scenario';

scenario('the guide for presets is saved where the user chooses, or not at all', {}, async (app) => {
  const save = () => app.page.evaluate(() => window.ipcBridge!.ipcRenderer.invoke('docs:open-canvas2d-guide'));
  // Without an answer from the desktop the call reports failure; the same call succeeds once a
  // file is named.
  expect(await save()).toEqual({ success: false });
  const file = path.join(app.data, 'guide.md');
  await app.onDesktop({ answer: file });
  expect(await save()).toEqual({ success: true });
  expect(readFileSync(file, 'utf8')).toContain('Canvas 2D');
  expect((await app.desktop()).opened.at(-1)).toContain(app.data);
});

scenario('scripts of workers come with a policy that closes the network and run-time code', {}, async (app) => {
  const policy = await app.page.evaluate(async () => (await fetch('bridge.js')).headers.get('content-security-policy'));
  expect(policy).toContain("default-src 'self'");
  expect(policy).not.toContain("'unsafe-eval'");
});
