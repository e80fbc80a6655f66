import path from 'node:path';
import { defineConfig } from 'vitest/config';
import { aliases } from './vite.common.ts';

export default defineConfig({
  resolve: { alias: { ...aliases, electron: path.resolve(import.meta.dirname, 'stand-ins/electron/index.ts') } },
  test: {
    projects: [
      {
        extends: true,
        test: { name: 'unit', include: ['{src,stand-ins,scripts}/**/*.test.{ts,tsx}'], testTimeout: 30_000 },
      },
      {
        extends: true,
        test: {
          name: 'scenarios',
          include: ['tests/**/*.test.ts'],
          globalSetup: 'tests/setup.ts',
          // Only what hangs meets these limits, also on a machine that has much else to do.
          testTimeout: 240_000,
          hookTimeout: 240_000,
          expect: { poll: { timeout: 30_000 } },
        },
      },
    ],
  },
});
