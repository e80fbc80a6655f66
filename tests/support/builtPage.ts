/*
 * Builds a page from the given configuration, serves the result locally and opens it in a browser
 * that is already running. The caller has to call `close`, which also removes the build.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { build, preview } from 'vite';
import { PATIENCE } from '../patience';

/** A page that only tests have, built by its own configuration, in a browser. */
export async function openBuiltPage(
  configFile: string,
  search = '',
): Promise<{ page: Page; close: () => Promise<void> }> {
  const outDir = mkdtempSync(path.join(tmpdir(), 'test-page-'));
  const config = { configFile, logLevel: 'error', build: { outDir } } as const;
  await build(config);
  // Port 0 takes any free port, so the address is known only from `resolvedUrls`.
  const server = await preview({ ...config, preview: { host: '127.0.0.1', port: 0 } });
  const browser = await chromium.connect(process.env.LUMIVANE_TEST_BROWSER!);
  const page = await browser.newPage();
  page.setDefaultTimeout(PATIENCE);
  await page.goto(`${server.resolvedUrls!.local[0]}${search}`);
  return {
    page,
    // The folder goes last, since the server gives its files from there.
    async close() {
      await browser.close();
      await server.close();
      rmSync(outDir, { recursive: true });
    },
  };
}
