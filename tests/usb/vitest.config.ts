import path from 'node:path';
import { defineConfig } from 'vitest/config';
import { aliases } from '../../vite.common.ts';

/** Any scenario, in the virtual machine of `npm run usb`, where everything takes some ten times as long. */
export default defineConfig({
  resolve: { alias: aliases },
  test: {
    include: ['tests/**/*.test.ts'],
    globalSetup: path.resolve(import.meta.dirname, 'wayIn.ts'),
    fileParallelism: false,
    testTimeout: 900_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 200_000 } },
  },
});
