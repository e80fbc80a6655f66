import path from 'node:path';
import { defineConfig } from 'vitest/config';
import { PATIENCE } from './tests/patience.ts';
import { aliases } from './vite.common.ts';

const patience = (ms: number) => ({ testTimeout: 4 * ms, hookTimeout: 4 * ms, expect: { poll: { timeout: ms } } });

export default defineConfig({
  resolve: { alias: { ...aliases, electron: path.resolve(import.meta.dirname, 'stand-ins/electron/index.ts') } },
  test: {
    // The last lines of `npm test` name each one that needed it.
    retry: 1,
    projects: [
      {
        extends: true,
        test: { ...patience(PATIENCE / 4), name: 'unit', include: ['{src,stand-ins,scripts}/**/*.test.{ts,tsx}'] },
      },
      {
        extends: true,
        test: {
          ...patience(PATIENCE),
          name: 'scenarios',
          include: ['tests/**/*.test.ts'],
          // Those need a machine of their own: `npm run usb`.
          exclude: ['tests/usb/**'],
          globalSetup: 'tests/setup.ts',
        },
      },
    ],
  },
});
