import path from 'node:path';
import { defineConfig } from 'vitest/config';
import { aliases } from '../../vite.common.ts';
import { PATIENCE } from '../patience.ts';

/** Any scenario, in the virtual machine of `npm run usb`, where everything takes some ten times as long. */
export default defineConfig({
  resolve: { alias: aliases },
  test: {
    include: ['tests/**/*.test.ts'],
    globalSetup: path.resolve(import.meta.dirname, 'wayIn.ts'),
    fileParallelism: false,
    testTimeout: 30 * PATIENCE,
    hookTimeout: 10 * PATIENCE,
    expect: { poll: { timeout: 10 * PATIENCE } },
  },
});
