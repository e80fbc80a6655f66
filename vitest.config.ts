import path from 'node:path';
import { defineConfig } from 'vitest/config';
import { PATIENCE } from './tests/patience.ts';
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
          testTimeout: 4 * PATIENCE,
          hookTimeout: 4 * PATIENCE,
          expect: { poll: { timeout: PATIENCE } },
        },
      },
    ],
  },
});
