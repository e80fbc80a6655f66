import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { build, preview } from 'vite';

/** The presets' page, built, in a browser. */
export async function openPresets(): Promise<{ page: Page; close: () => Promise<void> }> {
  const outDir = mkdtempSync(path.join(tmpdir(), 'presets-'));
  const presets = { configFile: path.join(import.meta.dirname, 'vite.config.ts'), logLevel: 'error', build: { outDir } } as const;
  await build(presets);
  const server = await preview({ ...presets, preview: { host: '127.0.0.1', port: 0 } });
  const browser = await chromium.connect(process.env.LUMIVANE_TEST_BROWSER!);
  const page = await browser.newPage();
  await page.goto(`${server.resolvedUrls!.local[0]}?show=none`);
  return {
    page,
    async close() {
      await browser.close();
      await server.close();
      rmSync(outDir, { recursive: true });
    },
  };
}
